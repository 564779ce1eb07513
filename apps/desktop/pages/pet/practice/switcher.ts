/** The menu behind the card's title: other practices, and what the practice itself has to choose from. */
import type { PracticeSession } from '../../../protocol/practice';
import { strokeIcon } from '../../../protocol/stroke-icon';
import type { Card } from './card';
import { label, make, makeIcon } from './elements';
import { icons } from './icons';
import type { SessionHeaderMenuItem, SessionRunState } from './view';

export interface Switcher {
  /** After each change of what could be chosen. */
  render(): void;
  isOpen(): boolean;
  close(): void;
}

/**
 * Functions rather than values, because session, run state and items change while the switcher
 * lives; they are asked anew at each render and opening.
 */
export interface SwitcherOptions {
  card: Card;
  session(): PracticeSession;
  runState(): SessionRunState;
  /** The practice's own. */
  items(): SessionHeaderMenuItem[];
  choosePractice(id: string): void;
  name(): string;
  /** What is seen has changed. */
  changed(): void;
  signal: AbortSignal;
}

export function createSwitcher(options: SwitcherOptions): Switcher {
  const { card, session, runState, items, choosePractice, name, changed, signal } = options;
  const { element, menu } = card;
  const { heading, practiceSwitch, chevron } = card.header;
  let isOpen = false;

  /** People change the practice between two runs, and a track at any time. */
  const practices = () => {
    // One practice alone is no choice, so a list of one counts as none.
    const { practices = [] } = session();
    return practices.length > 1 && ['idle', 'complete'].includes(runState()) ? practices : [];
  };
  const isSwitchable = () => items().length > 1 || practices().length > 0;

  function render(): void {
    const can = isSwitchable();
    practiceSwitch.classList.toggle('is-switchable', can);
    practiceSwitch.tabIndex = can ? 0 : -1;
    // Otherwise it is nothing but the card's heading, and else a button within that.
    practiceSwitch.role = can ? null : 'heading';
    heading.role = can ? 'heading' : null;
    practiceSwitch.ariaHasPopup = can ? 'menu' : null;
    practiceSwitch.ariaExpanded = can ? String(isOpen) : null;
    label(practiceSwitch, can ? name() : '');
    chevron.hidden = !can;
    // What could be chosen may vanish under an open menu, as when a run starts and the practice
    // has no items of its own.
    if (isOpen && !can) setOpen(false);
  }

  function setOpen(open: boolean): void {
    // Opening with nothing to choose counts as closing: on a closed menu both sides are false and
    // nothing happens. Past this line the state flips, so `changed` hears of real changes only.
    if (isOpen === (open && isSwitchable())) return;
    isOpen = !isOpen;
    // Has to be asked before the class changes, as a menu that gets hidden could lose the focus
    // first.
    const hadFocus = menu.contains(document.activeElement);
    element.classList.toggle('is-practice-menu-open', isOpen);
    practiceSwitch.ariaExpanded = String(isOpen);
    if (isOpen) {
      // Built only on opening, so a render while the menu is open leaves its entries and their
      // marks as they were.
      menu.replaceChildren(...createEntries());
      // Where one of the practice's own items and a practice are both current, the item stands
      // first and gets the focus.
      (menu.querySelector<HTMLElement>('.is-current') ?? entries()[0])?.focus();
    } else if (hadFocus) practiceSwitch.focus();
    changed();
  }

  function createEntries(): HTMLElement[] {
    const own = items().map(createEntry);
    const others = practices().map(({ id, name, iconPaths }) =>
      createEntry({
        label: name,
        ...(iconPaths && { iconSvg: strokeIcon(iconPaths) }),
        current: id === (session().practiceId ?? session().kind),
        select: () => choosePractice(id),
      }),
    );
    const divider = own.length > 0 && others.length > 0 ? [make('div', 'session-practice-menu-divider')] : [];
    return [...own, ...divider, ...others];
  }

  function createEntry({ label, imageUrl, iconSvg, current, select }: SessionHeaderMenuItem): HTMLElement {
    const icon = makeIcon('session-practice-option-icon', imageUrl ? '' : (iconSvg ?? icons.leaf));
    if (imageUrl) {
      icon.classList.add('has-image');
      icon.append(Object.assign(new Image(), { src: imageUrl, alt: '' }));
    }
    const mark = makeIcon('session-practice-option-mark', current ? icons.check : '');
    const text = make('span', 'session-practice-option-name', label);
    const entry = make('button', `session-practice-option${current ? ' is-current' : ''}`, icon, text, mark);
    entry.tabIndex = -1;
    entry.role = 'menuitemradio';
    entry.ariaChecked = String(current);
    entry.addEventListener('click', () => {
      // Closes first, so focus is back on the title before `select` changes anything. The current
      // entry only closes the menu.
      setOpen(false);
      if (!current) select();
    });
    return entry;
  }

  const entries = () => [...menu.querySelectorAll<HTMLElement>('.session-practice-option')];

  practiceSwitch.addEventListener('click', () => setOpen(!isOpen));
  menu.addEventListener('keydown', event => {
    // Puts the focus back on the title and lets the key go on, so the browser moves on from there.
    if (event.key === 'Tab') setOpen(false);
    const all = entries();
    const at = all.indexOf(document.activeElement as HTMLElement);
    const next = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    // `at` counts negative positions from the end, so the list runs round. Of three entries, down
    // from the last gives 3 % 3 = 0, the first; up from the first gives -1, the last.
    all.at(next % all.length)?.focus();
  });
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      // The title is left out, since closing here would let the click that follows open the menu
      // again.
      if (!menu.contains(target as Node) && !practiceSwitch.contains(target as Node)) setOpen(false);
    },
    { signal },
  );

  return { render, isOpen: () => isOpen, close: () => setOpen(false) };
}
