/**
 * Custom properties of the root, which all elements inherit. The engine keeps the styles that each of their values has brought,
 * even one that has been there before, until a stylesheet changes: with a long conversation, 200 KB a time. So now and then one does.
 */
const mostKept = 40;
let changes = 0;

export function setRootProperty(name: string, value: string | null): void {
  const { style } = document.documentElement;
  if (style.getPropertyValue(name) === (value ?? '')) return;
  style.setProperty(name, value);
  if (++changes % mostKept === 0) forgetStyles();
}

/**
 * Of an element with others in it. As soon as a script has touched its `style`, even to remove what isn't there, the engine keeps
 * the styles of all that it holds: 20 KB for each bubble that has come and gone.
 */
export function setOwnProperty(element: HTMLElement, name: string, value: string | null): void {
  if (value !== null) element.style.setProperty(name, value);
  else if (element.hasAttribute('style')) element.style.removeProperty(name);
}

/** Not in the sheet with the fonts, which would load anew. */
function forgetStyles(): void {
  const { sheet } = document.querySelector('#look') as HTMLStyleElement;
  sheet?.deleteRule(sheet.insertRule(':not(*) {}'));
}
