/*
 * Draws pets as page markup and compares the strings and cache keys that come back, without
 * opening a window. Most checks go through setUp, which joins the real page, folder and
 * installed-pet code to a fake state, while the bubble and button makers are also called on their
 * own. Tables of cases register one test per row as the module loads. Three things outlive a
 * single test: the temporary folder with its pets, the base preferences, and the locale. So
 * whoever changes the locale or moves that folder has to put it back before the next test.
 */
import assert from 'node:assert/strict';
import { mkdir, mkdtemp, rename, rm, truncate, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { escapeHtml } from '../../../protocol/markup';
import type { Reaction } from '../../../protocol/reactions';
import type { InstalledPet, Preferences } from '../../../protocol/state';
import type { TalkSnapshot } from '../../../protocol/talk';
import { setLocaleFromPreference, t as translate } from '../../i18n';
import { builtInPet, createInstalledPets, createPetFolders } from '../../pets';
import { createBubbleMarkup, type PetBubbleContent } from './bubble';
import { createButtonsMarkup } from './buttons';
import { createPetPages, type PluginBubbleDescriptor } from './index';
import { createPluginBubbleMarkup } from './plugin-bubble';

/**
 * A fresh folder for this run. setUp hands it to createPetFolders, install fills its pets
 * subfolder, and the icon test writes a drawing beside that.
 */
const home = await mkdtemp(join(tmpdir(), 'pages-'));
// Registered at the top level, so it runs once after the last test. The folder has to outlive
// single tests, since installed pets stay in it.
after(() => rm(home, { recursive: true }));

/**
 * The cast lets this hold just the fields that the tests need. Several values come back literally
 * in the expected cache key: 0.75, hud1.1, right, medium and 1010. Changing one here means
 * changing that key too.
 */
const preferences = {
  defaultPetId: 'builtin',
  petScale: 0.75,
  hudScale: 1.1,
  waitingAnimationDurationMs: 1010,
  showChatButton: false,
  showTalkButton: false,
  petButtonsPosition: 'right',
  petButtonsSize: 'medium',
  personality: { petName: '' },
} as Preferences;

/**
 * Makes new pages with their own state and notes for each call, so nothing cached or marked broken
 * passes from one test to another. The merge is shallow: a changed personality replaces the whole
 * object.
 */
function setUp(changed: Partial<Preferences> = {}, installed: InstalledPet[] = []) {
  // The spread makes a new preferences object. markPetBroken writes to it below, and without the
  // copy that write would reach the shared preferences and every later test.
  const stored = {
    preferences: { ...preferences, ...changed },
    pets: { installed: [builtInPet, ...installed] },
  };
  // Warnings, broken pets and missed pets all land here in the order they happen, so a test can
  // tell which of them came last.
  const notes: unknown[] = [];
  const silent = () => {};
  const folders = createPetFolders(home);
  const pages = createPetPages({
    log: { debug: silent, info: silent, error: silent, warn: (_scope, message) => notes.push(message) },
    os: 'linux',
    assetsFolder: '/program/assets',
    getPetDragRegion: () => 'no-drag',
    // This is the text1 in the expected cache key.
    textSize: () => 1,
    isPainted: false,
    state: {
      // Hands out the same object each time, so a default pet that markPetBroken has reset is
      // already the built-in one at the next snapshot.
      getAppStateSnapshot: () => stored,
      isPetFlippedHorizontally: () => false,
      // Besides noting the reason, it switches the default to the built-in pet. After that these
      // pages no longer try the broken pet, so a check that ends here has to be the last one in
      // its test.
      markPetBroken(petId, reason) {
        notes.push(`${petId}: ${reason}`);
        stored.preferences.defaultPetId = 'builtin';
      },
      // push returns the new length, and void drops it so that the callback returns nothing.
      missPetFiles: petId => void notes.push(`${petId} is missed`),
    },
    folders,
    installedPets: createInstalledPets(folders),
    wardrobe: {
      // Wears the cape whenever the wardrobe has one, and "default" otherwise. A pet without a
      // wardrobe therefore gets outfit-default in its key.
      resolveRenderedPetOutfit: (_petId, wardrobe) =>
        wardrobe?.outfits.find(({ id }) => id === 'cape')?.id ?? 'default',
    },
  });
  return { pages, notes };
}

/**
 * Writes the pet's two files and returns the record that the state would hold. petJson is spread
 * last, so it can add to or replace the basic fields. The display name is deliberately full of
 * markup signs, `<"kit">` for kit, while pet.json has the bare id, so a page shows which of the
 * two it used and whether it was escaped.
 */
async function install(id: string, petJson: object = {}): Promise<InstalledPet> {
  const folder = join(home, 'pets', id);
  await mkdir(folder, { recursive: true });
  const spritesheetPath = 'spritesheet.webp';
  const text = JSON.stringify({ id, displayName: id, description: id, spritesheetPath, ...petJson });
  await writeFile(join(folder, 'pet.json'), text);
  await writeFile(join(folder, spritesheetPath), 'pixels');
  return { ...builtInPet, id, displayName: `<"${id}">`, builtIn: false, protected: false };
}

test('the default pet at rest is a stage with nothing but the pet', async () => {
  const render = await setUp().pages.createDefaultPetRenderContent({ paused: false });
  // Compared whole, so a part that is added, dropped or moved fails here. The end, en:noflip,
  // follows the locale and isPetFlippedHorizontally.
  assert.equal(
    render.cacheKey,
    'default:builtin:false:0.75:hud1.1:text1:btn00:right:medium:outfit-default:waiting-animation-duration:1010:en:noflip',
  );
  // Anchored at the start and with the class exactly "stage", so neither a bubble nor the
  // has-bubble class can slip in before the pet.
  assert.match(
    render.bodyHtml,
    /^<div class="stage" [^>]*><div class="pet-hitbox" aria-hidden="true"><div class="pet-shell"><div class="sprite"/,
  );
  assert.match(
    render.html,
    /<html lang="en" data-pet-role="default" data-pet-display-name="Quillby" data-pet-asset-name="Quillby" data-reaction-state="idle" data-motion-state="idle" data-native-pet-drag="manual" data-flip-x="false" data-codex-sprite-version="2" data-paused="false" data-codex-gaze-index="neutral">/,
  );
  assert.ok(render.html.includes('url("file:///program/assets/default-pet-spritesheet.webp")'));
});

test('only what changes the look changes its key', async () => {
  // Every key comes from pages of its own. Equal keys therefore mean that the key depends on the
  // input alone and not on what was drawn earlier.
  const keyOf = async (changed: Partial<Preferences>, content: PetBubbleContent = {}) =>
    (await setUp(changed).pages.createDefaultPetRenderContent({ paused: false, ...content })).cacheKey;
  const key = await keyOf({});
  // A badge and a message change the body but not the key: what the pet says is no part of its
  // look.
  assert.equal(await keyOf({}, { badge: 'thinking', display: { message: 'Hi' } }), key);
  // Each of these replaces a single preference. The const assertion keeps 'large' a literal type,
  // as a plain string would not fit Preferences.
  for (const changed of [
    { hudScale: 2 },
    { showTalkButton: true },
    { petButtonsSize: 'large' },
    { waitingAnimationDurationMs: 2200 },
  ] as const)
    assert.notEqual(await keyOf(changed), key);
});

test('a page follows the language, and keeps the line that it shows', async t => {
  // The locale belongs to the whole process. Left at French, it would break the later tests that
  // expect English labels, and this hook runs even when an assertion fails.
  t.after(() => setLocaleFromPreference('en', ''));
  const draw = () =>
    setUp().pages.createDefaultPetRenderContent({
      paused: false,
      badge: 'working',
      display: { reaction: 'working', reactionMessage: 'On it' },
    });
  const { cacheKey } = await draw();
  setLocaleFromPreference('fr', '');
  const french = await draw();
  assert.notEqual(french.cacheKey, cacheKey);
  assert.match(french.html, /<html lang="fr"/);
  // The badge is translated anew, but the picked line was handed in as finished text and stays as
  // it was. The s flag lets the dot cross line breaks between the two.
  assert.match(french.bodyHtml, /Au travail.*On it/s);
});

// Each row holds a name, the content, the classes of the outermost element (undefined when no
// bubble is drawn) and the text left without tags. 57 and 96 are the first lengths past the limits
// in getBubbleLengthClass, which asks for more than 56 and more than 95. A picked reaction line of
// 57 gets no length class. The emoji row loses its invisible selector, which is why the two texts
// look alike but differ.
for (const [what, content, classes, text] of [
  ['a badge alone', { badge: 'thinking' }, 'bubble is-status-only is-busy', 'Thinking'],
  [
    'a short message with a badge',
    { badge: 'success', display: { message: 'All tests pass' } },
    'bubble is-message is-success',
    'DoneAll tests pass',
  ],
  [
    '57 characters',
    { display: { message: 'x'.repeat(57) } },
    'bubble is-message-only is-long-message',
    'x'.repeat(57),
  ],
  [
    '96 characters',
    { display: { message: 'x'.repeat(96) } },
    'bubble is-message-only is-very-long-message',
    'x'.repeat(96),
  ],
  [
    'a picked line of 57',
    { display: { reactionMessage: 'x'.repeat(57) } },
    'bubble is-message-only',
    'x'.repeat(57),
  ],
  [
    'a picture with a link',
    { display: { mediaPath: '/a b.png', clickUrl: 'x' } },
    'bubble is-status-only has-media is-link',
    '',
  ],
  ['an emoji with a selector', { display: { message: '⚠️ 1' } }, 'bubble is-message-only', '⚠ 1'],
  ['a markup message', { display: { message: '<b>&' } }, 'bubble is-message-only', '&lt;b&gt;&amp;'],
  [
    'a voice reaction',
    { badge: 'working', display: { reaction: 'working', suppressReactionMessage: true } },
    undefined,
    '',
  ],
  ['nothing', {}, undefined, ''],
] as [string, PetBubbleContent, string | undefined, string][])
  test(`a bubble for ${what}`, () => {
    const markup = createBubbleMarkup(content, false);
    // exec stops at the first class attribute, which is the bubble's own. With empty markup it
    // yields null, and the optional chain turns that into the undefined of the table.
    assert.equal(/class="([^"]*)"/.exec(markup)?.[1], classes);
    // Tags are removed without a space in their place, so the label "Done" and its message run
    // together as "DoneAll tests pass".
    assert.equal(markup.replace(/<[^>]*>/g, ''), text);
  });

test('a paused pet says so, and nothing else about itself', async () => {
  const { bodyHtml, html } = await setUp({ showChatButton: true }).pages.createDefaultPetRenderContent({
    paused: true,
    badge: 'working',
  });
  assert.match(bodyHtml, /class="stage has-bubble".*class="bubble is-message-only".*>Paused</);
  // The chat button is switched on and a badge is given, so both would have a reason to appear if
  // pausing did not hide them.
  assert.doesNotMatch(bodyHtml, /burrowly-pet-buttons|bubble-header/);
  assert.match(html, /data-paused="true"/);
});

test('the chat button is there when it is wanted, on the default pet alone, and makes way for words', async () => {
  const { pages } = setUp({ showChatButton: true });
  // Promise.all keeps the order of the calls, so the list of booleans below reads in the same
  // order: wanted, wanted but speaking, not the default pet, not wanted.
  const bodies = await Promise.all([
    pages.createDefaultPetRenderContent({ paused: false }),
    pages.createDefaultPetRenderContent({ paused: false, display: { message: 'Hi' } }),
    pages.createExplicitPetRender(builtInPet, {}),
    setUp().pages.createDefaultPetRenderContent({ paused: false }),
  ]);
  assert.deepEqual(
    bodies.map(({ bodyHtml }) => bodyHtml.includes('<button')),
    [true, false, false, false],
  );
});

/**
 * The base for the rows below, which spread it and change a field or two. With canSubmitRecording
 * false the button is disabled, with true it sends, and with undefined it ends the talk.
 */
const listening = {
  status: 'active',
  activity: 'listening',
  canSubmitRecording: false,
} as TalkSnapshot;
// The last column is the button's label, with " disabled" added when it can't be pressed. Several
// rows leave showTalkButton false and still expect a button: a talk that is going on is enough to
// bring it.
for (const [what, showTalkButton, talk, button] of [
  ['nobody talks', false, undefined, undefined],
  ['people want it', true, undefined, 'Talk to companion'],
  ['its microphone isn’t live yet', false, listening, 'Processing... disabled'],
  ['it listens', false, { ...listening, canSubmitRecording: true }, 'Stop recording and send'],
  ['people talk freely', false, { ...listening, canSubmitRecording: undefined }, 'End talk'],
  ['people have muted it', false, { ...listening, status: 'muted', muted: true, activity: null }, 'Unmute'],
  ['it speaks', true, { ...listening, activity: 'speaking' }, 'Speaking... disabled'],
  ['it has heard nothing', false, { ...listening, status: 'paused' }, 'Try again'],
] as [string, boolean, TalkSnapshot | undefined, string | undefined][])
  test(`the Talk button when ${what}: ${button ?? 'none'}`, async () => {
    const { pages } = setUp({ showTalkButton });
    // Whatever else the pet does without a word.
    const display = { reaction: 'working', suppressReactionMessage: true } as const;
    const { bodyHtml } = await pages.createDefaultPetRenderContent({ paused: false, talk, display });
    // Without a button exec gives null, the empty list leaves label undefined, and the next line
    // passes that undefined on. With one, "Speaking..." and " disabled" join into "Speaking...
    // disabled".
    const [, label, disabled = ''] = /<button[^>]* aria-label="([^"]*)"( disabled)?/.exec(bodyHtml) ?? [];
    assert.equal(label && label + disabled, button);
  });

// A single check-in is announced without a number, and three as "Check-in, 3 due". Without
// keyboard and room even the chat button goes, although the preference asks for it.
for (const [what, dueCheckIns, hasKeyboardAndRoom, labels] of [
  ['none is due', 0, true, ['Open companion chat']],
  ['one is', 1, true, ['Open companion chat', 'Check-in']],
  ['three are', 3, true, ['Open companion chat', 'Check-in, 3 due']],
  ['nobody could write there', 3, false, []],
] as [string, number, boolean, string[]][])
  test(`the buttons for words and check-ins when ${what}`, async () => {
    const { pages } = setUp({ showChatButton: true });
    const content = { paused: false, dueCheckIns, hasKeyboardAndRoom };
    const { bodyHtml } = await pages.createDefaultPetRenderContent(content);
    // Collects the labels in page order, so the comparison also holds the chat button to its place
    // before the check-ins.
    const found = [...bodyHtml.matchAll(/<button[^>]* aria-label="([^"]*)"/g)].map(([, label]) => label);
    assert.deepEqual(found, labels);
  });

const fromPlugin = (bubble: PluginBubbleDescriptor) => ({ token: 't', pluginId: 'p', bubble });
// The third column is how pressing the words are, the fourth the marks joined by spaces. A badge
// for work in progress is merely "at work", while an error badge already "speaks". A plugin's
// bubble counts as tall even with one short word, and a pin alone leaves the pet silent and
// without a bubble.
for (const [what, content, standing, seen] of [
  ['nothing', {}, 'silent', ''],
  ['work', { badge: 'editing' }, 'at work', 'bubble'],
  ['words at work', { badge: 'editing', display: { message: 'Hm' } }, 'speaks', 'bubble'],
  ['how work went', { badge: 'error' }, 'speaks', 'bubble'],
  ['a question', { badge: 'waiting', question: 'May I?' }, 'asks', 'asksUser bubble'],
  ['many words', { display: { message: 'x'.repeat(100) } }, 'speaks', 'bubble tall'],
  ['a picture', { display: { mediaPath: '/a.png' } }, 'speaks', 'bubble tall'],
  [
    'a plugin’s words',
    { badge: 'editing', pluginBubbles: { transient: fromPlugin({ text: 'Tea' }) } },
    'speaks',
    'bubble tall',
  ],
  ['a pin', { pluginBubbles: { pinned: fromPlugin({ text: 'Tea' }) } }, 'silent', 'pinned'],
] as [string, PetBubbleContent, string, string][])
  test(`the desktop knows how pressing ${what} is, and what of it takes clicks`, async () => {
    const { words, ...render } = await setUp().pages.createExplicitPetRender(builtInPet, content);
    // A mark that doesn't apply is falsy and gets filtered out before joining, so a question
    // becomes "asksUser bubble" and an idle pet the empty text.
    const marks = [
      words.asksUser && 'asksUser',
      render.hasBubble && 'bubble',
      render.hasTallBubble && 'tall',
      render.hasPinned && 'pinned',
    ];
    assert.deepEqual([words.standing, marks.filter(Boolean).join(' ')], [standing, seen]);
  });

test('the status names its project, and the question under it gives way to words', () => {
  const asked = { badge: 'waiting', project: '<shop>', question: 'May I?' } as const;
  // Puts a space where each tag was and then squeezes runs of them, so that the words of
  // neighbouring elements stay apart.
  const textOf = (content: PetBubbleContent, paused = false) =>
    createBubbleMarkup(content, paused)
      .replace(/<[^>]*>/g, ' ')
      .replace(/ +/g, ' ')
      .trim();
  assert.match(textOf(asked), /· &lt;shop&gt; May I\?$/);
  assert.match(textOf({ ...asked, display: { message: 'Hello' } }), /&gt; Hello$/);
  // A question needs a badge to stand under; alone it draws nothing.
  assert.equal(textOf({ question: 'May I?' }), '');
  assert.equal(textOf(asked, true), 'Paused');
  const picture = { display: { mediaPath: '/a.png' } };
  assert.match(createBubbleMarkup(picture, false), /<img/);
  assert.doesNotMatch(createBubbleMarkup(picture, true), /<img/);
});

test('a mirrored pet runs the way it moves', async () => {
  const { html } = await setUp().pages.createExplicitPetRender(builtInPet, {});
  // Cuts the page at the exact selector and reads the first row variable after it. A selector that
  // is missing gives undefined instead of an error.
  const rowOf = (motion: string, isMirrored: boolean) => {
    const flip = isMirrored ? '[data-flip-x="true"]' : ':not([data-flip-x="true"])';
    const rule = html.split(`html[data-motion-state="${motion}"]${flip} .sprite {`)[1];
    return /--sprite-row-y: (\S+);/.exec(rule ?? '')?.[1];
  };
  // Has to hold first: if the selectors changed, each lookup would give undefined, and the two
  // equalities below would pass without comparing anything.
  assert.ok(rowOf('run-left', false));
  assert.notEqual(rowOf('run-left', false), rowOf('run-right', false));
  // Mirroring turns the drawing round, so a mirrored pet moving left must use the row drawn for
  // running right.
  assert.equal(rowOf('run-left', true), rowOf('run-right', false));
  assert.equal(rowOf('run-right', true), rowOf('run-left', false));
});

test('the name that people gave is the default pet’s alone, and every pet has its own size', async () => {
  const { pages } = setUp({ personality: { petName: 'Robin' } as Preferences['personality'] });
  const own = await pages.createDefaultPetRenderContent({ paused: false });
  // The scale given here wins over the preference. The third render leaves it out and falls back
  // to 0.75.
  const other = await pages.createExplicitPetRender(builtInPet, { scale: 0.5 });
  const third = await pages.createExplicitPetRender(builtInPet, {});
  assert.deepEqual(
    [own, other, third].map(({ displayName, petScale }) => [displayName, petScale]),
    [
      ['Robin', 0.75],
      ['Quillby', 0.5],
      ['Quillby', 0.75],
    ],
  );
});

test("an installed pet is named by its owner's words and found by its atlas", async () => {
  const cape = { id: 'cape', displayName: 'Cape', spritesheetPath: 'outfits/cape.webp' };
  // The wardrobe names outfits/cape.webp, but install writes no such file. The outfit is thus
  // chosen and then can't be loaded.
  const pet = await install('kit', {
    spriteVersionNumber: 2,
    gazeAnchor: { x: 0.5, y: 0.25 },
    wardrobe: { outfits: [cape] },
  });
  const { pages, notes } = setUp({ defaultPetId: 'kit' }, [pet]);
  const render = await pages.createDefaultPetRenderContent({ paused: false });
  // The outfit's atlas is missing.
  assert.deepEqual(notes, ['outfit atlas unavailable, wearing the default outfit']);
  // The key names the default atlas and not the cape's. The 6 equals the length of "pixels", the
  // text that install wrote as the atlas.
  assert.match(render.cacheKey, /^default:kit:.*:spritesheet\.webp:v2:gaze0\.5,0\.25:[\d.]+:6:waiting/);
  assert.match(render.html, /data-pet-display-name="&lt;&quot;kit&quot;&gt;"/);
  // Excluding the closing brace keeps the match inside this one style rule, and excluding quotes
  // keeps it inside the one address.
  assert.match(render.html, /\.installed-sprite \{[^}]*file:\/\/[^"]*\/pets\/kit\/spritesheet\.webp/);
});

test('the built-in pet stands in for a default pet, which is broken only once nothing else can be the matter', async t => {
  t.mock.method(console, 'error', () => {});
  const pet = await install('huge');
  const atlas = join(home, 'pets/huge/spritesheet.webp');
  // Grows the six-byte file to 104,857,601 bytes, one more than 100 MiB, without the test having
  // to supply that much data.
  await truncate(atlas, 100 * 1024 * 1024 + 1);
  const { pages, notes } = setUp({ defaultPetId: 'huge' }, [pet]);
  // Checks that the built-in pet was drawn, then empties the notes so that each round sees only
  // its own. The last note is the one that counts, as warnings may come before it.
  const notesOfStandIn = async () => {
    const { cacheKey } = await pages.createDefaultPetRenderContent({ paused: false });
    assert.match(cacheKey, /^default:builtin:/);
    return notes.splice(0).at(-1);
  };
  assert.equal(await notesOfStandIn(), 'huge is missed', 'somebody may be copying it there');
  await assert.rejects(pages.createExplicitPetRender(pet, {}), /missing or too large/);

  // Moves the folder of all installed pets, so it must be back before another test installs or
  // reads one.
  await rename(join(home, 'pets'), join(home, 'away'));
  assert.equal(await notesOfStandIn(), 'huge is missed', 'its folder is away');
  await rename(join(home, 'away'), join(home, 'pets'));

  // Sets both files to one second after the start of 1970. The earlier rounds saw files written
  // just now, which might still be arriving; with old ones that excuse is gone and the pet is
  // marked broken. This round comes last because the mark also changes the default pet.
  for (const name of ['pet.json', 'spritesheet.webp']) await utimes(join(home, 'pets/huge', name), 1, 1);
  assert.equal(await notesOfStandIn(), 'huge: Installed pet spritesheet is missing or too large.');
});

/**
 * The fixed token lets the patterns below tell which elements carry it, and in which attribute.
 */
const plugin = (bubble: PluginBubbleDescriptor, pinned = false) =>
  createPluginBubbleMarkup({ token: 'plugin-bubble:1', pluginId: 'p', bubble }, pinned);
/**
 * It doesn't say whether it dismisses the bubble, which counts as yes.
 */
const action = { id: 'go', label: 'Go', style: 'primary', iconName: 'zap' } as const;

// Each row has a pattern that must match and one that must not. Without dismissOn, a click
// dismisses a bubble only if it has neither actions nor an input. A field gets a close button
// unless a click or some action already ends the bubble: the action "No" does, while "More" with
// dismissesBubble false doesn't. The number 2 as a default selects the option "2", because
// defaults are turned into text before comparing.
for (const [what, bubble, expected, unexpected] of [
  [
    'a text',
    { text: '<i>' },
    /^<div class="bubble is-plugin" [^>]*data-dismiss-token="plugin-bubble:1" data-bubble-token="plugin-bubble:1">.*&lt;i&gt;/,
    /<i>/,
  ],
  [
    'a text that only time ends',
    { text: 'a', dismissOn: ['timeout'] },
    /data-bubble-token/,
    /data-dismiss-token/,
  ],
  [
    'an action',
    { text: 'a', actions: [action] },
    /class="bubble is-plugin has-actions".*data-bubble-action="go"><span aria-hidden="true">⚡ <\/span>Go</,
    /data-dismiss-token/,
  ],
  [
    'a question of somebody’s',
    { text: 'a', from: '<Tea>', actions: [action] },
    /^<div [^>]*><bdi class="bubble-source">&lt;Tea&gt;<\/bdi>/,
    /<Tea>/,
  ],
  ['a text of somebody’s', { text: 'a', from: 'Tea' }, /bubble-text/, /Tea/],
  [
    'a heading that is nearly the plugin’s name',
    { text: 'a', from: 'Reminders', indicator: { label: 'Reminder' }, actions: [action] },
    /bubble-status-label">Reminders</,
    /bubble-source/,
  ],
  [
    'an action that a click dismisses',
    { text: 'a', actions: [action], dismissOn: ['click'] },
    /data-dismiss-token/,
    /x{9}/,
  ],
  [
    'an indicator',
    { text: 'a', indicator: { label: 'Tea', color: 'red', background: '#fff', borderColor: 'blue' } },
    /bubble-status-icon is-info" .*style="color:red;background:#fff;border:1px solid blue".*Tea.*bubble-divider.*bubble-text/,
    /has-svg/,
  ],
  [
    'a choice',
    {
      text: 'a',
      input: {
        id: 'n',
        type: 'select',
        default: 2,
        options: [
          { value: '1', label: 'One' },
          { value: '2', label: 'Two' },
        ],
      },
    },
    /<option value="2" selected>Two<.*data-bubble-submit="plugin-bubble:1">OK<.*class="bubble-close" data-dismiss-token="plugin-bubble:1"/,
    /value="1" selected/,
  ],
  ['what can’t wait', { text: 'a', priority: 'urgent' }, /class="bubble is-plugin is-urgent"/, /is-pinned/],
  [
    'a field',
    { input: { id: 'n', type: 'number', placeholder: '"5"', default: 0, submitLabel: 'Go' } },
    /data-input-id="n" type="number" placeholder="&quot;5&quot;" value="0">.*>Go<.*bubble-close/,
    /<select/,
  ],
  [
    'a field and a way out',
    { input: { id: 'n', type: 'text' }, actions: [{ id: 'no', label: 'No', style: 'danger' }] },
    /type="text".*is-danger/,
    /bubble-close/,
  ],
  [
    'a field and an action that answers nothing',
    {
      input: { id: 'n', type: 'text' },
      actions: [{ id: 'more', label: 'More', style: 'default', dismissesBubble: false }],
    },
    /bubble-close/,
    /is-danger/,
  ],
  [
    'bars',
    {
      hud: {
        items: [
          { value: 37, label: 'Food' },
          { value: 150, svgPath: '/missing.svg' },
          { value: -5, tone: 'red' },
        ],
      },
    },
    /bubble-hud items-3.*aria-label="Food 37%".*tone-slate" style="width:37%".*>•<.*width:100%.*tone-red" style="width:0%"/,
    /tone-undefined/,
  ],
] as [string, PluginBubbleDescriptor, RegExp, RegExp][])
  test(`a plugin bubble with ${what}`, () => {
    // For the bars, values are held between 0 and 100: 37 stays 37%, 150 becomes 100% and -5
    // becomes 0%. The icon file that can't be read falls back to the dot instead of failing the
    // bubble.
    const markup = plugin(bubble);
    assert.match(markup, expected);
    assert.doesNotMatch(markup, unexpected);
  });

test('whoever asks people for something is named, and a mere remark is nobody’s', () => {
  // Every bubble here has a sender, so what differs is whether it is shown: an action, an input or
  // isSigned brings the name out.
  const isNamed = (bubble: PluginBubbleDescriptor) =>
    createPluginBubbleMarkup(
      { token: 't', pluginId: 'p', bubble: { from: 'Reminders', ...bubble } },
      false,
    ).includes('Reminders');
  assert.deepEqual(
    [
      isNamed({ text: 'Hm' }),
      isNamed({ text: 'Hm', isSigned: true }),
      isNamed({ text: 'When?', input: { id: 'when', type: 'text' } }),
      isNamed({ text: 'Now?', actions: [{ id: 'yes', label: 'Yes', style: 'primary' }] }),
    ],
    [false, true, true, true],
  );
});

test("a plugin's icon brings its drawing into the page, and nothing else", async () => {
  const svgPath = join(home, 'icon.svg');
  // The drawing borrows the page's own class pet-shell and the data-bubble-action attribute of
  // plugin buttons. Kept, they would make it pass for a part of the page, and its style element
  // would reach beyond the icon.
  const icon =
    '<svg viewBox="0 0 9 9" class="pet-shell" onload="x()"><title>a<p>b</p></title><style>*{display:none}</style><g><path d="M0 0h9" fill="url(#g)" data-bubble-action="x"/></g><image href="file:///x"/></svg>';
  // Must be finished before the markup is made, which reads the file at once and would otherwise
  // show the dot.
  await writeFile(svgPath, icon);
  // viewBox, path data and fill survive; title and style go with their contents, and the image
  // stays but loses its address.
  assert.match(
    plugin({ hud: { items: [{ value: 1, svgPath }] } }, true),
    /<svg viewBox="0 0 9 9"><g><path d="M0 0h9" fill="url\(#g\)"><\/path><\/g><image><\/image><\/svg>/,
  );
});

test('people can tell from the badge how work went', () => {
  // Reads the label out of the markup, where it is already escaped. That is why the expected
  // translation is escaped too.
  const badgeOf = (badge: Reaction) =>
    /status-label">([^<]*)/.exec(createBubbleMarkup({ badge }, false))?.[1] ?? '';
  for (const [badge, key] of [
    ['error', 'pet.status.oops'],
    ['success', 'pet.status.done'],
    ['waiting', 'pet.status.waiting'],
    ['editing', 'pet.status.editing'],
  ] as const)
    assert.equal(badgeOf(badge), escapeHtml(translate(key)));
});

// Muting comes first: that row is also listening and can't submit, yet offers to unmute. Without a
// recording to submit the button ends the talk, and with one it toggles.
for (const [what, talk, asks] of [
  ['is muted', { status: 'active', activity: 'listening', muted: true, canSubmitRecording: false }, 'unmute'],
  ['talks freely', { status: 'active', activity: 'listening', muted: false }, 'end'],
  ['has something to send', { status: 'active', muted: false, canSubmitRecording: true }, 'toggle'],
] as const)
  test(`whoever ${what} gets a button that does: ${asks}`, () => {
    // Both preferences are off, so the button can come from the talk alone.
    const markup = createButtonsMarkup(
      { showChatButton: false, showTalkButton: false },
      { talk: talk as unknown as TalkSnapshot },
    );
    assert.match(markup, new RegExp(`data-voice="${asks}"`));
  });
