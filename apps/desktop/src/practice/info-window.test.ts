import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { type GroundingSession, type SessionInfo, sessionOverlayOpenUrl } from '../../protocol/practice';
import { newFolder } from '../files/testing';
import { createTestLog } from '../log/testing';
import { createFakePlatform } from '../platform/testing';
import { createInfoWindow } from './info-window';

const place = { x: 1400, y: 200, width: 460, height: 700 };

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
  const { platform, desktop } = createFakePlatform();
  const { log, messages } = createTestLog();
  const opened: string[] = [];
  const info = createInfoWindow({
    log,
    platform,
    userDataPath: home,
    openExternalUrl: async url => void opened.push(url),
  });
  const windows = () => platform.windows.all();
  return {
    ...info,
    home,
    opened,
    messages,
    windows,
    async loaded() {
      const [window] = windows();
      await new Promise<void>(resolve => window?.page.on('loaded', resolve));
      return readFileSync(join(home, 'rendered-pets/session-info.html'), 'utf8');
    },
    async follow(url: string) {
      const [window] = windows();
      if (window) await desktop.notify(window.page, sessionOverlayOpenUrl, url);
    },
  };
}

test('only links that the practice names lead out of the window', async t => {
  const { show, refresh, loaded, follow, opened, messages } = await createRig(t);
  const card = { title: 'Card', body: 'Body', url: 'https://a.example/card' };
  const citations = [{ label: 'Paper', url: 'https://a.example/paper' }];
  const site = { label: 'Site', url: 'https://a.example/' };
  show(sessionWith({ sections: [{ heading: 'Why', cards: [card] }], citations, site }), place);
  await loaded();
  const links = [card.url, 'https://a.example/paper', site.url];
  for (const url of [...links, 'file:///etc/passwd', 'https://a.example/other']) await follow(url);
  assert.deepEqual(opened, links);
  assert.equal(messages().filter(message => message === 'info window url rejected').length, 2);
  refresh(sessionWith({ site: { label: 'Other', url: 'https://b.example/' } }));
  await follow(card.url);
  assert.deepEqual(opened, links);
});

test('texts and logo of a plugin stay texts and a picture', async t => {
  const { show, loaded, home } = await createRig(t);
  const logoSvgPath = join(home, 'logo.svg');
  writeFileSync(logoSvgPath, '\n<svg><a href="https://bad.example"><script>bad()</script></a></svg>');
  show(sessionWith({ intro: '<script>bad()</script>', disclaimer: `"'`, logoSvgPath }), place);
  const page = await loaded();
  assert.match(page, /<title>Here &amp; &lt;now&gt;<\/title>/);
  assert.match(page, /<img src="data:image\/svg\+xml;base64,/);
  assert.doesNotMatch(page, /<script|bad\.example/);
});

test('there is one window, as long as there is something to read', async t => {
  const { show, refresh, close, loaded, windows } = await createRig(t);
  show(sessionWith(), place);
  refresh(sessionWith({}));
  assert.equal(windows().length, 0);
  show(sessionWith({}), place);
  await loaded();
  show(sessionWith({}), place);
  assert.equal(windows().length, 1);
  refresh(sessionWith());
  assert.equal(windows().length, 0);
  for (const end of [() => windows()[0]?.destroy(), close]) {
    show(sessionWith({}), place);
    assert.equal(windows().length, 1);
    end();
    assert.equal(windows().length, 0);
  }
});
