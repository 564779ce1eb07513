/** The pet's menu, drawn here where the desktop shows none of ours. All that reaches it is the pointer, without its wheel. */
import type { PageHost } from '../../protocol/bridge';
import { escapeHtml } from '../../protocol/markup';
import {
  type PetMenuData,
  type PetMenuItem,
  petMenuClose,
  petMenuData,
  petMenuSelect,
} from '../../protocol/pet-page';

const width = 232;
const mostHeight = 360;
const leastHeight = 120;
/** To the edges of the page. */
const margin = 6;
const indent = 12;
const scrolledAFrame = 4;

/** Answers what closes it. `changed` hears of each menu that opens, and that it has closed. */
export function drawContextMenus(host: PageHost, changed: (isOpen: boolean) => void): () => void {
  let menu: HTMLElement | undefined;

  function close(): void {
    if (!menu) return;
    menu.remove();
    menu = undefined;
    changed(false);
  }

  function open(data: PetMenuData): void {
    menu?.remove();
    menu = createMenu(data, index => {
      close();
      host.notify(petMenuSelect, index);
    });
    changed(true);
  }

  host.on(petMenuData, open);
  host.on(petMenuClose, close);
  const closeFrom = ({ target }: Event) => menu?.contains(target as Node) || close();
  document.addEventListener('mousedown', closeFrom, { capture: true });
  document.addEventListener('keydown', ({ key }) => key === 'Escape' && close());
  return close;
}

function createMenu({ x, y, items }: PetMenuData, choose: (index: number) => void): HTMLElement {
  const menu = document.createElement('div');
  menu.className = 'burrowly-context-menu';
  menu.innerHTML = `<i data-scroll="-1"></i>${items.map(item => markupOf(item, 0)).join('')}<i data-scroll="1"></i>`;
  // Here a press never drags the pet, nor does a click wake it.
  menu.addEventListener('mousedown', event => event.stopPropagation());
  menu.addEventListener('contextmenu', event => event.preventDefault());
  menu.addEventListener('click', event => {
    event.stopPropagation();
    event.preventDefault();
    const row = (event.target as Element).closest<HTMLElement>('.burrowly-context-item');
    // The second click of a double click meant what stood here before the menu changed.
    if (!row || event.detail > 1) return;
    const { clickIndex } = row.dataset;
    if (clickIndex) choose(Number(clickIndex));
    else if (row.parentElement instanceof HTMLDetailsElement) {
      row.parentElement.open = !row.parentElement.open;
      fit();
      row.parentElement.scrollIntoView({ block: 'nearest' });
    }
  });
  menu.addEventListener('scroll', showWhatIsMore);
  menu.addEventListener('pointerover', ({ target }) => {
    const { scroll } = (target as HTMLElement).dataset;
    if (scroll) scrollWhileOver(menu, target as HTMLElement, Number(scroll) * scrolledAFrame);
  });

  /** An opened group may need the menu higher up. */
  function fit(): void {
    const highest = Math.min(mostHeight, Math.max(leastHeight, innerHeight - 2 * margin));
    Object.assign(menu.style, { width: `${width}px`, maxHeight: `${highest}px` });
    const within = (wanted: number, most: number) => `${Math.max(margin, Math.min(wanted, most - margin))}px`;
    menu.style.left = within(x, innerWidth - width);
    menu.style.top = within(y, innerHeight - menu.offsetHeight);
    showWhatIsMore();
  }

  function showWhatIsMore(): void {
    const { scrollTop, scrollHeight, clientHeight, classList } = menu;
    classList.toggle('has-more-above', scrollTop > 0);
    classList.toggle('has-more-below', scrollTop < scrollHeight - clientHeight - 1);
  }

  document.body.append(menu);
  fit();
  return menu;
}

function markupOf({ type, label = '', submenu, clickIndex }: PetMenuItem, level: number): string {
  if (type === 'separator') return '<div class="burrowly-context-separator"></div>';
  // A check mark hangs before its words, so that all words stand in line.
  const words = escapeHtml(label).replace(/^(\u2713 | {2})/, '<span>$1</span>');
  const row = `class="burrowly-context-item" style="padding-left: ${indent * (level + 1)}px"`;
  if (!submenu?.length)
    return `<button ${row} ${clickIndex === undefined ? 'disabled' : `data-click-index="${clickIndex}"`}>${words}</button>`;
  const rows = submenu.map(item => markupOf(item, level + 1)).join('');
  return `<details class="burrowly-context-group"><summary ${row}>${words}</summary><div class="burrowly-context-children">${rows}</div></details>`;
}

/** As menus of desktops do: there is no wheel here, and whoever drags a scrollbar would drag the pet. */
function scrollWhileOver(menu: HTMLElement, arrow: HTMLElement, step: number): void {
  requestAnimationFrame(function next() {
    const before = menu.scrollTop;
    menu.scrollTop += step;
    if (arrow.matches(':hover') && menu.scrollTop !== before) requestAnimationFrame(next);
  });
}
