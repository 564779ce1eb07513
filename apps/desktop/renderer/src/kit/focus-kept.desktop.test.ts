/** In a real page, for only an engine knows when it takes the focus away, and what it tells of that. */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { build } from 'esbuild';
import type { DesktopWindow } from '../../../src/platform';
import type { Rig } from '../../../src/platform/contract';
import { startRig, until } from '../../../src/platform/gtk/test-rig';

/**
 * `Work` draws nothing: it only passes its state to `useFocusKept` and hands the setter to the
 * page, where the steps call it. Its first render defines `window.setBusy`, which also tells the
 * test that the page is ready.
 */
const script = `
  import { createElement, useState } from 'react';
  import { createRoot } from 'react-dom/client';
  import { keepFocus, useFocusKept } from './focus-kept';
  function Work() {
    const [isBusy, setBusy] = useState(false);
    window.setBusy = setBusy;
    useFocusKept(isBusy);
    return null;
  }
  keepFocus();
  createRoot(document.querySelector('#work')).render(createElement(Work));`;

/**
 * All tests share one rig and one window, made once; what a test did to its page goes when the
 * next one loads.
 */
let rig: Rig;
let folder: string;
let window: DesktopWindow;

before(async () => {
  // The bundle and the page are both written here, so the page finds `page.js` by its bare name.
  folder = mkdtempSync(join(tmpdir(), 'burrowly-focus-'));
  // The script has no file of its own, so `resolveDir` tells where `./focus-kept` is looked for.
  // `define` fills in what React reads from `process`, which a page doesn't have.
  await build({
    stdin: { contents: script, resolveDir: import.meta.dirname },
    outfile: join(folder, 'page.js'),
    bundle: true,
    define: { 'process.env.NODE_ENV': '"production"' },
    logLevel: 'warning',
  });
  rig = await startRig();
  window = rig.platform.windows.create({
    title: 'Focus',
    kind: 'ordinary',
    bounds: { x: 100, y: 100, width: 500, height: 400 },
    page: { script: 'contract' },
  });
  window.show();
});
after(async () => {
  // The window goes before the folder from which its page was loaded.
  await rig.stop();
  rmSync(folder, { recursive: true });
});

/**
 * The id on the row itself tells whether the focus is on the row as a whole: after a deletion
 * `two` is expected, and not `edit-two`.
 */
const row = (name: string) => `
  <li id="${name}">
    <button id="edit-${name}">Edit</button><button id="bin-${name}" class="btn-danger">Delete</button>
  </li>`;

/** Each step is taken once the page has been drawn after the one before. */
for (const [what, steps, place] of [
  [
    'a button that rests while it works has it back',
    ['setBusy(true)', 'save.disabled = true', 'save.disabled = false', 'setBusy(false)'],
    'save',
  ],
  ['nobody else gets it while that works', ['setBusy(true)', 'save.disabled = true'], ''],
  ['from a button that stays disabled it goes to the next', ['save.disabled = true', ''], 'cancel'],
  [
    'where nothing can be used for a moment, it comes back afterwards',
    [
      'for (const button of document.querySelectorAll("button")) button.disabled = true',
      'save.disabled = false',
    ],
    'save',
  ],
  [
    'what was left on purpose stays left, whatever rested before',
    ['save.disabled = true', 'save.disabled = false', 'cancel.focus()', 'cancel.blur()', 'save.append("!")'],
    '',
  ],
  [
    'from a row that was deleted it goes to the next one, and not to its bin',
    ['document.querySelector("#bin-one").focus()', 'one.remove()'],
    'two',
  ],
  [
    'what vanishes while all around it rests leaves it to them, and not to what is far away',
    [
      'setBusy(true)',
      'save.disabled = cancel.disabled = true',
      'save.remove()',
      'cancel.disabled = false, setBusy(false)',
    ],
    'cancel',
  ],
  [
    'from "Move down" on the last place it goes to "Move up", and not to "Edit"',
    [
      'save.insertAdjacentHTML("afterend", "<button id=down>Down</button>"), down.focus()',
      'down.disabled = true',
    ],
    'save',
  ],
  [
    'the button that takes the place of another has it, and no field before it, which the next key would change',
    [
      'save.insertAdjacentHTML("beforebegin", "<section><input type=number value=25></section>")',
      'save.remove(), cancel.insertAdjacentHTML("afterend", "<section><button id=stop>Stop</button></section>")',
    ],
    'stop',
  ],
  [
    'a row that has lost its buttons has it as a whole',
    [
      'one.innerHTML = "<span><button id=revoke class=btn-danger>Revoke</button></span>", revoke.focus()',
      'one.textContent = "Revoked"',
    ],
    'one',
  ],
  [
    'after a dialog it is near the place from which that was opened, though it has gone',
    [
      'document.body.insertAdjacentHTML("beforeend", "<div class=modal-overlay id=dialog><button id=yes>Yes</button></div>"), yes.focus()',
      'save.remove()',
      'dialog.remove()',
    ],
    'cancel',
  ],
  [
    'from a message that was closed it goes back to where it was',
    [
      'cancel.focus()',
      'document.body.insertAdjacentHTML("beforeend", "<div id=notices><button id=close>Close</button></div>"), document.querySelector("#close").focus()',
      'document.querySelector("#close").remove()',
    ],
    'cancel',
  ],
  ['on another screen it goes to the tab', ['document.querySelector("main").remove()'], 'tab'],
] as const)
  test(`the focus: ${what}`, async () => {
    const page = join(folder, 'page.html');
    // Elements with an id are global names in a page, so a step can say `save.disabled`. That
    // fails for `bin-one`, which is no name in JavaScript, and for `close`, which the window has
    // already; those go through `querySelector`. The bundle comes last, since it looks for `#work`
    // as it runs. The tab stands outside `main`, where `surroundingsOf` stops, so it is reached
    // only by the last resort of `leadFocus`.
    writeFileSync(
      page,
      `<!doctype html>
      <body><div id="work"></div><nav><button id="tab" aria-current="page">Tab</button></nav>
      <main><button id="save">Save</button><button id="cancel">Cancel</button>
      <ul>${['one', 'two'].map(row).join('')}</ul></main>
      <script src="page.js"></script></body>`,
    );
    // Loading also starts the module anew, so no remembered place or running count is left from
    // the test before.
    await window.page.loadFile(page);
    const run = (code: string) => window.page.runScript(code);
    // Besides the first render, the window must have the focus: without it, `focusin` wouldn't
    // tell `keepFocus` where people are.
    await until(() => run('return window.setBusy !== undefined && document.hasFocus()') as Promise<boolean>);
    // Each case starts from Save. The engine takes the focus from a disabled control only when the
    // page is drawn, so a step followed at once by the next would hide that moment.
    // `requestAnimationFrame` serves as the executor, and its frame resolves the promise. An empty
    // step just waits three frames more.
    for (const step of ['save.focus()', ...steps])
      await run(`${step}; for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)`);
    // The body has no id, so an empty `place` means that nothing has the focus. With
    // `setBusy(true)` and Save disabled, `running` is 1 and Save is still in the page, so
    // `leadFocus` returns before it tries the neighbours, and Cancel doesn't get it.
    assert.equal(await run('return document.activeElement.id'), place);
  });
