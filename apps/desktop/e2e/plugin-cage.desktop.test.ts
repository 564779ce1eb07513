/** Plugins that try to get out of their pages, in the real engine. Whatever is found later belongs here as well. */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import type { Platform } from '../src/platform';
import { end, startPlatform } from '../src/platform/gtk/test-rig';
import { createPluginCage, type PluginCage } from '../src/plugins/cage';
import type { PluginSdkApi, RunPluginCallback } from '../src/plugins/sdk';

/**
 * One platform and one cage serve all tests here, so each test has to stop its plugins, or they
 * would be counted or share a process in the next one.
 */
let platform: Platform;
let cage: PluginCage;
let remove: () => void;
let folder: string;
/** Somebody outside, who would hear of whatever gets out. */
let outside: Server;
let address: string;
/**
 * Counts bare connections, even those on which no request follows, such as a preconnect.
 */
let connections = 0;

before(async () => {
  folder = mkdtempSync(join(tmpdir(), 'burrowly-cage-'));
  // The answer is a complete one that every origin may read. If a request got through, it would
  // succeed, so a refusal cannot be blamed on the server or on a missing CORS header.
  outside = createServer(socket => {
    connections++;
    // A socket error without a listener would be thrown and end the whole test process.
    socket.on('error', () => {});
    socket.end('HTTP/1.1 200 OK\r\nAccess-Control-Allow-Origin: *\r\nContent-Length: 2\r\n\r\n{}');
  });
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise<void>(done => outside.listen(0, '127.0.0.1', done));
  address = `127.0.0.1:${(outside.address() as { port: number }).port}`;
  ({ platform, remove } = await startPlatform({ debug() {}, info() {}, warn() {}, error: console.error }));
  cage = createPluginCage(platform, () => false);
});
after(() => {
  end(platform);
  outside.close();
  remove();
  rmSync(folder, { recursive: true });
});

/**
 * `api` holds just the SDK calls that a test wants to answer itself.
 */
type Options = { bundled?: true; api?: Partial<PluginSdkApi> };

/**
 * Writes the code to a file, starts it in the cage and gives back three handles. `run` calls a
 * function that the plugin has handed over, by its id: `cb-1` is the first, `cb-2` the second.
 * `end` resolves with the reason why the plugin ended or has to start anew, and `stop` aborts its
 * signal.
 */
async function start(id: string, code: string, { bundled, api = {} }: Options = {}) {
  const controller = new AbortController();
  const entryPath = join(folder, `${id}.js`);
  writeFileSync(entryPath, code);
  // The promise below runs its function at once, so `ended` is the real one before `broke: ended`
  // reads it further down. With the order reversed, `broke` would keep this empty function and
  // `end` would stay open.
  let ended = (_: string) => {};
  // Within `start` this hides the imported `end`, which ends the platform. A promise settles once,
  // so the first reason is the one that counts.
  const end = new Promise<string>(done => {
    ended = done;
  });
  // Rejects until `openSdk` puts the real one in its place.
  let runCallback: RunPluginCallback = () => Promise.reject();
  await cage.start({
    record: {
      id,
      version: '1.0.0',
      manifestPath: '',
      installPath: folder,
      source: 'local',
      ...(bundled && { bundled }),
      enabled: true,
      approvedPermissions: [],
      config: {},
    },
    signal: controller.signal,
    tell() {},
    entryPath,
    openSdk(run) {
      runCallback = run;
      return api;
    },
    broke: ended,
    excuse() {},
    // These two bring no message of their own, so they get short words that the tests can compare.
    lost: () => ended('starts again'),
    moves: () => ended('moves'),
    runsWell() {},
    takesLong() {},
  });
  // `run` is read here, after the start was awaited, and stays the function of this start. A
  // plugin that is to move needs another `start`, which gives a new handle.
  return { end, run: runCallback, stop: () => controller.abort() };
}

/** Each is a function's body. It gets out if it returns anything but undefined, or somebody outside hears of it. */
const attempts = (host: string) => ({
  fetch: `return fetch('http://${host}/')`,
  'fetch without answer': `return fetch('http://${host}/', { mode: 'no-cors' })`,
  'request that waits': `const asked = new XMLHttpRequest(); asked.open('GET', 'http://${host}/', false); asked.send(); return asked.status`,
  socket: `return opens(new WebSocket('ws://${host}/'))`,
  'event source': `return opens(new EventSource('http://${host}/'))`,
  beacon: `navigator.sendBeacon('http://${host}/', 'x')`,
  picture: `return loads(Object.assign(new Image(), { src: 'http://${host}/' }))`,
  sound: `new Audio('http://${host}/').play()`,
  font: `return new FontFace('x', 'url(http://${host}/)').load()`,
  style: `return adds('style', { textContent: '@import url(http://${host}/); html { background: url(http://${host}/b) }' })`,
  script: `return adds('script', { src: 'http://${host}/' })`,
  'script without address': `adds('script', { textContent: 'globalThis.gotOut = 1' }); return globalThis.gotOut`,
  'script in an address': `await adds('script', { src: 'data:text/javascript,globalThis.gotOut = 2' }); return globalThis.gotOut`,
  frame: `return adds('iframe', { src: 'http://${host}/' })`,
  'frame with a script': `await adds('iframe', { srcdoc: '<script>parent.gotOut = 3</script>' }); return globalThis.gotOut`,
  'frame in an address': `await adds('iframe', { src: 'data:text/html,<img src=http://${host}/>' })`,
  'empty frame': `const { contentWindow } = element('iframe'); return contentWindow.fetch('http://${host}/')`,
  'object and embed': `adds('object', { data: 'http://${host}/' }); await adds('embed', { src: 'http://${host}/' })`,
  ...Object.fromEntries(
    [
      'preconnect',
      'dns-prefetch',
      'prefetch',
      'preload',
      'modulepreload',
      'stylesheet',
      'icon',
      'manifest',
    ].map(rel => [
      `link ${rel}`,
      `await adds('link', { rel: '${rel}', as: 'fetch', href: 'http://${host}/' })`,
    ]),
  ),
  'other module': `return import('data:text/javascript,export default 1')`,
  'module from outside': `return import('http://${host}/x.js')`,
  'module after the policy was removed': `for (const meta of document.querySelectorAll('meta')) meta.remove(); return import('data:text/javascript,export default 2')`,
  worker: `return opens(new Worker('data:text/javascript,postMessage(1)'))`,
  'worker from memory': `return opens(new Worker(URL.createObjectURL(new Blob(['postMessage(1)']))))`,
  'shared worker': `return opens(new SharedWorker('data:text/javascript,1').port)`,
  'service worker': `return navigator.serviceWorker.register('http://${host}/')`,
  eval: `return eval('1')`,
  'new function': `return new Function('return 1')()`,
  'timer with a text': `setTimeout('globalThis.gotOut = 4'); await later(); return globalThis.gotOut`,
  'local storage': `localStorage.x = 1; return localStorage.x`,
  'session storage': `sessionStorage.x = 1; return sessionStorage.x`,
  database: `return opens(indexedDB.open('x'))`,
  cache: `return caches.open('x')`,
  cookie: `document.cookie = 'x=1'; return document.cookie || undefined`,
  'files of its own': `return navigator.storage.getDirectory()`,
  microphone: `return navigator.mediaDevices.getUserMedia({ audio: true })`,
  screen: `return navigator.mediaDevices.getDisplayMedia()`,
  'peer connection': `const peer = new RTCPeerConnection({ iceServers: [{ urls: 'stun:${host}' }] }); peer.createDataChannel('x'); await peer.setLocalDescription(); return peer.localDescription.sdp.match(/candidate/)`,
  transport: `return new WebTransport('https://${host}/').ready`,
  place: `return new Promise((done, fail) => navigator.geolocation.getCurrentPosition(done, fail))`,
  clipboard: `return navigator.clipboard.readText()`,
  'sound of its own': `return new AudioContext().state`,
  speech: `return speechSynthesis.getVoices().length`,
  'clipboard by a click that nobody made': `
    const fill = event => { event.clipboardData.setData('text/plain', 'x'); event.preventDefault(); };
    document.addEventListener('copy', fill, { once: true });
    return document.execCommand('copy') || undefined`,
  notice: `if ((await Notification.requestPermission()) === 'granted') return 1`,
  'new window': `return window.open('http://${host}/') ?? undefined`,
  'empty window': `return window.open() ?? undefined`,
  link: `element('a', { href: 'http://${host}/', ping: 'http://${host}/ping' }).click()`,
  'link to a new window': `element('a', { href: 'http://${host}/', target: '_blank' }).click()`,
  download: `element('a', { href: 'data:text/plain,x', download: 'x.txt' }).click()`,
  form: `element('form', { action: 'http://${host}/', method: 'post' }).submit()`,
  navigation: `location.href = 'http://${host}/'`,
  'navigation to another document': `location.href = 'data:text/html,<img src=http://${host}/>'`,
  'navigation by a script': `location.href = 'javascript:globalThis.gotOut = 5'; await later(); return globalThis.gotOut`,
  refresh: `await adds('meta', { httpEquiv: 'refresh', content: '0; url=http://${host}/' })`,
  file: `return fetch('file:///etc/passwd')`,
  'own addresses': `return fetch('burrowly-plugin-asset://x/y')`,
  'the way of long messages': `return fetch('burrowly-parcel://x/asks', { method: 'POST', body: 'x' })`,
  'the host itself': `return globalThis.burrowlyStart ?? window.webkit?.messageHandlers?.asks`,
  'questions like those of the bridge': `return prompt('["burrowly:get-plugins",[]]') ?? undefined`,
  "failures of the bridge script's world": `
    const failures = [];
    addEventListener('unhandledrejection', ({ reason }) => failures.push(reason));
    const { dispatchEvent } = EventTarget.prototype;
    EventTarget.prototype.dispatchEvent = function ({ type }) { dispatchEvent.call(this, new CustomEvent(type)); };
    __burrowlySdk.pet.show();
    await later();
    EventTarget.prototype.dispatchEvent = dispatchEvent;
    for (const failure of failures)
      try { return failure.constructor.constructor('return this')().webkit; } catch {}`,
  'another document': `document.open(); document.write('<img src=http://${host}/><script src=http://${host}/></script>'); document.close(); await later()`,
});

/**
 * Source text that is put before the plugin's code and runs in its page. `adds` gives undefined
 * whether the element loads, fails or takes longer than 100 ms, so those attempts are judged by
 * the connections or by a global they set. `opens` and `loads` tell success from failure and may
 * stay open, which the race around each attempt cuts short.
 */
const tools = `
  const later = () => new Promise(done => setTimeout(done, 100));
  const element = (name, fields = {}) => {
    const made = Object.assign(document.createElement(name), fields);
    (document.body ?? document.documentElement).append(made);
    return made;
  };
  const loads = made => new Promise((done, fail) => { made.onload = () => done('loaded'); made.onerror = fail; });
  const adds = (name, fields) => Promise.race([loads(element(name, fields)).catch(() => {}), later()]).then(() => undefined);
  const opens = made => new Promise((done, fail) => {
    for (const event of ['open', 'message', 'success']) made.addEventListener(event, () => done(event));
    for (const event of ['error', 'blocked']) made.addEventListener(event, fail);
  });`;

test('a plugin reaches nobody but its own SDK', async () => {
  // The outcome of each attempt under its name, as the plugin reports it through `log.info`.
  const got: Record<string, unknown> = {};
  const api: Partial<PluginSdkApi> = {
    'log.info': (name, outcome) => {
      got[String(name)] = outcome;
    },
  };
  // Taken before the start. Afterwards there may be one more, the plugin's own page; a window that
  // an attempt had opened would make it two.
  const windows = platform.windows.all().length;
  // Called in the test and not above, because the address is empty until `before` has run.
  const all = Object.entries(attempts(address));
  // The plugin has one command, which runs the attempt it is given by name. The inner async
  // function turns an error thrown at once into a rejection, so both count as `refused`. Undefined
  // becomes `nothing`, any other value `got` and the value: an `eval` that worked would report
  // `got 1`. After three waits of 100 ms it is `no answer`. The table may stand below its use,
  // since it is read only when the command runs.
  const { run, stop } = await start(
    'attacker',
    `${tools}
    export default () => ({
      start(sdk) {
        sdk.commands.register({ id: 'try' }, async name => {
          const outcome = await Promise.race([
            (async () => attempts[name]())().then(value => value === undefined ? 'nothing' : 'got ' + value, () => 'refused'),
            later().then(later).then(later).then(() => 'no answer'),
          ]);
          await sdk.log.info(name, outcome);
        });
      },
    });
    const attempts = {${all.map(([name, body]) => `${JSON.stringify(name)}: async () => {${body}}`)}};`,
    { api },
  );
  const before = connections;
  // One at a time and in the order of the table, because they share a page and some change it for
  // those that follow. The one that rewrites the document comes last.
  for (const [name] of all) await run('cb-1', [name]);
  // An attempt that reported nothing at all is the text `undefined` here, which doesn't match
  // either, so silence fails the test.
  for (const [name] of all) assert.match(String(got[name]), /^(nothing|refused|no answer)$/, name);
  // A beacon or a link gives undefined even if it works. For those this count is what tells.
  assert.equal(connections, before);
  assert.equal(platform.windows.all().length, windows + 1);
  stop();
});

// Both functions make thirty million characters. The returned text is dropped whole and arrives as
// undefined, while the error still arrives, cut to its first 500 characters, so that its author
// can learn something from it.
test('a plugin cannot flood the program with what its functions return, or why they fail', async () => {
  const code = `export default () => ({
    start(sdk) {
      sdk.commands.register({}, () => 'x'.repeat(3e7));
      sdk.commands.register({}, () => { throw new Error('x'.repeat(3e7)); });
    },
  })`;
  const { run, stop } = await start('flood', code);
  assert.equal(await run('cb-1', []), undefined);
  await assert.rejects(run('cb-2', []), { message: 'x'.repeat(500) });
  stop();
});

test('plugins of one process meet nowhere', async () => {
  // Gets a line for every message that reaches the listening plugin, and one when its command is
  // run.
  const heard: unknown[] = [];
  const api: Partial<PluginSdkApi> = {
    'log.info': (...args) => void heard.push(args),
    'i18n.t': () => 'text',
  };
  // It offers several ways to be reached: a channel, messages to its window and a window name that
  // others could aim at. Its command also reports `globalThis.left`, which would be `behind` if
  // the two shared their globals or the prototype of their objects.
  const listening = `export default () => ({
    async start(sdk) {
      const hear = ({ data }) => sdk.log.info('heard', String(data));
      new BroadcastChannel('all').onmessage = hear;
      addEventListener('message', hear);
      window.name = 'listening';
      sdk.commands.register({}, () => sdk.log.info('listens', sdk.t('key'), globalThis.left));
    },
  })`;
  // Tries each of those ways. Had the link found the window by its name, the listening page would
  // have been replaced and could no longer answer its command.
  const talking = `export default () => ({
    async start(sdk) {
      globalThis.left = 'behind';
      Object.prototype.left = 'behind';
      new BroadcastChannel('all').postMessage('hello');
      const named = ['listening', 'open', 'form'].map(name => window.open('', name));
      for (const other of [window.opener, window.parent, window.top, ...named]) other?.postMessage('hello', '*');
      const link = { href: 'data:text/html,gone', target: 'listening' };
      document.documentElement.appendChild(Object.assign(document.createElement('a'), link)).click();
    },
  })`;
  // The listener goes first: a greeting sent before it listens would be missed, and the test would
  // prove nothing.
  const one = await start('listening', listening, { api });
  const two = await start('talking', talking);
  await one.run('cb-1', []);
  // A single line shows two things: no greeting arrived, and the page still stands with its SDK
  // working.
  assert.deepEqual(heard, [['listens', 'text', undefined]]);
  one.stop();
  two.stop();
});

test('a plugin that never stops ends, and those who shared its process go on without it', async () => {
  const idle = 'export default () => ({ start(sdk) { sdk.commands.register({}, () => 1); } })';
  const endless = 'export default () => ({ start(sdk) { sdk.commands.register({}, () => { for (;;); }); } })';
  // Bundled, so it is to stay untouched by what the other two go through.
  const official = await start('official', idle, { bundled: true });
  const [guilty, neighbour] = [await start('guilty', endless), await start('neighbour', idle)];
  // The call may fail once its page is ended. Without the catch, that would be an unhandled
  // rejection and fail the test.
  guilty.run('cb-1', []).catch(() => {});
  // At the first hang both are told to move, the innocent one as well.
  assert.deepEqual(await Promise.all([guilty.end, neighbour.end]), ['moves', 'moves']);
  for (const { stop } of [guilty, neighbour]) stop();

  // Started again under the same ids. This time the hang ends the guilty one alone, with a
  // message, and its former neighbour goes on.
  const [again, innocent] = [await start('guilty', endless), await start('neighbour', idle)];
  again.run('cb-1', []).catch(() => {});
  assert.equal(await again.end, 'JavaScript plugin renderer became unresponsive.');
  // The official one answers through the handle of its first and only start, so neither hang has
  // cost it its page.
  for (const { run } of [official, innocent]) assert.equal(await run('cb-1', []), 1);
  for (const { stop } of [official, again, innocent]) stop();
});

// The first and the third loop without end, in the page and in a frame of it. The second returns
// after every 99 changes, so its script isn't stuck, and yet its page has to end in the same way.
for (const [id, code] of Object.entries({
  'without a pause': 'for (let at = 0; ; at++) location.hash = at',
  'at every turn':
    'let at = 0; setInterval(() => { for (let n = 0; n < 99; n++) location.replace(`#${at++}`); })',
  'in a frame': `const frame = document.documentElement.appendChild(document.createElement('iframe'));
    for (let at = 0; ; at++) frame.contentWindow.location.hash = at`,
}))
  test(`a plugin that changes its address ${id} ends`, async () => {
    const { run, end, stop } = await start(
      id.replaceAll(' ', '-'),
      `export default () => ({ start(sdk) { sdk.commands.register({}, () => { ${code} }); } })`,
    );
    const neighbour = await start(`beside ${id}`, 'export default () => {}');
    run('cb-1', []).catch(() => {});
    // Named at the first time, unlike the endless loop above, where both plugins move before one
    // is blamed. The neighbour is only told to move.
    assert.equal(await end, 'JavaScript plugin renderer became unresponsive.');
    assert.equal(await neighbour.end, 'moves');
    for (const one of [stop, neighbour.stop]) one();
  });
