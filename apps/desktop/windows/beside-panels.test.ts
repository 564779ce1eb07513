/*
 * Puts one panel at a time on a desktop of two monitors, side by side and 1920 by 1080 each. A
 * case names just the fields that the panel changes, and the other monitor must keep its whole
 * area.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { besidePanels, type Panel } from './beside-panels';

const [left, right] = [0, 1920].map(x => ({ x, y: 0, width: 1920, height: 1080 })) as [Area, Area];
type Area = Parameters<typeof besidePanels>[0];

for (const [where, panel, beside, on] of [
  ['above the left monitor', { side: 'top', end: 30, from: 0, to: 1919 }, { y: 30, height: 1050 }, left],
  ['below the right one', { side: 'bottom', end: 1040, from: 1920, to: 3839 }, { height: 1040 }, right],
  ['at the left edge of all', { side: 'left', end: 60, from: 0, to: 1079 }, { x: 60, width: 1860 }, left],
  ['between them, on the left', { side: 'right', end: 1860, from: 0, to: 1079 }, { width: 1860 }, left],
  [
    'between them, on the right',
    { side: 'left', end: 1980, from: 0, to: 1079 },
    { x: 1980, width: 1860 },
    right,
  ],
] as [string, Panel, Partial<Area>, Area][])
  test(`a panel ${where} takes room on that monitor alone`, () => {
    // A left panel ending at 1980 takes 60 pixels from the right monitor, leaving 1860.
    for (const monitor of [left, right])
      assert.deepEqual(besidePanels(monitor, [panel]), monitor === on ? { ...on, ...beside } : monitor);
  });
