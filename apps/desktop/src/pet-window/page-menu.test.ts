/*
 * Opens menus in a fake page and answers as that page would, to check both what is sent and which
 * action runs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { petMenuData, petMenuSelect } from '../../protocol/pet-page';
import type { MenuItem } from '../platform';
import { createFakePlatform } from '../platform/testing';
import { createPageMenus } from './page-menu';

test('a page gets a menu without its actions, and runs one of them', () => {
  const { platform, desktop } = createFakePlatform();
  const { page } = platform.windows.create({
    title: 'Pet',
    kind: 'companion',
    bounds: { width: 340, height: 420 },
    page: { script: 'pet' },
  });
  const openInPage = createPageMenus(platform.bridge);
  const chosen: string[] = [];
  const item = (label: string) => ({ label, click: () => chosen.push(label) }) satisfies MenuItem;
  const sizes: MenuItem[] = [
    { ...item('Small'), kind: 'checkbox', checked: false },
    { ...item('Large'), kind: 'checkbox', checked: true },
  ];
  openInPage(page, { x: 300, y: 400 }, [
    item('Chat'),
    { kind: 'separator' },
    { ...item('Tea'), enabled: false },
    { ...item('Size'), submenu: sizes },
    item('Hide pet'),
  ]);
  // Places are given as actions are met, and a submenu is flattened before its parent gets its
  // own: Small 1, Large 2, then Size 3. Tea is disabled, so it takes no place and Hide pet follows
  // with 4.
  assert.deepEqual(desktop.sentTo(page, petMenuData).at(-1), [
    {
      x: 300,
      y: 400,
      items: [
        { label: 'Chat', clickIndex: 0 },
        { type: 'separator' },
        { label: 'Tea' },
        {
          label: 'Size',
          submenu: [
            { label: '  Small', type: 'checkbox', checked: false, clickIndex: 1 },
            { label: '✓ Large', type: 'checkbox', checked: true, clickIndex: 2 },
          ],
          clickIndex: 3,
        },
        { label: 'Hide pet', clickIndex: 4 },
      ],
    },
  ]);

  const select = (index: number) => desktop.notify(page, petMenuSelect, index);
  // The first choice uses up the menu, so the 4 after it finds nothing.
  select(2);
  select(4);
  assert.deepEqual(chosen, ['Large']);
  openInPage(page, { x: 0, y: 0 }, [item('Close pet')]);
  // A place that the menu doesn't have runs nothing but uses the menu up too, so even the valid 0
  // comes too late.
  select(1);
  select(0);
  assert.deepEqual(chosen, ['Large']);
});
