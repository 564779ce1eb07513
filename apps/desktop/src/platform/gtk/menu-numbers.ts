/** Menus cross to the window process as numbered items; the number leads back to what an item does. */
import type { WireMenuItem } from '../../../protocol/window-process';
import type { MenuItem } from '../platform';

export interface NumberedMenu {
  items: WireMenuItem[];
  choose(number: number): void;
}

export function numberedMenu(menu: readonly MenuItem[]): NumberedMenu {
  const clicks: (() => void)[] = [];

  const numbered = (item: MenuItem): WireMenuItem => {
    const number = clicks.length;
    if (item.kind === 'separator') {
      clicks.push(() => {});
      return { kind: 'separator', number, label: '', checked: false, enabled: false };
    }
    clicks.push(item.click ?? (() => {}));
    const { kind = 'normal', label, checked = false, enabled = true, submenu } = item;
    return { kind, number, label, checked, enabled, submenu: submenu?.map(numbered) };
  };

  return { items: menu.map(numbered), choose: number => clicks[number]?.() };
}
