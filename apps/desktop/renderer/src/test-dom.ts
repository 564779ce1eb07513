/** As much of a document as React and our screens ask for, so that tests can see, press and fill in what is drawn. */

class PageNode extends EventTarget {
  /**
   * `insertBefore` and `removeChild` keep this and the parent's `childNodes` in step; changing one
   * alone would break the walks up or down the tree.
   */
  parentNode: PageNode | null = null;
  childNodes: PageNode[] = [];

  constructor(
    readonly nodeType: number,
    readonly nodeName: string,
  ) {
    super();
  }

  get ownerDocument() {
    return page;
  }
  /**
   * Null for `html`, whose parent is the document and no element. Walks such as `closest` end
   * there.
   */
  get parentElement() {
    return this.parentNode instanceof PageElement ? this.parentNode : null;
  }
  get firstChild(): PageNode | null {
    return this.childNodes[0] ?? null;
  }
  get lastChild(): PageNode | null {
    return this.childNodes.at(-1) ?? null;
  }
  get nextSibling(): PageNode | null {
    // A node without a parent gets an empty list: `indexOf` gives -1, the next place is 0, and the
    // result is null.
    const siblings = this.parentNode?.childNodes ?? [];
    return siblings[siblings.indexOf(this) + 1] ?? null;
  }
  get isConnected(): boolean {
    return page.contains(this);
  }
  get textContent(): string {
    return this.childNodes.map(child => child.textContent).join('');
  }
  set textContent(text: string) {
    // Goes through a copy, since `removeChild` shortens the list and a walk over the list itself
    // would skip every other child.
    for (const child of [...this.childNodes]) this.removeChild(child);
    if (text) this.appendChild(new PageText(text));
  }

  appendChild(child: PageNode): PageNode {
    return this.insertBefore(child, null);
  }
  insertBefore(child: PageNode, next: PageNode | null): PageNode {
    // The child leaves its old place before the index of `next` is looked up. Moving a before c in
    // [a, b, c] first leaves [b, c], where c is at 1, and gives [b, a, c]; an index taken earlier
    // would be 2 and put a last. `next` must be a child of this node, or null to append.
    child.parentNode?.removeChild(child);
    this.childNodes.splice(next ? this.childNodes.indexOf(next) : this.childNodes.length, 0, child);
    child.parentNode = this;
    return child;
  }
  removeChild(child: PageNode): PageNode {
    this.childNodes.splice(this.childNodes.indexOf(child), 1);
    child.parentNode = null;
    // Has to follow the cut above, since `isConnected` climbs by `parentNode`. Focus falls back to
    // the body without a `focusout`, also when a focused node is only being moved.
    if (!page.activeElement.isConnected) page.activeElement = page.body;
    return child;
  }
  contains(other: PageNode | null): boolean {
    return other !== null && (other === this || this.contains(other.parentNode));
  }

  /**
   * In document order, each parent before its children, and gathered anew at each call. Text nodes
   * are left out.
   */
  get elements(): PageElement[] {
    return this.childNodes.flatMap(child => (child instanceof PageElement ? [child, ...child.elements] : []));
  }
  /**
   * Only descendants are returned, but the selector may also name ancestors outside this node. The
   * result is a plain array, which callers may reverse.
   */
  querySelectorAll(selector: string): PageElement[] {
    return this.elements.filter(element => element.matches(selector));
  }
  querySelector(selector: string): PageElement | null {
    return this.querySelectorAll(selector)[0] ?? null;
  }
}

class PageText extends PageNode {
  constructor(public nodeValue: string) {
    // 3 is the DOM's `nodeType` for text, as 1 is for elements and 9 for the document.
    super(3, '#text');
  }
  override get textContent() {
    return this.nodeValue;
  }
  override set textContent(text: string) {
    this.nodeValue = text;
  }
}

export class PageElement extends PageNode {
  readonly attributes = new Map<string, string>();
  /**
   * Kept apart from `attributes`: what is written here isn't found by a `[data-…]` selector.
   */
  readonly dataset: Record<string, string> = {};
  readonly style = { setProperty() {} } as Record<string, unknown>;
  /**
   * Does nothing, so class selectors see only what the `class` attribute says.
   */
  readonly classList = { toggle() {} };
  readonly offsetHeight = 10;

  constructor(
    readonly localName: string,
    readonly namespaceURI = 'http://www.w3.org/1999/xhtml',
  ) {
    super(1, localName.toUpperCase());
  }
  get tagName() {
    return this.nodeName;
  }

  getAttribute(name: string): string | null {
    return this.attributes.get(name) ?? null;
  }
  hasAttribute(name: string): boolean {
    return this.attributes.has(name);
  }
  setAttribute(name: string, value: unknown): void {
    this.attributes.set(name, String(value));
  }
  removeAttribute(name: string): void {
    this.attributes.delete(name);
  }
  toggleAttribute(name: string, isThere: boolean): void {
    if (isThere) this.setAttribute(name, '');
    else this.removeAttribute(name);
  }

  get disabled(): boolean {
    // Climbs through all ancestors, so a button inside a label inside a disabled fieldset is
    // disabled too. `focus` and the tests' `offers` rely on this.
    const isShut = (element: PageElement | null): boolean =>
      element !== null &&
      ((element.localName === 'fieldset' && element.hasAttribute('disabled')) ||
        isShut(element.parentElement));
    return this.hasAttribute('disabled') || isShut(this.parentElement);
  }
  get tabIndex(): number {
    return Number(this.getAttribute('tabindex') ?? 0);
  }

  matches(selector: string): boolean {
    // Cuts at commas and then at spaces, so `>` needs a space on both sides, and attribute values
    // can hold neither commas nor spaces.
    return selector.split(',').some(one => isAt(this, one.trim().split(/\s+/)));
  }
  closest(selector: string): PageElement | null {
    return this.matches(selector) ? this : (this.parentElement?.closest(selector) ?? null);
  }

  focus(): void {
    if (this.disabled || page.activeElement === this) return;
    // `blur` acts on whatever has the focus, not on this element. So the former one gets its
    // `focusout` before the focus moves here. React listens to `focusin` and `focusout` for its
    // focus handlers.
    this.blur();
    page.activeElement = this;
    send(this, 'focusin');
  }
  blur(): void {
    const left = page.activeElement;
    page.activeElement = page.body;
    if (left !== page.body) send(left, 'focusout');
  }
  getClientRects() {
    // There is no layout; one rectangle is enough for code that counts them to see whether
    // something is drawn.
    return [{}];
  }
  scrollIntoView() {}
  select() {}
}

/** What people type or choose. React watches these from the element itself, so they are set on its class. */
export class PageField extends PageElement {
  defaultValue = '';
  defaultChecked = false;
  /**
   * Undefined until something is set, so the default shows through. An empty string that was set
   * stays empty and doesn't bring the default back.
   */
  #value: string | undefined;
  #checked: boolean | undefined;

  get type(): string {
    return this.getAttribute('type') ?? 'text';
  }
  set type(type: string) {
    this.setAttribute('type', type);
  }
  get name(): string {
    return this.getAttribute('name') ?? '';
  }
  set name(name: string) {
    this.setAttribute('name', name);
  }
  /**
   * Has to stay a getter and setter on the class: React wraps this pair on each element to
   * remember the last value, and the tests' `setOf` calls the class's setter to get past that, so
   * that React sees a change.
   */
  get value(): string {
    return this.#value ?? this.defaultValue;
  }
  set value(value: string) {
    this.#value = String(value);
  }
  get valueAsNumber(): number {
    return Number(this.value);
  }
  get checked(): boolean {
    return this.#checked ?? this.defaultChecked;
  }
  set checked(checked: boolean) {
    this.#checked = checked;
  }
}

class PageOption extends PageElement {
  selected = false;
  defaultSelected = false;
  get value(): string {
    return this.getAttribute('value') ?? this.textContent;
  }
}

export class PageSelect extends PageElement {
  multiple = false;
  get options(): PageOption[] {
    return this.elements.filter(element => element instanceof PageOption);
  }
  get selectedIndex(): number {
    // If no option is selected, `findIndex` gives -1 and the first one counts. With no options at
    // all, `value` is then an empty string.
    return Math.max(
      0,
      this.options.findIndex(({ selected }) => selected),
    );
  }
  get value(): string {
    return this.options[this.selectedIndex]?.value ?? '';
  }
}

/**
 * Tags not listed here become a plain `PageElement`, as does whatever `createElementNS` makes.
 */
const classes: Record<string, new (name: string) => PageElement> = {
  input: PageField,
  textarea: PageField,
  select: PageSelect,
  option: PageOption,
};

class PageDocument extends PageNode {
  readonly documentElement = new PageElement('html');
  readonly body = new PageElement('body');
  readonly defaultView = globalThis;
  readonly fonts = [];
  /** Tells React that fields tell of each letter. */
  readonly oninput = null;
  title = '';
  /**
   * Has to come after `body`, since fields are set in the order they are written.
   */
  activeElement: PageElement = this.body;

  constructor() {
    super(9, '#document');
  }
  createElement(name: string): PageElement {
    return new (classes[name] ?? PageElement)(name);
  }
  createElementNS(namespace: string, name: string): PageElement {
    return new PageElement(name, namespace);
  }
  createTextNode(text: string): PageText {
    return new PageText(text);
  }
  getElementById(id: string): PageElement | null {
    return this.elements.find(element => element.getAttribute('id') === id) ?? null;
  }
}

/**
 * The groups must stay in the order in which `fits` takes them apart.
 * `input[type="text"]:disabled` gives a tag, then an attribute with its value, then `disabled`.
 */
const part =
  /([a-z][\w-]*|\*)|#([\w-]+)|\.([\w-]+)|\[([\w-]+)(?:="([^"]*)")?\]|:(disabled)|:nth-child\((\d+)\)/g;

/** Whether the element stands at the end of such a way down. */
function isAt(element: PageElement | null, way: string[]): boolean {
  // Reads the way from its end. For `form > div button`, the element must be a button; then each
  // ancestor is tried as the end of `form > div`, where `>` allows only the direct parent to be
  // the form.
  const [last = '', before] = [way.at(-1), way.slice(0, -1)];
  if (!element || !fits(element, last)) return false;
  if (before.length === 0) return true;
  if (before.at(-1) === '>') return isAt(element.parentElement, before.slice(0, -1));
  // Goes on past the first ancestor that fits its own step, since the rest of the way may only
  // hold further up.
  for (let around = element.parentElement; around; around = around.parentElement)
    if (isAt(around, before)) return true;
  return false;
}

function fits(element: PageElement, selector: string): boolean {
  const parts = [...selector.matchAll(part)];
  // What the pattern can't read is left out of the matches, so the pieces no longer add up to the
  // selector: `a:hover` gives `a` and `hover`. Throwing keeps such a selector from matching the
  // wrong elements.
  if (parts.map(([text]) => text).join('') !== selector)
    throw new Error(`The tests' page can't read ${selector}`);
  return parts.every(([, tag, id, className, attribute, value, disabled, place]) => {
    if (tag) return tag === '*' || tag === element.localName;
    if (id) return element.getAttribute('id') === id;
    if (className) return element.getAttribute('class')?.split(' ').includes(className);
    if (attribute)
      return value === undefined
        ? element.hasAttribute(attribute)
        : element.getAttribute(attribute) === value;
    if (disabled) return element.disabled;
    // Places count from 1 and indexes from 0, so `:nth-child(2)` asks for index 1 in `childNodes`,
    // where text nodes count as well.
    return element.parentNode?.childNodes.indexOf(element) === Number(place) - 1;
  });
}

/**
 * Made after the classes it needs. Their methods use it only when called, so they may name it
 * before it exists.
 */
const page: PageDocument = new PageDocument();
/**
 * Stands for the window: it gets the events that have passed the document, and the global
 * `addEventListener` registers here.
 */
const view = new EventTarget();

/** On its way up, an event may be stopped. Answers whether the page leaves it to the engine. */
export function send(target: PageElement, type: string, details: object = {}): boolean {
  const event = new Event(type, { bubbles: true, cancelable: true });
  // Each dispatch below would make the node at hand the target; this own property keeps the
  // element where the event began.
  Object.defineProperty(event, 'target', { value: target });
  Object.assign(event, details);
  // Node's dispatch doesn't climb the tree, so the same event is sent to each parent in turn until
  // a listener stops it. There is no pass downwards first: a capturing listener runs when the
  // event reaches its own node.
  for (let at: PageNode | null = target; at && !event.cancelBubble; at = at.parentNode)
    at.dispatchEvent(event);
  if (!event.cancelBubble) view.dispatchEvent(event);
  return !event.defaultPrevented;
}

/** Once, before React is loaded: it looks for a page then. */
export function openDocument(): PageDocument {
  page.appendChild(page.documentElement);
  page.documentElement.appendChild(page.body);
  // The tests draw their screens into `root`.
  for (const id of ['root', 'notices', 'passing']) {
    const place = new PageElement('div');
    place.setAttribute('id', id);
    page.body.appendChild(place);
  }
  Object.defineProperty(globalThis, 'navigator', { value: { userAgent: '', platform: 'Linux' } });
  // Listeners are bound to `view`, as Node's global object is no event target. Frames run as
  // immediates, so the tests' `drawn`, which waits for one too, comes after those already queued.
  // `HTMLIFrameElement` has to exist because React checks the focused element against it.
  Object.assign(globalThis, {
    window: globalThis,
    document: page,
    location: { search: '' },
    innerWidth: 400,
    outerWidth: 400,
    Element: PageElement,
    HTMLElement: PageElement,
    HTMLIFrameElement: class {},
    addEventListener: view.addEventListener.bind(view),
    removeEventListener: view.removeEventListener.bind(view),
    requestAnimationFrame: setImmediate,
    cancelAnimationFrame: clearImmediate,
    ResizeObserver: class {
      /**
       * Never reports a size, so code that waits for one isn't called.
       */
      observe() {}
      disconnect() {}
    },
    getSelection: () => ({}),
  });
  return page;
}
