/*
 * Checks which bubble specs are accepted, what they become and with which message the others are
 * refused. Tables pair a spec with its outcome, where a string is the exact error message and an
 * object is the expected descriptor, and a loop turns each row into a test of its own. The tables
 * differ in the plugin they use: the first may pin and speak dynamically, the second may only
 * interact, so rows about permissions depend on which table they stand in. Single tests after the
 * tables cover the length limit, the user's setting and patches.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginBubbleDescriptor } from '../../../pet-window';
import { createDefaultPluginHostCapabilities } from '../../capabilities';
import { startTestPlugin } from '../testing';
import { validateBubbleSpec } from './bubble';

/**
 * Only the settings are wanted here, so an empty object does for the pet's calls.
 */
const { settings } = createDefaultPluginHostCapabilities({} as never);
/**
 * Has no pet:interact, which is why even an empty list of actions is refused for the permission
 * before its length is looked at. The upper-case ending of dot.SVG is deliberate input for the
 * choice between a drawing and a picture in indicators.
 */
const { context } = startTestPlugin({
  permissions: ['pet:pin', 'pet:speak:dynamic'],
  manifest: { assets: { icons: { dot: 'dot.SVG', photo: 'photo.png' }, images: { sea: 'sea.png' } } },
  host: { settings: { ...settings, dynamicSpeechAllowed: () => true } },
});
/**
 * A reference to an asset of the plugin's own, as against a bare string, which names an icon of
 * the host.
 */
const icon = (name: string) => ({ kind: 'icon', name });
/**
 * The half is there for the rounding: 49.5 is expected back as 50.
 */
const items = [{ icon: 'heart', value: 49.5, label: 'Care', tone: 'pink' }];
const media =
  'Plugin bubble body media cannot be combined with text or markdown. Use indicator for icon + message alerts.';

// Some rows pin down less obvious results. In '***both***' the bold pattern matches first, from
// the second star on, and the stars left over become the outer em. 'A secretary bird' is refused
// because the pattern looks for "secret" anywhere, even inside a longer word. The sk- key has
// sixteen characters after its dash, the fewest the pattern takes, and is struck out before the
// markdown is rendered, so the bold around it survives.
for (const [spec, wanted] of [
  ['Hello', { text: 'Hello' }],
  [42, { text: '42' }],
  [null, 'Invalid plugin bubble descriptor.'],
  [{}, 'Plugin bubble needs content (text, markdown, icon, svg, image, or hud).'],
  [{ text: 'See www.example.org' }, 'Message contains a URL or path-like content.'],
  [{ text: 'Hi', image: { kind: 'image', name: 'sea' } }, media],
  [
    { icon: 'bell', image: { kind: 'image', name: 'sea' } },
    { iconName: 'bell', imagePath: '/plugin/sea.png' },
  ],
  [{ icon: 'constructor' }, 'Unknown host icon name.'],
  [{ icon: icon('dot') }, { svgPath: '/plugin/dot.SVG' }],
  [{ svg: icon('dot') }, { svgPath: '/plugin/dot.SVG' }],
  [{ svg: { kind: 'image', name: 'sea' } }, 'Invalid plugin asset reference kind.'],
  [{ text: 'Hi', tone: 'INFO' }, 'Invalid bubble tone.'],
  [
    { text: 'Hi', durationMs: '500', sticky: 'yes' },
    { text: 'Hi', durationMs: 500, sticky: false },
  ],
  [{ text: 'Hi', durationMs: 499 }, 'Invalid bubble durationMs.'],
  [
    { text: 'One\r\ntwo', pin: true },
    { text: 'One\ntwo', pin: true, sticky: true },
  ],
  [{ text: 'One\n\ntwo', pin: true }, 'Pinned bubble text cannot contain blank lines.'],
  [
    { text: 'One', pin: true, durationMs: 5000 },
    { text: 'One', pin: true, durationMs: 5000 },
  ],
  [{ hud: { items } }, 'Bubble HUD descriptor is only allowed for pinned bubbles.'],
  [
    { hud: { items }, pin: true },
    {
      hud: { items: [{ value: 50, iconName: 'heart', label: 'Care', tone: 'pink' }] },
      pin: true,
      sticky: true,
    },
  ],
  [
    { hud: { items: [{ icon: icon('dot'), value: 7 }] }, pin: true },
    { hud: { items: [{ value: 7, svgPath: '/plugin/dot.SVG' }] }, pin: true, sticky: true },
  ],
  [{ hud: { items: [{ icon: 'heart' }] }, pin: true }, 'Bubble HUD item must have a value.'],
  [{ text: 'Hi', actions: [] }, 'Plugin permission is not approved: pet:interact'],
  [
    {
      text: 'Hi',
      indicator: { icon: icon('dot'), background: '#fff', backgroundColor: ' hsl(20deg,5%,6%) ' },
    },
    { text: 'Hi', indicator: { iconSvgPath: '/plugin/dot.SVG', background: 'hsl(20deg,5%,6%)' } },
  ],
  [
    { text: 'Hi', indicator: { icon: icon('photo') } },
    { text: 'Hi', indicator: { imagePath: '/plugin/photo.png' } },
  ],
  [{ text: 'Hi', indicator: { label: 'A', color: 'red' } }, 'Invalid bubble indicator color.'],
  [{ text: 'Hi', indicator: { label: 'A', color: '#fff;x' } }, 'Invalid bubble indicator color.'],
  [
    { markdown: '***both*** `a*b*c`\n<i>2 * 3 * 4' },
    { markdownHtml: '<em><strong>both</strong></em> <code>a<em>b</em>c</code><br>&lt;i&gt;2 <em> 3 </em> 4' },
  ],
  [{ text: 'Say your pаss·wоrd' }, 'Message looks secret-like.'],
  [{ markdown: 'Say your Pa**55**word' }, 'Message looks secret-like.'],
  [{ markdown: 'A secretary bird' }, 'Bubble markdown looks secret-like.'],
  [{ dynamic: true, text: '\x00 \x07' }, 'Dynamic speech cannot be empty.'],
  [
    { dynamic: true, markdown: `See https://example.org, **sk-${'a1'.repeat(8)}**` },
    { markdownHtml: 'See https://example.org, <strong>[redacted]</strong>' },
  ],
] as [unknown, string | PluginBubbleDescriptor][])
  test(`bubble ${JSON.stringify(spec)}`, () => {
    // Kept as a function, since assert.throws has to make the call itself. The usual priority is
    // added here so that the rows needn't repeat it; a row that expects another one can still name
    // it, because its members are spread last.
    const validate = () => validateBubbleSpec(context, spec);
    if (typeof wanted === 'string') assert.throws(validate, { message: wanted });
    else assert.deepEqual(validate(), { priority: 'normal', ...wanted });
  });

// Tries both sides of the limit, as 1000 characters must pass and 1001 must not. This holds for
// markdown that isn't dynamic; dynamic markdown may be longer.
test('markdown has a thousand characters at most', () => {
  const validate = (length: number) => () => validateBubbleSpec(context, { markdown: 'x'.repeat(length) });
  assert.doesNotThrow(validate(1000));
  assert.throws(validate(1001), { message: 'Plugin bubble markdown is too long.' });
});

/**
 * Lacks pet:pin and pet:speak:dynamic, which the last two rows of the table below rely on.
 */
const { context: interactive } = startTestPlugin({ permissions: ['pet:interact'], manifest: {} });
/**
 * An action in its finished form, with the style and dismissesBubble that are filled in when a
 * plugin leaves them out. Given twice as input, it also serves as the case of a repeated id.
 */
const action = { id: 'go', label: 'Go', style: 'default', dismissesBubble: true };
/**
 * As a number field it loses the options given with it; the same options stay once the type is
 * select.
 */
const field = { id: 'cups', type: 'number' };
const option = { value: 'g', label: 'Green' };
for (const [members, wanted] of [
  [{ actions: [{ id: 'go', label: 'Go' }] }, { actions: [action] }],
  [
    { actions: [{ id: 'go', label: 'Go', icon: 'bell', style: 'danger', dismissesBubble: false }] },
    { actions: [{ ...action, iconName: 'bell', style: 'danger', dismissesBubble: false }] },
  ],
  [{ actions: [] }, 'Bubble actions must be 1-4 entries.'],
  [{ actions: [action, action] }, 'Invalid bubble action id.'],
  [{ actions: [{ id: 'go', label: ' ' }] }, 'Invalid bubble action label.'],
  [{ input: { ...field, default: 3, options: [option] } }, { input: { ...field, default: 3 } }],
  [
    { input: { ...field, type: 'select', options: [option] } },
    { input: { ...field, type: 'select', options: [option] } },
  ],
  [
    { input: { ...field, type: 'text', default: 'Two', placeholder: 'How many?', submitLabel: 'Drink' } },
    { input: { ...field, type: 'text', default: 'Two', placeholder: 'How many?', submitLabel: 'Drink' } },
  ],
  [{ input: { ...field, default: 'x'.repeat(201) } }, 'Invalid bubble input default.'],
  [{ input: { ...field, type: 'select' } }, 'Bubble select inputs need 1-8 options.'],
  [{ input: { ...field, type: 'file' } }, 'Invalid bubble input type.'],
  [
    { accent: 'green', dismissOn: ['click', 'timeout'] },
    { accent: 'green', dismissOn: ['click', 'timeout'] },
  ],
  [{ dismissOn: ['never'] }, 'Invalid bubble dismissOn entry.'],
  [{ pin: true }, 'Plugin permission is not approved: pet:pin'],
  [{ dynamic: true }, 'Plugin permission is not approved: pet:speak:dynamic'],
] as [object, string | PluginBubbleDescriptor][])
  test(`bubble with ${JSON.stringify(members)}`, () => {
    // The text gives every row content, so a row fails or passes by its own members and not for
    // want of something to show.
    const validate = () => validateBubbleSpec(interactive, { text: 'Tea?', ...members });
    if (typeof wanted === 'string') assert.throws(validate, { message: wanted });
    else assert.deepEqual(validate(), { priority: 'normal', text: 'Tea?', ...wanted });
  });

test('no plugin says what a model has written while its user doesn’t want that', () => {
  // The permission is approved, yet the host's usual settings don't allow dynamic speech. Both are
  // needed, and this shows the second refusal.
  const { context } = startTestPlugin({ permissions: ['pet:speak:dynamic'] });
  assert.throws(() => validateBubbleSpec(context, { text: 'Hi', dynamic: true }), /disabled in settings/);
});

test('a patch may hold what its bubble has already', () => {
  const hud = { items: [{ icon: 'heart', value: '70' }] };
  // Three things differ from a whole bubble: the HUD passes without a pin, no priority is filled
  // in, and an empty patch is no error. The value '70' also shows that a number may come as a
  // string.
  assert.deepEqual(validateBubbleSpec(context, { hud }, true), {
    hud: { items: [{ value: 70, iconName: 'heart' }] },
  });
  assert.deepEqual(validateBubbleSpec(context, {}, true), {});
});
