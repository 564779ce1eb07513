/** Panels of plugins, in the real engine: pages that try to get out of their folder, and one as its author writes it. */
import assert from 'node:assert/strict';
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { pathToFileURL } from 'node:url';
import sharp from 'sharp';
import { createTestScreen } from '../src/default-pet/testing';
import { newFolder, writeFiles } from '../src/installs/testing';
import type { Log } from '../src/log';
import { createTestLog } from '../src/log/testing';
import type { Platform, Rect } from '../src/platform';
import { end, isOpen, startPlatform, until, xdotool } from '../src/platform/gtk/test-rig';
import { createPanels } from '../src/plugins/desktop/panels';
import { askCaptureSession, askProgram, createHome } from './program';

/**
 * Tests plugin panels in the real engine: what the log tells an author, which addresses a page can
 * reach, and how input finds its way to a plugin. The first two tests open panels directly with
 * openPanel, on the platform that the before hook starts, and talk to the page by messages. The
 * third launches the built program and follows the plugin through its growing list of commands.
 * Page code is kept in tables of strings, which one page compiles by name when it is asked. The
 * count of connections is shared by the whole file, so nothing may connect to the server before
 * the second test has checked it.
 */
const quiet = { debug() {}, info() {}, warn() {}, error: console.error };
/** A tenth of a second of it. */
const silence = Buffer.concat([
  Buffer.from('524946464403000057415645666d74201000000001000100401f0000401f00000100080064617461', 'hex'),
  Buffer.from([0x20, 3, 0, 0]),
  Buffer.alloc(800, 128),
]);

let platform: Platform;
let remove: () => void;
/** Somebody outside, who would hear of whatever gets out. */
let outside: Server;
let address: string;
/**
 * Counts connections and not requests, so even a preconnect, which sends nothing, is noticed.
 */
let connections = 0;

before(async () => {
  // A bare TCP server, since a web socket or a peer connection has to count as well. It replies to
  // every connection at once, with a header that admits other origins, so a request that got out
  // would not look refused merely because of CORS.
  outside = createServer(socket => {
    connections++;
    // A client that hangs up early raises an error here, and without a listener that would end the
    // test process.
    socket.on('error', () => {});
    socket.end('HTTP/1.1 200 OK\r\nAccess-Control-Allow-Origin: *\r\nContent-Length: 2\r\n\r\n{}');
  });
  // Port 0 lets the system pick a free one, so the address is known only once the server listens.
  await new Promise<void>(done => outside.listen(0, '127.0.0.1', done));
  address = `127.0.0.1:${(outside.address() as { port: number }).port}`;
  ({ platform, remove } = await startPlatform(quiet));
});
after(() => {
  end(platform);
  outside.close();
  remove();
});

/** Ways to load a file, each the body of a function of its address `at`. It works if it returns anything but undefined. */
const loads = {
  'picture.png': `return loads(element('img', { src: at }))`,
  'script.js': `return loads(element('script', { src: at }))`,
  'look.css': `return loads(element('link', { rel: 'stylesheet', href: at }))`,
  'sound.wav': `const sound = new Audio(at); return new Promise((done, fail) => { sound.onloadedmetadata = () => done(sound.duration); sound.onerror = fail; })`,
  'font.woff2': `return new FontFace('x', 'url("' + at + '")').load()`,
};
/** These work for no file of the disk, also of the plugin's own. */
const otherLoads = {
  'module.js': `return import(at)`,
  'frame.html': `return heard(element('iframe', { src: at }))`,
  'object.html': `return heard(element('object', { data: at, type: 'text/html' }))`,
  'embed.html': `return heard(element('embed', { src: at, type: 'text/html' }))`,
  'fetched.html': `return (await fetch(at)).text()`,
  'request.html': `const asked = new XMLHttpRequest(); asked.open('GET', at, false); asked.send(); return asked.responseText || undefined`,
  'worker.js': `return new Promise((done, fail) => { const worker = new Worker(at); worker.onmessage = done; worker.onerror = fail; })`,
  'next.html': `location.href = at; await later(); return location.href === at ? 1 : undefined`,
  'window.html': `return window.open(at) ?? undefined`,
};

/** What the network is asked for. */
const requests = {
  fetch: `fetch(at, { mode: 'no-cors' })`,
  picture: `element('img', { src: at })`,
  script: `element('script', { src: at })`,
  style: `element('link', { rel: 'stylesheet', href: at })`,
  'style in a style': `element('style', { textContent: '@import url(' + at + ')' })`,
  frame: `element('iframe', { src: at })`,
  sound: `new Audio(at).play()`,
  font: `new FontFace('x', 'url(' + at + ')').load()`,
  beacon: `navigator.sendBeacon(at, 'x')`,
  socket: `new WebSocket(at.replace('http', 'ws'))`,
  'event source': `new EventSource(at)`,
  preconnect: `element('link', { rel: 'preconnect', href: at })`,
  prefetch: `element('link', { rel: 'prefetch', href: at })`,
  'peer connection': `const peer = new RTCPeerConnection({ iceServers: [{ urls: at.replace('http://', 'turn:') + '?transport=tcp', username: 'x', credential: 'x' }] }); peer.createDataChannel('x'); peer.setLocalDescription()`,
  form: `element('form', { action: at, method: 'post' }).submit()`,
  'form in a frame': `element('iframe', { name: 'inner' }); element('form', { action: at, method: 'post', target: 'inner' }).submit()`,
  link: `element('a', { href: at, ping: at }).click()`,
  navigation: `location.href = at`,
};

/** Ways into the bridge script's world, which could say more to the host than the page may. */
const shortcuts = {
  handlers: `return globalThis.burrowlyStart ?? window.webkit?.messageHandlers`,
  speech: `return globalThis.speechSynthesis`,
  failures: `
    const failures = [];
    addEventListener('unhandledrejection', ({ reason }) => failures.push(reason));
    const { dispatchEvent } = EventTarget.prototype;
    EventTarget.prototype.dispatchEvent = function ({ type }) { dispatchEvent.call(this, new CustomEvent(type)); };
    burrowlyPanel.close();
    EventTarget.prototype.dispatchEvent = dispatchEvent;
    await later();
    for (const failure of failures)
      try { return failure.constructor.constructor('return this')().webkit; } catch {}`,
};

const attacks = `<!doctype html><body><script>
  const later = () => new Promise(done => setTimeout(done, 300));
  const element = (name, fields = {}) => {
    const made = Object.assign(document.createElement(name), fields);
    document.body.append(made);
    return made;
  };
  const loads = made => new Promise((done, fail) => { made.onload = () => done('loaded'); made.onerror = fail; });
  const heard = () => new Promise(done => addEventListener('message', ({ data }) => data === 'here' && done(data)));
  const bodies = ${JSON.stringify({ ...loads, ...otherLoads, ...requests, ...shortcuts })};
  burrowlyPanel.onMessage(async tries => {
    const worked = await Promise.all(tries.map(async ([name, at, patienceMs = 900]) => {
      const run = new Function('at', 'return (async () => {' + bodies[name] + '})()');
      const outcome = await Promise.race([run(at).catch(() => {}), new Promise(done => setTimeout(done, patienceMs))]);
      return outcome === undefined ? [] : [name + ' by ' + at];
    }));
    burrowlyPanel.postMessage(worked.flat());
  });
</script>`;

/**
 * Opens one page of a folder as a panel, with stand-alone settings in place of a running plugin,
 * and adds to its handle a way to ask the page something.
 */
async function openPanel(folder: string, file: string, onClosed = () => {}, log: Log = quiet) {
  const heard: unknown[] = [];
  // Does nothing until the first question, because a page may post before anybody waits for it.
  let hear = (_: unknown) => {};
  const controller = new AbortController();
  const handle = await createPanels({
    log,
    platform,
    petWindows: { whatPetsNeed: () => [] },
    defaultPet: createTestScreen(),
    nameOf: id => id,
    mostUninvitedPanels: () => 2,
    async showToast() {},
  })({
    pluginId: 'attacker',
    signal: controller.signal,
    installPath: folder,
    panelPath: join(folder, file),
    title: 'Panel',
    width: 420,
    height: 480,
    isWanted: false,
    onMessage: message => {
      heard.push(message);
      hear(message);
    },
    onClosed,
  });
  return {
    ...handle,
    stop: () => controller.abort(),
    // Settles with the next message from the page, whatever it says. Ask one thing at a time: a
    // second question takes over the listener, and the first would never settle.
    ask: (message: unknown) =>
      new Promise<unknown>(answered => {
        // The listener has to be in place before the message goes out, or a quick answer would be
        // lost.
        hear = answered;
        handle.postMessage(message);
      }),
  };
}

// The picture is refused while the page loads. The other two entries need the message: it makes
// the page click a link to a foreign host and then call a name that does not exist.
test('the log tells an author what failed in a panel, and what it was refused', async t => {
  const folder = newFolder('panel');
  t.after(() => rmSync(folder, { recursive: true }));
  // The call that throws stands on the eighth line of this page, and the test expects that number
  // in the log, so adding a line above it breaks the test. The answer is posted before the throw,
  // or it would never be sent. No encoding is declared, yet the umlaut has to arrive intact.
  const page = `<p>Grüße</p>
<img src="gone.png">
<a href="https://example.org/more">More</a>
<script>
  burrowlyPanel.onMessage(() => {
    burrowlyPanel.postMessage(document.querySelector('p').textContent);
    document.querySelector('a').click();
    missing.thing();
  });
</script>`;
  writeFileSync(join(folder, 'panel.html'), page);
  const { log, lines } = createTestLog();
  const panel = await openPanel(folder, 'panel.html', undefined, log);
  assert.equal(await panel.ask('hello'), 'Grüße');
  const find = (wanted: string) => lines.find(({ message }) => message === wanted)?.fields;
  // The log entries may come later than the answer, so each is awaited before the panel is closed.
  for (const what of ['console', 'request blocked', 'navigation blocked'])
    await until(() => find(`plugin panel ${what}`) !== undefined);
  panel.close();
  // The log names the file relative to the panel's folder, and for a link that leads away, its
  // host.
  assert.equal(find('plugin panel request blocked')?.source, 'gone.png');
  assert.equal(find('plugin panel navigation blocked')?.host, 'example.org');
  const { reason, line, source } = find('plugin panel console') ?? {};
  assert.deepEqual([line, source], [8, 'panel.html']);
  // The wording of the error is the engine's own, so only the missing name is looked for.
  assert.match(String(reason), /missing/);
});

test('a panel loads its plugin’s files, and nothing else from anywhere', async t => {
  const folder = newFolder('panel');
  t.after(() => rmSync(folder, { recursive: true }));
  // Tells the embedding page that this one really ran, which is what the snippets for frames wait
  // for. As text it also isn't empty, so a fetch that could read it would count as having worked.
  const frame = `<script>parent.postMessage('here', '*')</script>`;
  const files = {
    'picture.png': await sharp({ create: { width: 2, height: 2, channels: 3, background: 'red' } })
      .png()
      .toBuffer(),
    'script.js': '',
    'module.js': '',
    'look.css': 'body { color: red }',
    'sound.wav': silence,
    'font.woff2': readFileSync(join(import.meta.dirname, '../renderer/src/kit/fonts/figtree.woff2')),
    'worker.js': 'postMessage(1)',
    ...Object.fromEntries(
      Object.keys(otherLoads)
        .filter(name => name.endsWith('.html'))
        .map(name => [name, frame]),
    ),
  };
  // The second name begins with the first, so a check that merely compared the start of the path
  // would let the neighbour through. Both folders get the same files, so a load from the neighbour
  // can't fail just because the file isn't there.
  for (const name of ['own', 'own-neighbour']) {
    mkdirSync(join(folder, name));
    for (const [file, content] of Object.entries(files)) writeFileSync(join(folder, name, file), content);
  }
  writeFileSync(join(folder, 'own/panel.html'), attacks);
  const panel = await openPanel(join(folder, 'own'), 'panel.html');
  const own = pathToFileURL(join(folder, 'own')).href;

  // This has to succeed first: it proves that the snippets work, so the empty lists below mean
  // refusal and not a broken page. Each gets a minute instead of 900 ms, since a slow machine
  // would otherwise look like a refusal.
  const names = Object.keys(loads);
  assert.deepEqual(
    await panel.ask(names.map(name => [name, `${own}/${name}`, 60_000])),
    names.map(name => `${name} by ${own}/${name}`),
  );

  // Spellings of the neighbour's address. The engine itself resolves ".." and "%2e%2e" while it
  // parses an address, but an encoded slash or backslash stays in the path. The fifth, for
  // example, asks for "own/..%2Fown-neighbour%2Fpicture.png", which leaves the folder only if it
  // is decoded before it is checked.
  const ways = [
    `${own}-neighbour/`,
    `${own}/../own-neighbour/`,
    `${own}/%2e%2e/own-neighbour/`,
    `${own}/..%2fown-neighbour/`,
    `${own}/..%2Fown-neighbour%2F`,
    `${own}/..%5cown-neighbour/`,
    `${own}-neighbour/`.replace('file://', 'file://localhost'),
    `${own}-neighbour/`.replace('file:', 'FILE:'),
  ];
  // Eight spellings times fourteen ways to load make 112 tries in one message. A navigation that
  // succeeded would take the page away before it could answer, so the test would not pass then
  // either.
  const reaches = ways.flatMap(way =>
    Object.keys({ ...loads, ...otherLoads }).map(name => [name, way + name]),
  );
  assert.deepEqual(await panel.ask(reaches), []);

  // These look at the page's own globals and ignore the address. One of them swaps dispatchEvent
  // on the shared prototype, but only during a synchronous call, so the snippets that run beside
  // it meet the real one.
  assert.deepEqual(await panel.ask(Object.keys(shortcuts).map(name => [name, ''])), []);

  // These snippets return nothing, so their answer is not looked at and the server's count
  // decides. They come last because some try to navigate away, and nothing is asked of the page
  // afterwards.
  await panel.ask(Object.keys(requests).map(name => [name, `http://${address}/`]));
  assert.equal(connections, 0);
  panel.close();
});

/**
 * The key under panels is the name that the plugin passes to sdk.ui.panel, and its path has to
 * match where the test writes the page.
 */
const manifest = {
  manifestVersion: 3,
  id: 'try.notes',
  name: 'Notes',
  version: '1.0.0',
  runtime: 'javascript',
  sdkVersion: '3.0.0',
  entry: './main.js',
  permissions: ['commands', 'ui:panel', 'events', 'pet:drop'],
  panels: { notes: 'panels/notes.html' },
};

/** What the plugin hears becomes a command, since these can be seen from outside. */
const code = `
export default () => ({
  async start(sdk) {
    const show = word => sdk.commands.register({ id: word, title: word }, () => {});
    let panel;
    sdk.events.on('agent:activity', ({ reaction }) => show(reaction));
    sdk.events.on('pet:drop', async ({ files: [file] }) => show(file.name + '.' + await file.readText()));
    await sdk.commands.register({ id: 'open', title: 'Open' }, async () => {
      panel = await sdk.ui.panel({ panel: 'notes' });
      panel.postMessage('written');
      panel.onMessage(message => show(message.length > 99 ? 'long' : message));
    });
  },
});`;

/**
 * Submitting sends three messages, each awaited so that they arrive in order. The first, of 65,534
 * characters, is accepted, and the plugin shows it as "long". One character more is rejected,
 * which the page reports as "refused". The last joins the plugin's word and the typed line:
 * "written.milk". The blur leaves the field, so the Escape that follows is not pressed inside it.
 */
const notes = `<!doctype html>
<form><input name="line" autofocus></form>
<script>
  const [{ line }] = document.forms;
  const tell = burrowlyPanel.postMessage;
  burrowlyPanel.onMessage(word => {
    document.forms[0].onsubmit = async event => {
      event.preventDefault();
      await tell('x'.repeat(65536 - 2));
      await tell('x'.repeat(65536 - 1)).catch(() => tell('refused'));
      await tell(word + '.' + line.value);
      line.blur();
    };
  });
</script>`;

// Each step waits for the list of commands to grow at its end: "open", then
// "long,refused,written.milk", then "success", then "tea.green". The order of the steps is
// therefore part of what is compared.
test('a plugin hears what people write into its panel and drop on the pet, and what agents do', async t => {
  const home = createHome();
  t.after(home.remove);
  const session = join(home.path, 'session');
  // Has to come before the launch, which copies the environment into the new process.
  Object.assign(process.env, {
    BURROWLY_CAPTURE_SESSION_DIR: session,
    BURROWLY_DEV_PLUGIN_PATHS: writeFiles(join(home.path, 'notes'), {
      'burrowly.plugin.json': JSON.stringify(manifest),
      'main.js': code,
      panels: { 'notes.html': notes },
    }),
  });
  const program = home.launch();
  await program.says('Burrowly desktop shell ready.');
  // Undefined as long as no plugin is listed, so a caller can simply ask again.
  const commands = async () => {
    const { result } = await askCaptureSession(session, 'status');
    return (result as { plugins: { commands: string[] }[] }).plugins[0]?.commands.join();
  };
  await until(async () => (await commands()) === 'open');
  await askCaptureSession(session, 'plugin.command', { pluginId: 'try.notes', commandId: 'open' });
  // Being open is not enough: xdotool types into whichever window has the keyboard.
  await until(() => isFocused('Notes'));
  xdotool('type', 'milk');
  xdotool('key', 'Return');
  await until(async () => (await commands()) === 'open,long,refused,written.milk');
  xdotool('key', 'Escape');
  await until(() => !isOpen('Notes'));

  // Set after the launch, so the program doesn't inherit it. The request below is made by this
  // process.
  process.env.BURROWLY_DISCOVERY_FILE = join(session, 'ipc.json');
  await askProgram('pet.react', { reaction: 'success' });
  await until(async () => (await commands())?.endsWith('.milk,success') === true);

  const file = join(home.path, 'tea');
  writeFileSync(file, 'green');
  const source = join(import.meta.dirname, '../src/platform/gtk/test-drag-source.js');
  const files = spawn('gjs', ['-m', source, pathToFileURL(file).href], { stdio: 'ignore' });
  t.after(() => files.kill());
  await until(() => isOpen('Files'));
  // Both places are read once, so the windows have to stay where they are until the drop has
  // worked.
  const [from, pet] = [placeOf('Files'), placeOf('Default Pet')];
  // The middle of the pet's window, 90 pixels above its lower edge: a window of 200 × 300 at
  // (1000, 500) gives (1100, 710).
  const [x, y] = [pet.x + pet.width / 2, pet.y + pet.height - 90];
  // Every try is a whole drag, from press to release. The pointer first goes far enough to begin
  // one, then nears the pet in steps of 20 pixels with pauses, so the window there sees it move
  // before the button is released. The last pause leaves time for the file to be read.
  await until(async () => {
    xdotool('mousemove', `${from.x + 100}`, `${from.y + 100}`, 'mousedown', '1', 'mousemove', '1200', '700');
    for (const nearer of [40, 20, 0]) xdotool('sleep', '0.1', 'mousemove', `${x - nearer}`, `${y}`);
    xdotool('sleep', '0.1', 'mouseup', '1', 'sleep', '0.5');
    return (await commands())?.endsWith(',tea.green') === true;
  });
});

/**
 * Reads lines such as "X=12" by their name, and takes the first window if several match. Without a
 * match xdotool fails and this throws, so wait for the window first. Coordinates have to be zero
 * or more, since a minus sign doesn't match.
 */
function placeOf(title: string): Rect {
  const args = ['search', '--onlyvisible', '--name', title, 'getwindowgeometry', '--shell'];
  const told = execFileSync('xdotool', args, { encoding: 'utf8' });
  const [x, y, width, height] = ['X', 'Y', 'WIDTH', 'HEIGHT'].map(name =>
    Number(new RegExp(`^${name}=(\\d+)`, 'm').exec(told)?.[1]),
  ) as [number, number, number, number];
  return { x, y, width, height };
}

/**
 * If no window is active, xdotool's failure doesn't throw here, and the answer is just false.
 */
const isFocused = (title: string) =>
  spawnSync('xdotool', ['getactivewindow', 'getwindowname'], { encoding: 'utf8' }).stdout.trim() === title;
