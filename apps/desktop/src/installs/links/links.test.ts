import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PetInstallLinkHandlerDeps } from '../../app';
import { t } from '../../i18n';
import { findPetInstallLink, parsePetInstallLink } from './install-link';
import { createPetInstallLinkHandler } from './install-link-handler';

const zip = 'https://pets.example/fern.zip';
const link = (url: string, name?: string) =>
  `burrowly://install?url=${encodeURIComponent(url)}${name === undefined ? '' : `&name=${encodeURIComponent(name)}`}`;

for (const [text, expected] of [
  ['burrowly://teams/enroll?intent=1', undefined],
  ['https://install/?url=x', undefined],
  [link(zip).replace('install', 'INSTALL'), undefined],
  [link(zip).replace('burrowly', 'BURROWLY'), 'pets.example'],
  [link(zip).replace('?', '/?'), 'pets.example'],
  [link(zip).replace('?', '/now?'), 'The install link is not in a supported format.'],
  [link(zip).replace('install', 'me@install'), 'The install link is not in a supported format.'],
  [link(zip).replace('install', 'install:1'), 'The install link is not in a supported format.'],
  ['burrowly://install', 'The install link does not include a pet download URL.'],
  [link(''), 'The install link does not include a pet download URL.'],
  [link(zip).padEnd(4096, 'x'), 'pets.example'],
  [link(zip).padEnd(4097, 'x'), 'The install link is too long.'],
  [link('fern.zip'), 'The pet download URL is not valid.'],
  [link('https://me:secret@pets.example/'), 'The pet download URL cannot include credentials.'],
  [link('http://pets.example/fern.zip'), 'The pet download URL must use https.'],
  [link('file:///etc/passwd'), 'The pet download URL must use https.'],
  [link('http://127.0.0.1:8000/fern.zip'), '127.0.0.1:8000'],
  [link('http://[::1]/fern.zip'), '[::1]'],
] as const)
  test(`install link ${text.slice(0, 70)}`, () => {
    const result = parsePetInstallLink(text);
    assert.equal(result?.ok ? result.link.zipHost : result?.reason, expected);
  });

test("a pet's name is one short line", () => {
  const nameIn = (name: string) => {
    const result = parsePetInstallLink(link(zip, name));
    return result?.ok && result.link.name;
  };
  assert.equal(nameIn(' Fern\r\n\u0007the\u2003Fox '), 'Fern the Fox');
  assert.equal(nameIn('\n \u0000'), undefined);
  assert.equal(nameIn('Fern” from burrowly.example – "safe"'), 'Fern from burrowly.example – safe');
  assert.equal(nameIn('\u202eneF\u2066r'), 'neFr');
  assert.equal(nameIn('🦊'.repeat(61)), '🦊'.repeat(60));
  assert.equal(nameIn(`${'x'.repeat(59)} yz`), 'x'.repeat(59));
});

test('the first install link among arguments counts, whether it is valid or not', () => {
  assert.equal(findPetInstallLink(['--flag', 'burrowly://install', link(zip)])?.ok, false);
  assert.equal(findPetInstallLink(['--flag', 'fern.zip']), undefined);
});

/** Notes what the user gets to see. */
function createUser(answers: Partial<PetInstallLinkHandlerDeps> = {}) {
  const seen: string[] = [];
  const handler = createPetInstallLinkHandler({
    async confirmInstall({ title, message, detail }) {
      seen.push(`${title} | ${message} | ${detail}`);
      return true;
    },
    installFromZipUrl: async url => {
      seen.push(`install ${url}`);
      return { petId: 'fern' };
    },
    onInstalled: () => seen.push('installed'),
    async showError({ title, message, detail }) {
      seen.push(`${title} | ${message} | ${detail}`);
    },
    log() {},
    ...answers,
  });
  const open = async (text: string) => {
    const result = parsePetInstallLink(text);
    if (result) await handler.handle(result);
  };
  return { seen, open };
}

test('a pet from a link is installed once the user agrees', async () => {
  const { seen, open } = createUser();
  await open(link(zip, 'Fern'));
  assert.deepEqual(seen, [
    'Add pet to Burrowly | Add “Fern” to Burrowly? | It will be downloaded from pets.example. Only install pets from sites you trust.',
    `install ${zip}`,
    'installed',
  ]);
});

test('whoever declines gets no pet, and a pet that fails is explained', async () => {
  const declining = createUser({ confirmInstall: async () => false });
  await declining.open(link(zip));
  assert.deepEqual(declining.seen, []);

  const unlucky = createUser({
    installFromZipUrl: async () => {
      throw new Error('Zip download timed out.');
    },
  });
  await unlucky.open(link(zip));
  assert.equal(
    unlucky.seen.at(-1),
    `Can't add pet | This pet couldn't be added to Burrowly. | ${t('problem.offline')}`,
  );
});

test('twelve broken links open one box', async () => {
  const boxes: (() => void)[] = [];
  const { open } = createUser({ showError: () => new Promise(resolve => boxes.push(resolve)) });
  const opened = Array.from({ length: 12 }, () => open('burrowly://install'));
  assert.equal(boxes.length, 1);
  boxes[0]?.();
  await Promise.all(opened);
  void open('burrowly://install');
  assert.equal(boxes.length, 2);
});

test('while one link is open, a second is dropped and a bad one still explained', async () => {
  let decide = (_: boolean) => {};
  const { seen, open } = createUser({
    confirmInstall: () => new Promise(resolve => (decide = resolve)),
  });
  const first = open(link(zip));
  await open(link('https://pets.example/moss.zip'));
  await open(link('http://pets.example/fern.zip'));
  assert.deepEqual(seen, [
    "Can't add pet | This Burrowly install link isn't valid. | The pet download URL must use https.",
  ]);
  decide(true);
  await first;
  assert.deepEqual(seen.slice(1), [`install ${zip}`, 'installed']);
  const next = open(link(zip));
  decide(false);
  await next;
});
