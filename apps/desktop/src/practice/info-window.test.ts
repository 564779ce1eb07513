/*
 * Drives the info window against a fake desktop and a real folder, so what is checked is the HTML
 * file that the window loads and the calls that reach the platform. Each test builds its own rig,
 * shows a made-up session, waits for the page, and then looks at the page's text, the window's
 * bounds or the links opened. Rendering goes on after `show` returns, so the order matters:
 * `loaded` has to be asked for between `show` and the page's arrival. Messages from pages are
 * played by `follow` and `closeFrom`, which name the page that sends them.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import {
  type GroundingSession,
  type PracticeSession,
  type SessionInfo,
  sessionInfoCloses,
  sessionOverlayOpenUrl,
} from '../../protocol/practice';
import { newFolder } from '../files/testing';
import { createTestLog } from '../log/testing';
import type { DesktopWindow, Page, Rect } from '../platform';
import { createFakePlatform } from '../platform/testing';
import { until } from '../testing';
import { createInfoWindow } from './info-window';

/**
 * Its left edge at 1400 leaves the centred window, which ends at 1280, in its usual place.
 */
const place = { x: 1400, y: 200, width: 460, height: 700 };

/**
 * Without an argument the session has no `info`, so no window opens for it. An empty object is
 * enough for one, as the lists are filled in. The title holds "&" and "<" so that escaping shows.
 */
const sessionWith = (info?: Partial<SessionInfo>): GroundingSession => ({
  kind: 'grounding',
  title: 'Here & <now>',
  autoStart: true,
  countdownSeconds: 0,
  steps: [],
  ...(info && { info: { sections: [], citations: [], ...info } }),
});

async function createRig(t: TestContext) {
  const home = newFolder('session-info');
  // The last page may still be on its way there. Only this `rm` lists folders anew.
  t.after(() => rm(home, { recursive: true, force: true, maxRetries: 9 }));
  // The fake platform goes into the code under test, while `desktop` plays the other side: page
  // messages, screens and the record of calls.
  const { platform, desktop } = createFakePlatform();
  const { log, messages } = createTestLog();
  const opened: string[] = [];
  let closed = 0;
  const info = createInfoWindow({
    log,
    platform,
    userDataPath: home,
    openExternalUrl: async url => void opened.push(url),
  });
  const windows = () => platform.windows.all();
  return {
    ...info,
    // Counts how often the window reports its end, in place of the callback that `show` would
    // take.
    show: (session: PracticeSession, practice: Rect) => info.show(session, practice, () => closed++),
    timesClosed: () => closed,
    closeFrom: {
      page: (page: Page) => desktop.notify(page, sessionInfoCloses),
      // A window that the info window's code doesn't know, for messages that have to be ignored.
      otherPage: () =>
        platform.windows.create({
          title: 'Other',
          kind: 'ordinary',
          bounds: place,
          page: { script: 'toast' },
        }).page,
    },
    home,
    desktop,
    // The area starts at y = 100, so a position that forgets the screen's own offset would fail.
    shrinkScreen(height: number) {
      const { id, bounds } = platform.displays.primary();
      const workArea = { ...bounds, y: 100, height };
      desktop.changeDisplay(id, { bounds: workArea, workArea });
      return workArea;
    },
    opened,
    messages,
    windows,
    // Listens first and reads the file afterwards, so the text is that of the page just loaded.
    // With no window open, or with the page already loaded and no other coming, it would wait
    // forever.
    async loaded() {
      const [window] = windows();
      await new Promise<void>(resolve => window?.page.on('loaded', resolve));
      return readFileSync(join(home, 'rendered-pets/session-info.html'), 'utf8');
    },
    // Sends the link as the first window's own page would; with no window it does nothing.
    async follow(url: string) {
      const [window] = windows();
      if (window) await desktop.notify(window.page, sessionOverlayOpenUrl, url);
    },
  };
}

test('only links that the practice names lead out of the window', async t => {
  const { show, refresh, loaded, follow, opened, messages, closeFrom, desktop } = await createRig(t);
  const card = { title: 'Card', body: 'Body', url: 'https://a.example/card' };
  const citations = [{ label: 'Paper', url: 'https://a.example/paper' }];
  const site = { label: 'Site', url: 'https://a.example/' };
  show(sessionWith({ sections: [{ heading: 'Why', cards: [card] }], citations, site }), place);
  await loaded();
  const links = [card.url, 'https://a.example/paper', site.url];
  // The last two are named nowhere in the session: one is a local file, the other merely shares a
  // host with allowed links.
  for (const url of [...links, 'file:///etc/passwd', 'https://a.example/other']) await follow(url);
  assert.deepEqual(opened, links);
  assert.equal(messages().filter(message => message === 'info window url rejected').length, 2);
  // The address is an allowed one, but the sender is another window's page, so nothing opens.
  desktop.notify(closeFrom.otherPage(), sessionOverlayOpenUrl, card.url);
  assert.deepEqual(opened, links);
  // The new set of links counts as soon as `refresh` is called, so the old card's link is refused
  // without waiting for the new page.
  refresh(sessionWith({ site: { label: 'Other', url: 'https://b.example/' } }));
  await follow(card.url);
  assert.deepEqual(opened, links);
});

test('texts and logo of a plugin stay texts and a picture', async t => {
  const { show, loaded, home } = await createRig(t);
  const logoSvgPath = join(home, 'logo.svg');
  // The line break at the start is accepted, as a logo may begin with white space. The script and
  // link inside must not turn up in the page as markup.
  writeFileSync(logoSvgPath, '\n<svg><a href="https://bad.example"><script>bad()</script></a></svg>');
  const bad = '<script>bad()</script>';
  // The quote and bracket in the address would end the `href` early if they were written as they
  // are.
  const card = { title: bad, body: bad, detail: bad, url: 'https://a.example/"><script>' };
  const info = {
    ...{ intro: bad, disclaimer: bad, logoSvgPath, citations: [{ label: bad, url: card.url }] },
    ...{
      sections: [{ heading: bad, body: bad, items: [bad], cards: [card] }],
      site: { label: bad, url: card.url },
    },
  };
  show(sessionWith(info), place);
  const page = await loaded();
  assert.match(page, /<title>Here &amp; &lt;now&gt;<\/title>/);
  assert.match(page, /<img src="data:image\/svg\+xml;base64,/);
  // Holds for the texts because they are escaped, and for the logo because base64 leaves none of
  // its markup readable.
  assert.doesNotMatch(page, /<script|bad\.example/);
});

test('there is one window, as long as there is something to read', async t => {
  const { show, refresh, close, loaded, windows } = await createRig(t);
  show(sessionWith(), place);
  // `refresh` changes a window that is open but never opens one, even when there is something to
  // tell.
  refresh(sessionWith({}));
  assert.equal(windows().length, 0);
  show(sessionWith({}), place);
  await loaded();
  show(sessionWith({}), place);
  assert.equal(windows().length, 1);
  // A session without `info` takes the open window away.
  refresh(sessionWith());
  assert.equal(windows().length, 0);
  // The window may be destroyed from outside or through `close`. Either way the next `show` has to
  // create a new one, so the reference to the old one must be gone.
  for (const end of [() => windows()[0]?.destroy(), close]) {
    show(sessionWith({}), place);
    assert.equal(windows().length, 1);
    end();
    assert.equal(windows().length, 0);
  }
});

test('whoever asks to read again has the window before them', async t => {
  const { show, loaded, windows, close } = await createRig(t);
  show(sessionWith({}), place);
  const window = windows()[0] as DesktopWindow;
  // A new window stays hidden until its first page has been rendered.
  assert.ok(!window.isVisible(), 'an empty page');
  await loaded();
  // The window is shown once the whole render has settled, which may be a little later than the
  // page's "loaded", hence the wait.
  await until(() => window.isVisible());
  window.minimize();
  show(sessionWith({}), place);
  // Checked without waiting: a window that exists comes forward at once, before its page is
  // rendered again.
  assert.ok(!window.isMinimized());
  await loaded();
  close();
});

test('everything that a practice tells of itself can be read', async t => {
  const { show, loaded } = await createRig(t);
  // `steps` belongs to the grounding kind and is taken out, so that the rest can become a
  // breathing session below.
  const { steps, ...rest } = sessionWith({
    intro: 'The intro',
    sections: [
      { heading: 'The heading', body: 'The body', items: ['One item', 'Two & three'] },
      {
        heading: 'More',
        cards: [
          { title: 'The card', body: 'Its body', detail: 'The detail', icon: 'moon', highlighted: true },
          { title: 'Other', body: 'Plain' },
        ],
      },
    ],
    citations: [{ label: 'First paper' }, { label: 'Second paper', url: 'https://a.example/2?a=1&b' }],
    disclaimer: 'No doctor',
    site: { label: 'The site', url: 'https://site.example/' },
  });
  // "box" is second, so showing the first pattern regardless of `patternId` would give "calm" and
  // fail.
  const patterns = ['calm', 'box'].map(id => ({ id, name: id, hint: `${id} hint`, phases: [], cycles: 1 }));
  show({ ...rest, kind: 'breathing', subtitle: 'The subtitle', patterns, patternId: 'box' }, place);
  const page = await loaded();
  // The lookahead stops the match from running into another `<article`, so the highlight has to be
  // on the card with this title.
  assert.match(page, /class="highlighted"[^>]*>(?:(?!<article).)*The card/s);
  assert.equal(page.split('class="highlighted"').length, 2);
  // Drops everything up to `<main>`, turns each tag into a line break and splits there, leaving
  // the visible words in reading order. White space is removed only after a break, so "Second
  // paper " keeps the space before its link.
  const words = page
    .replace(/^.*<main>/s, '')
    .replace(/<[^>]+>/g, '\n')
    .split(/\n\s*/)
    .filter(Boolean);
  assert.deepEqual(words, [
    ...['Here &amp; &lt;now&gt;', 'The subtitle', 'box · box hint', 'The intro'],
    ...['The heading', 'The body', 'One item', 'Two &amp; three'],
    ...['More', 'The card', 'Its body', 'The detail', 'Other', 'Plain'],
    ...['References', '1.', 'First paper', '2.', 'Second paper ', 'PMC'],
    ...['No doctor', 'The site', 'site.example'],
  ]);
  assert.equal(page.match(/<article class="highlighted"/g)?.length, 1);
  // Reads the attribute itself, which the word list above has thrown away with the tags.
  assert.ok(page.includes('href="https://a.example/2?a=1&amp;b"'));
});

// The limit is 256 * 1024 characters. The first picture stays below it; the last has that many
// spaces plus the 11 characters of its tags, and so is just over.
for (const [what, text, isShown] of [
  ['a picture', `<svg>${' '.repeat(250 * 1024)}</svg>`, true],
  ['something else', '<html><svg/></html>', false],
  ['one that is too large', `<svg>${' '.repeat(256 * 1024)}</svg>`, false],
] as const)
  test(`${what} ${isShown ? 'is' : 'isn’t'} shown as a logo`, async t => {
    const { show, loaded, home } = await createRig(t);
    const logoSvgPath = join(home, 'logo.svg');
    writeFileSync(logoSvgPath, text);
    show(sessionWith({ logoSvgPath }), place);
    assert.equal(/<img /.test(await loaded()), isShown);
  });

// The expected x values fit a screen from 0 to 1920. With the practice from 300 to 760 the right
// side is free, and (760 + 1920 - 640) / 2 = 1020. With one from 600 to 1400 only 600 and 520
// remain, less than the 640 needed, so the window stays centred.
for (const [what, practice, x] of [
  ['beside a practice on the right', { ...place, x: 1200 }, 280],
  ['beside one on the left', { ...place, x: 300 }, 1020],
  ['in the middle, where a practice leaves it free', place, 640],
  ['in the middle, where nothing else has room', { ...place, x: 600, width: 800 }, 640],
] as const)
  test(`what people read stands ${what}`, async t => {
    const { show, loaded, windows } = await createRig(t);
    show(sessionWith({}), practice);
    await loaded();
    const [window] = windows();
    const { width, height, ...at } = window!.getBounds();
    assert.deepEqual([at.x, at.y, width, height], [x, 150, 640, 780]);
    await until(() => window!.isVisible());
  });

test('Escape in its page closes the window, and no other page does', async t => {
  const { show, loaded, windows, close, closeFrom, timesClosed } = await createRig(t);
  show(sessionWith({}), place);
  await loaded();
  const other = closeFrom.otherPage();
  closeFrom.page(other);
  // Two windows exist, the info window and the other one; a message from the other page must leave
  // both.
  assert.equal(windows().length, 2);
  closeFrom.page(windows()[0]!.page);
  assert.equal(windows().length, 1);
  // The callback comes a moment after the window is gone, so its count can't be checked at once.
  await until(() => timesClosed() === 1);
  close();
});

test('on a small screen the window is no higher than that', async t => {
  const { show, windows, close, loaded, shrinkScreen } = await createRig(t);
  // 640 less the margin of 48 gives a height of 592, and centring puts it at y = 124, ending at
  // 716 where the area ends at 740.
  const workArea = shrinkScreen(640);
  show(sessionWith({}), place);
  const { y, height } = windows()[0]!.getBounds();
  assert.ok(y >= workArea.y && y + height <= workArea.y + workArea.height);
  await loaded();
  close();
});

test('the window opens on the screen of its practice, and comes back when that goes', async t => {
  const { show, desktop, windows, loaded } = await createRig(t);
  const bounds = { x: 1920, y: 0, width: 1920, height: 1080 };
  desktop.addDisplay({ id: 'second', bounds, workArea: bounds, scale: 1 });
  // From 3300 to 3760 the practice lies wholly on the second screen, which spans 1920 to 3840.
  show(sessionWith({}), { ...place, x: 3300 });
  const window = windows()[0] as DesktopWindow;
  assert.ok(window.getBounds().x >= 1920);
  desktop.removeDisplay('second');
  // The right edge back within 1920 means that the window has returned to the first screen.
  assert.ok(window.getBounds().x + window.getBounds().width <= 1920);
  // A title that the page reports has to reach the window itself; the last `setTitle` call shows
  // it.
  desktop.emitPage(window.page, 'title', 'Box breathing');
  assert.deepEqual(desktop.callsOf(window).findLast(({ name }) => name === 'setTitle')?.args, [
    'Box breathing',
  ]);
  // Nothing above waits, so the page is still on its way here; this lets it arrive before the
  // folder is removed.
  await loaded();
});
