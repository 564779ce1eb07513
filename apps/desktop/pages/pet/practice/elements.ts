/** Makes the elements of a practice's card. */
export function make<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  classes: string,
  ...content: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  element.className = classes;
  element.append(...content);
  if (element instanceof HTMLButtonElement) element.type = 'button';
  return element;
}

/** Markup of our own alone: texts of others are appended. */
export function makeIcon(classes: string, markup: string): HTMLElement {
  const box = make('span', classes);
  box.innerHTML = markup;
  return box;
}

/** Untouched elements cost nothing; any change has the whole window drawn anew. */
export function setText(element: HTMLElement, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}

export function setStyle(element: HTMLElement, name: string, value: string): void {
  if (element.style.getPropertyValue(name) !== value) element.style.setProperty(name, value);
}

/** Names a button for who sees it and who doesn't. */
export function label(element: HTMLElement, text: string, title = text): void {
  element.ariaLabel = text;
  element.title = title;
}
