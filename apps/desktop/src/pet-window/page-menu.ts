/** The menu of a pet that somebody else shows: no menu of the desktop's opens there, so the page draws it. */
import { type PetMenuItem, petMenuData, petMenuSelect } from '../../protocol/pet-page';
import type { Bridge, MenuItem, Page, Point } from '../platform';

/** Answers what opens a menu in a page. */
export function createPageMenus(
  bridge: Pick<Bridge, 'on'>,
): (page: Page, at: Point, items: readonly MenuItem[]) => void {
  /** What the latest menu of each page offers. */
  const offers = new WeakMap<Page, (() => void)[]>();

  bridge.on(petMenuSelect, (sender, index) => {
    const choose = offers.get(sender)?.[index];
    // One menu, one choice.
    offers.delete(sender);
    choose?.();
  });

  return (page, { x, y }, items) => {
    const clicks: (() => void)[] = [];
    page.send(petMenuData, { x, y, items: items.map(item => flatten(item, clicks)) });
    offers.set(page, clicks);
  };
}

/** Functions don't cross to the page, so it gets their places in `clicks`. */
function flatten(item: MenuItem, clicks: (() => void)[]): PetMenuItem {
  if (item.kind === 'separator') return { type: 'separator' };
  const { kind, checked, click } = item;
  const mark = kind !== 'checkbox' ? '' : checked ? '✓ ' : '  ';
  const submenu = item.submenu?.map(inner => flatten(inner, clicks));
  return {
    label: mark + item.label,
    ...(kind && { type: kind }),
    ...(checked !== undefined && { checked }),
    ...(submenu && { submenu }),
    ...(click && item.enabled !== false && { clickIndex: clicks.push(click) - 1 }),
  };
}
