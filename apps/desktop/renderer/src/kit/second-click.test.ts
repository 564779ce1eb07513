import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ignoreSecondClicksElsewhere, onceElsewhere } from './second-click';

/** As much of an element as the guard asks for. */
class Control {
  constructor(
    public textContent = '',
    private isDeleting = false,
  ) {}
  matches = () => this.isDeleting;
  setAttribute() {}
  removeAttribute() {}
  closest = (selector: string) => (selector === 'label' ? null : this);
}

const page = new EventTarget();
let seen: Control | undefined;
let tellOfChange = () => {};
Object.assign(globalThis, {
  Element: Control,
  addEventListener: page.addEventListener.bind(page),
  document: { elementFromPoint: () => seen },
  MutationObserver: class {
    constructor(tell: () => void) {
      tellOfChange = tell;
    }
    observe() {}
  },
});
ignoreSecondClicksElsewhere();

/** Whether it counts. */
function point(
  type: 'click' | 'pointermove',
  clientX: number,
  target?: Control,
  { detail = 1, timeStamp = 0 } = {},
): boolean {
  const event = new Event(type, { cancelable: true });
  Object.defineProperties(
    event,
    Object.fromEntries(
      Object.entries({ clientX, clientY: 0, detail, target, timeStamp }).map(([name, value]) => [
        name,
        { value },
      ]),
    ),
  );
  return page.dispatchEvent(event);
}

test('the second of two clicks never hits what has come under the pointer', () => {
  const [bin, neighbour] = [new Control(), new Control()];
  assert.ok(point('click', 50, bin));
  assert.ok(!point('click', 52, neighbour));
  assert.ok(point('click', 50, bin), 'a button that stays takes every click');
  assert.ok(point('click', 50, neighbour, { detail: 0 }), 'the keyboard means what it hits');
  point('pointermove', 70);
  point('pointermove', 50);
  assert.ok(point('click', 50, neighbour));
  page.dispatchEvent(new Event('wheel'));
  assert.ok(point('click', 50, bin), 'whoever scrolls in between means what comes');
});

test('what has come under the pointer can be clicked once it was seen there', () => {
  const [install, makeDefault, next] = [new Control(), new Control(), new Control()];
  const now = performance.now();
  assert.ok(point('click', 90, install, { timeStamp: now }));
  seen = makeDefault;
  tellOfChange();
  assert.ok(!point('click', 90, makeDefault, { timeStamp: now + 300 }));
  assert.ok(point('click', 90, makeDefault, { timeStamp: now + 2000 }));
  assert.ok(!point('click', 90, next, { timeStamp: now + 2200 }), 'nobody has seen this one');
  assert.ok(!point('click', 90, install, { timeStamp: now + 2300 }), 'nor does what lay there before count');
});

test('a bin that has come under a resting pointer deletes nothing, however long that rests', () => {
  const [bin, next] = [new Control('Delete', true), new Control('Delete', true)];
  const now = performance.now();
  assert.ok(point('click', 200, bin, { timeStamp: now }));
  seen = next;
  tellOfChange();
  for (const laterMs of [300, 1000, 60_000])
    assert.ok(!point('click', 200, next, { timeStamp: now + laterMs }), `after ${laterMs} ms`);
  point('pointermove', 220);
  assert.ok(point('click', 220, next, { timeStamp: now + 61_000 }));
});

test('a button that has come to mean something else is another one', () => {
  const button = new Control('Pause');
  const now = performance.now();
  assert.ok(point('click', 130, button, { timeStamp: now }));
  button.textContent = 'Resume';
  seen = button;
  tellOfChange();
  assert.ok(!point('click', 130, button, { timeStamp: now + 300 }));
  assert.ok(point('click', 130, button, { timeStamp: now + 2000 }));
});

test('cards lie still while the pointer goes from one to another', () => {
  let mayMove = false;
  onceElsewhere(() => (mayMove = true));
  point('pointermove', 300, new Control());
  assert.ok(!mayMove);
  point('pointermove', 600);
  assert.ok(mayMove);
});
