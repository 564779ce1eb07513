/*
 * Both tests take a desktop in memory through changes of its one display and check which place a
 * pet gets back. `start` builds new `OwnPlaces` on the same file each time, so what a later one
 * knows of a pet has come from disk. The last resize decides under which arrangement a place is
 * kept or looked up, so the order of resizes and calls matters in both.
 */
import assert from 'node:assert/strict';
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { newFolder } from '../files/testing';
import { createTestLog } from '../log/testing';
import { createOwnPlaces } from './own-places';
import { createTestDesktop, testWorkArea } from './testing';

test('a pet that was closed on a smaller screen has its corner back on the old one', t => {
  const { platform, desktop, openPet } = createTestDesktop(t);
  const folder = newFolder('places');
  t.after(() => rmSync(folder, { recursive: true }));
  const start = () =>
    createOwnPlaces(platform.displays, { path: join(folder, 'places.json'), log: createTestLog().log });
  const resize = (width: number, height: number) =>
    desktop.changeDisplay('first', {
      bounds: { x: 0, y: 0, width, height },
      workArea: { x: 0, y: 0, width, height },
    });
  const [corner, middle] = [
    { x: 1650, y: 690 },
    { x: 684, y: 348 },
  ];
  resize(1920, 1080);
  start().keepPlace(openPet(corner), corner, 'fern');

  resize(1024, 768);
  const small = start();
  // Nothing is kept for 1024x768 yet, so the last place comes back unchanged, though x 1650 lies
  // outside this screen.
  assert.deepEqual(small.findPlaceAgain('fern', corner), corner);
  const pet = openPet(middle);
  // The window is new to `small`, so the places saved under the name are taken over first. Without
  // them, the corner would be gone after the next resize.
  small.keepPlace(pet, middle, 'fern');
  resize(1920, 1080);
  assert.deepEqual(small.ownPlaceOf(pet), corner);

  const next = start();
  assert.deepEqual(next.findPlaceAgain('fern', middle), corner);
  // A panel that isn't there yet is no other screen.
  desktop.changeDisplay('first', { workArea: testWorkArea });
  next.keepPlace(openPet(corner), middle, 'fern');
  desktop.changeDisplay('first', { workArea: { x: 0, y: 0, width: 1920, height: 1080 } });
  // Bounds and scale are the same as when `middle` was kept, only the work area differs. So the
  // last place wins over the corner that is still stored for the full work area.
  assert.deepEqual(start().findPlaceAgain('fern', middle), middle);

  // Another pet of that name, and not the one before it.
  assert.equal(start().findPlaceAgain('fern', undefined), undefined);
  assert.deepEqual(start().findPlaceAgain('fern', middle), middle);
  assert.equal(start().findOnlyPlace('fern'), undefined);
});

test('of many screens, the latest keep their places, and a pet that is removed has none', t => {
  const { platform, desktop, openPet } = createTestDesktop(t);
  const folder = newFolder('places');
  t.after(() => rmSync(folder, { recursive: true }));
  const { log, lines } = createTestLog();
  const path = join(folder, 'places.json');
  const start = () => createOwnPlaces(platform.displays, { path, log });
  const resize = (width: number) => {
    const bounds = { x: 0, y: 0, width, height: 1080 };
    desktop.changeDisplay('first', { bounds, workArea: bounds });
  };
  const places = start();
  const pet = openPet({ x: 0, y: 0 });
  // One more than the 12 arrangements kept for each pet: width 1000 drops out when 1012 comes in.
  const widths = Array.from({ length: 13 }, (_, at) => 1000 + at);
  for (const x of widths) {
    resize(x);
    assert.equal(places.ownPlaceOf(pet), undefined);
    assert.equal(places.areDisplaysAsBefore(pet), false);
    places.keepPlace(pet, { x, y: 0 }, 'fern');
    assert.deepEqual(places.lastPlaceOf(pet), { x, y: 0 });
    assert.equal(places.areDisplaysAsBefore(pet), true);
  }
  // Without its name, from now on.
  places.keepPlace(pet, { x: 1012, y: 5 });
  const next = start();
  // Width 1000 falls back to the latest place, with x 1012; the other twelve find their own. The
  // display is left at 1012, which the checks below rely on.
  assert.deepEqual(
    widths.map(width => {
      resize(width);
      return next.findOnlyPlace('fern')?.x;
    }),
    [1012, ...widths.slice(1)],
  );
  assert.deepEqual(next.findOnlyPlace('fern'), { x: 1012, y: 5 });
  next.keepPlace(openPet({ x: 0, y: 0 }), { x: 3, y: 3 }, 'oak');
  assert.deepEqual(start().findOnlyPlace('fern'), { x: 1012, y: 5 });
  assert.equal(next.findOnlyPlace('moss'), undefined);
  next.forgetPlace('moss');
  next.forgetPlace('fern');
  assert.equal(start().findOnlyPlace('fern'), undefined);

  rmSync(path);
  // A folder that isn't empty stands where the file belongs, so saving fails. The window's place
  // is set before that and stays known.
  mkdirSync(join(path, 'in the way'), { recursive: true });
  const blind = start();
  blind.keepPlace(pet, { x: 7, y: 7 }, 'fern');
  assert.deepEqual(blind.ownPlaceOf(pet), { x: 7, y: 7 });
  assert.ok(lines.some(({ message }) => message === 'places not saved'));
});
