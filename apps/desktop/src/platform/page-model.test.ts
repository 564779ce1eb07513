/*
 * Drives a page model without a window: the tests play the driver, telling the model that a load
 * succeeded, failed or lost its process, and read back what it did. Driver calls and page events
 * go into one log, so their order is checked as well. Load numbers start at 1, and the tests pass
 * them by hand to imitate reports that come late.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { push } from '../../protocol/bridge';
import { params, text } from '../../protocol/check';

import { createPageModel, noUse } from './page-model';
import type { PageOptions } from './platform';

const [greeting, other] = ['greeting', 'other'].map(name => push(name, params(text()))) as [
  ReturnType<typeof push<[string]>>,
  ReturnType<typeof push<[string]>>,
];

/**
 * The driver's notes leave out the page's id. Reading `calls()` also empties the log, so each
 * check sees only what happened since the last one.
 */
function setUp(options: Partial<PageOptions> = {}, id = 1) {
  const calls: string[] = [];
  const note =
    (name: string) =>
    (_: number, ...args: unknown[]) =>
      void calls.push([name, ...args].join(' '));
  const driver = {
    load: note('load'),
    push: note('push'),
    zoom: note('zoom'),
    runScript: async () => 'done',
    capture: async () => ({ width: 1, height: 1, scale: 1, data: new Uint8Array(4) }),
    processUse: () => noUse,
  };
  // A listener's failure is thrown on, so that it fails the test instead of being merely reported.
  const model = createPageModel(id, { script: 'pet', ...options }, driver, (_, error) => {
    throw error;
  });
  for (const event of ['load-started', 'loaded', 'load-failed', 'process-gone'] as const)
    model.page.on(event, () => void calls.push(event));
  return { ...model, calls: () => calls.splice(0) };
}

test('a page of somebody else’s code keeps what it stores from all others', () => {
  const storageOf = (options: Partial<PageOptions>, id?: number) => setUp(options, id).state.storage;
  const sandbox = {} as NonNullable<PageOptions['sandbox']>;
  // Two sandboxed pages differ because their default storage is made from their ids, 7 and 8.
  // Pages without a sandbox get the same one whatever their id.
  const stranger = storageOf({ sandbox }, 7);
  assert.notEqual(stranger, storageOf({ sandbox }, 8));
  assert.notEqual(stranger, storageOf({}, 7));
  assert.equal(storageOf({}, 7), storageOf({}, 8));
  assert.equal(storageOf({ sandbox, storage: 'music' }), 'music');
});

test('what a page shall keep it hears once it listens, as it is by then, and after each load', async () => {
  const { page, loaded, calls, processGone, state } = setUp();
  page.keep(greeting, 'Hi');
  page.keep(other, 'one');
  page.keep(greeting, 'Hello');
  const loading = page.loadUrl('https://a.example/');
  // The 1 at the end is the load's number. Nothing kept is pushed yet, since the page doesn't
  // listen.
  assert.deepEqual(calls(), ['load https://a.example/ 1', 'load-started']);
  loaded(1);
  await loading;
  // Keeping `greeting` again moved it behind `other`, and its first value is never sent.
  assert.deepEqual(calls(), ['push other one', 'push greeting Hello', 'loaded']);
  page.keep(greeting, 'Bye');
  assert.deepEqual(calls(), ['push greeting Bye']);
  processGone('crashed');
  page.keep(other, 'two');
  assert.deepEqual(calls(), ['process-gone']);
  page.reload();
  loaded(state.load);
  // The first two entries, the driver's load and `load-started`, are skipped. `other` was kept
  // last, while the process was gone, and so now comes after `greeting`.
  assert.deepEqual(calls().slice(2), ['push greeting Bye', 'push other two', 'loaded']);
});

test('only the latest load counts, and each of them comes to an end', async () => {
  const { page, loaded, loadFailed, calls, end, passOn } = setUp();
  assert.equal(passOn(), undefined);
  const first = assert.rejects(page.loadUrl('https://a.example/'), /A newer load took over/);
  const second = page.loadUrl('https://b.example/');
  await first;
  // A late report of the overtaken load: the second one must still be under way afterwards.
  loaded(1);
  assert.ok(page.isLoading());
  loaded(2);
  await second;
  assert.deepEqual([page.isLoading(), page.getUrl()], [false, 'https://b.example/']);
  assert.ok(passOn());
  calls();

  const failing = assert.rejects(page.loadUrl('https://c.example/'), /c\.example\/ did not load: offline/);
  loadFailed(2, { code: 1, description: 'too late' });
  assert.ok(page.isLoading());
  loadFailed(3, { code: 1, description: 'offline' });
  await failing;
  assert.deepEqual(calls().slice(1), ['load-started', 'load-failed']);

  const last = assert.rejects(page.loadUrl('https://d.example/'), /The window closed while/);
  end();
  await last;
  assert.ok(page.isDestroyed());
  await assert.rejects(page.loadUrl('https://e.example/'), /closed before/);
  await assert.rejects(page.runScript(''), /closed/);
  await assert.rejects(page.capture(), /closed/);
  calls();
  page.send(greeting, 'Hi');
  page.setZoom(2);
  page.reload();
  assert.deepEqual(calls(), []);
});

test('a page whose window process has ended loads again by itself, unless it was sent elsewhere', () => {
  const { page, loaded, restart, state, calls } = setUp();
  // Without an address there is nothing to load again.
  restart('ended');
  assert.equal(page.isLoading(), false, 'it showed nothing');
  page.loadUrl('https://a.example/').catch(() => {});
  loaded(1);
  calls();
  restart('ended');
  // The log holds no `load` entry: a restart only raises the number to 2 and tells the events,
  // without asking the driver to load.
  assert.deepEqual([calls(), page.isLoading(), state.load], [['process-gone', 'load-started'], true, 2]);
  loaded(2);
  // Stops itself first, so that it sends the page elsewhere only once.
  const stop = page.on('process-gone', () => {
    stop();
    page.loadUrl('https://b.example/').catch(() => {});
  });
  restart('ended');
  // The listener's own load took number 3. Had the restart gone on after it, the number would be
  // 4.
  assert.deepEqual([page.getUrl(), state.load], ['https://b.example/', 3]);
});
