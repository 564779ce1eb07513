/*
 * Checks the way of an assistant capability from its description to its answer. Tables hand bad
 * schemas and bad inputs straight to the functions that read them, and expect the exact message.
 * The later tests use a rig: a test plugin registers a handler, the list gives out a handle for
 * it, and executing that handle answers with a result or with a failure that names its stage and
 * code. The starts within one test share the plugin's record and the list, so the order of
 * starting, changing and stopping matters there.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { startTestPlugin } from '../testing';
import { createAssistantCapabilities } from '.';
import { normalizeAssistantResult, readCapability, validateAssistantInput } from './schema';

const objectOf = (properties: object, more = {}) => ({ type: 'object', properties, ...more });
const weather = (inputSchema: object = { type: 'object' }) => ({
  id: 'weather',
  description: 'Rain?',
  inputSchema,
});
/**
 * Nests as many objects as `levels` says around a null type, so `deep(7)` is eight schemas deep.
 * That is refused, while the seven levels of the test further down pass.
 */
const deep = (levels: number): object => (levels ? objectOf({ a: deep(levels - 1) }) : { type: 'null' });
/**
 * The names differ, p0, p1 and so on, so `count` is the real number of properties.
 */
const many = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, at) => [`p${at}`, { type: 'null' }]));

// Each row is meant to break one rule. `toString` is inherited by plain objects, so a required
// name has to be looked up among the schema's own properties. The four objects of 32 stay within
// what one object may hold, and fail by their sum: 4 × 32 + 4 = 132.
for (const [schema, message] of [
  [{ type: 'string' }, 'Assistant capability inputSchema must have type object.'],
  [{ $schema: 'x', type: 'object' }, 'Unsupported assistant capability schema keyword: $schema.'],
  [{ type: ['object'] }, 'Assistant capability schema type is unsupported or missing.'],
  [{ type: 'object', enum: [] }, 'Invalid assistant capability schema enum.'],
  [{ type: 'object', minLength: 1 }, 'Assistant capability string bounds require type string.'],
  [objectOf({ a: { type: 'string', maxLength: 4097 } }), 'Invalid assistant capability schema maxLength.'],
  [
    objectOf({ a: { type: 'integer', minimum: 2, maximum: 1 } }),
    'Assistant capability numeric bounds are invalid.',
  ],
  [objectOf({ a: { type: 'array' } }), 'Assistant capability array schema requires items.'],
  [objectOf({ a: { type: 'array', items: [{ type: 'null' }] } }), 'Invalid assistant capability schema.'],
  [
    objectOf({}, { required: ['toString'] }),
    'Assistant capability schema required contains an invalid property.',
  ],
  [objectOf({ constructor: { type: 'null' } }), 'Invalid assistant capability property name.'],
  [objectOf(many(33)), 'Assistant capability schema has too many properties.'],
  [
    objectOf({ a: objectOf(many(32)), b: objectOf(many(32)), c: objectOf(many(32)), d: objectOf(many(32)) }),
    'Assistant capability schema has too many nested properties.',
  ],
  [deep(7), 'Invalid assistant capability schema.'],
] as const)
  test(`a schema is refused: ${message}`, () =>
    assert.throws(() => readCapability(weather(schema)), { message }));

test('a capability keeps what it says, in an order of its own', () => {
  // The keys are out of order on purpose, and `const: null` has to survive as a value, not be
  // taken for a missing one.
  const schema = { maxItems: 2, items: deep(4), type: 'array', const: null };
  const capability = readCapability(weather(objectOf({ a: schema }, { required: ['a'] })));
  // Compared as JSON because `deepEqual` doesn't look at the order of keys.
  assert.equal(
    JSON.stringify(capability.inputSchema.properties?.a),
    JSON.stringify({ type: 'array', const: null, items: deep(4), maxItems: 2 }),
  );
  // A field that isn't known, such as `title`, is refused and not silently dropped.
  for (const [change, message] of [
    [{ id: 'a b' }, 'Invalid assistant capability id.'],
    [{ description: ' ' }, 'Invalid assistant capability description.'],
    [{ title: 'Weather' }, 'Unsupported assistant capability descriptor field.'],
  ] as const)
    assert.throws(() => readCapability({ ...weather(), ...change }), { message });
});

const items = { type: 'array', items: objectOf({ city: { type: 'string' } }) };
// 2 ** 53 is a whole number, but beyond the safe integers. The enum holds the number 1, which the
// text '1' doesn't equal. The 33 items and the text of 4097 characters break limits that hold even
// where the schema sets none. `JSON.parse` makes `__proto__` an own property, which an object
// literal wouldn't.
for (const [properties, input, message] of [
  [{ n: { type: 'integer' } }, { n: 1.5 }, 'assistant capability input.n must be a integer.'],
  [{ n: { type: 'integer' } }, { n: 2 ** 53 }, 'assistant capability input.n must be a integer.'],
  [{ n: { type: 'number', maximum: 1 } }, { n: 2 }, 'assistant capability input.n is above maximum.'],
  [
    { s: { type: 'string', enum: [1] } },
    { s: '1' },
    'assistant capability input.s is not an allowed enum value.',
  ],
  [
    { s: { type: 'string', minLength: 2 } },
    { s: 'a' },
    'assistant capability input.s has an invalid length.',
  ],
  [{ items }, { items: [{}, {}, { city: 4 }] }, 'assistant capability input.items[2].city must be a string.'],
  [{ items }, { items: Array(33).fill({}) }, 'assistant capability input.items has an invalid item count.'],
  [
    { cities: { type: 'array', items: { type: 'string' }, minItems: 1 } },
    { cities: [] },
    'assistant capability input.cities has an invalid item count.',
  ],
  [{}, { text: 'x'.repeat(4097) }, 'assistant capability input.text string is too long.'],
  [{}, JSON.parse('{"__proto__": 1}'), 'Invalid assistant capability property name.'],
  [{}, [], 'assistant capability input must be an object.'],
] as const)
  test(`an input is refused: ${message}`, () => {
    // The schema has to be accepted first, so what throws below is the input's fault.
    const { inputSchema } = readCapability(weather(objectOf(properties)));
    assert.throws(() => validateAssistantInput(inputSchema, input), { message });
  });

test('an input passes as a copy, with what nobody has described', () => {
  const { inputSchema } = readCapability(
    weather(objectOf({ where: { type: 'object', enum: [{ x: 1, y: 2 }] }, ...{ n: { type: 'number' } } })),
  );
  // `where` has its keys in another order than the enum's object and still equals it. `more` isn't
  // in the schema, and passes because `additionalProperties` isn't false.
  const input = { where: { y: 2, x: 1 }, more: [null, { a: true }] };
  const copy = validateAssistantInput(inputSchema, input);
  assert.deepEqual(copy, input);
  // Compares identity: nested values are copied too, so a later change to the caller's list
  // doesn't reach the copy.
  assert.notEqual(copy.more, input.more);
});

/** A plugin whose capability answers with what the test puts in. */
function createRig(t: TestContext, handler: (input: never) => unknown, schema?: object) {
  // One object for the whole test, so that setting `enabled` takes effect at the next look at the
  // record.
  const record = { enabled: true };
  const capabilities = createAssistantCapabilities({ getRecord: () => record as never });
  // Every start registers the same id for the same plugin, so a second one takes the place of the
  // first.
  const start = () => {
    const plugin = startTestPlugin({ functions: { 'cb-1': handler } });
    t.after(plugin.stop);
    const calls = capabilities.createCalls(plugin.context);
    calls['assistant.registerCapability'](weather(schema), 'cb-1');
    return { ...plugin, calls };
  };
  // Reads the list anew each time, and so gives the current handle, not the one from before a
  // change.
  const handleOf = () => capabilities.list()[0]?.handle as object;
  return { ...capabilities, record, start, handleOf };
}

const failure = (stage: string, code: string, message: string) => ({
  ok: false,
  error: { stage, code, message },
});
const stale = failure('lifecycle', 'stale_generation', 'Plugin is no longer active.');

test('the assistant gets what a capability answers', async t => {
  const { start, handleOf, execute, list } = createRig(t, ({ city }) => ({ text: `Rain in ${city}` }));
  start();
  assert.deepEqual(
    list().map(({ pluginId, capability }) => [pluginId, capability]),
    [['test.plugin', weather()]],
  );
  // Asking again gives the same handle while nothing has changed, so one may be kept between
  // listing and executing.
  assert.equal(handleOf(), handleOf());
  assert.deepEqual(await execute(handleOf(), { city: 'Bergen' }), {
    ok: true,
    result: { text: 'Rain in Bergen' },
  });
  assert.deepEqual(
    await execute({}, {}),
    failure('handle', 'invalid_handle', 'Assistant capability handle is invalid.'),
  );
});

// `execute` resolves in each case and doesn't reject. A list is valid JSON, so it fails by another
// message than `undefined`, and what the handler throws keeps its words.
for (const [what, handler, outcome] of [
  [
    'nothing',
    () => undefined,
    failure('result', 'invalid_result', 'assistant capability result must be JSON-compatible.'),
  ],
  ['a list', () => [], failure('result', 'invalid_result', 'Assistant capability result must be an object.')],
  [
    'a failure',
    () => {
      throw new Error('No network');
    },
    failure('handler', 'handler_failed', 'No network'),
  ],
] as const)
  test(`a capability that answers with ${what} fails in words`, async t => {
    const { start, handleOf, execute } = createRig(t, handler);
    start();
    assert.deepEqual(await execute(handleOf(), {}), outcome);
  });

test('a missing answer of the user is told apart from a wrong one', async t => {
  const schema = objectOf({ city: { type: 'string' } }, { required: ['city'], additionalProperties: false });
  const { start, handleOf, execute } = createRig(t, () => ({}), schema);
  start();
  const message = 'assistant capability input.city is required.';
  assert.deepEqual(await execute(handleOf(), {}), {
    ok: false,
    error: { stage: 'input', code: 'invalid_input', message, missingInformation: true },
  });
  // `city` is missing here as well, but the unsupported property is told of first, and without
  // `missingInformation`: asking the user wouldn't mend it.
  assert.deepEqual(
    await execute(handleOf(), { town: 1 }),
    failure('input', 'invalid_input', 'assistant capability input contains an unsupported property: town.'),
  );
});

test('whatever changes while a capability runs, its answer no longer counts', async t => {
  // Called from within the handler, so the change falls between the start of a call and its
  // answer. Each step below puts in another change.
  let meanwhile = () => {};
  const { start, handleOf, execute, record, list } = createRig(t, () => {
    meanwhile();
    return {};
  });
  const { calls, stop } = start();
  // Registering the same id again makes a new handle, and the answer of the running call is stale
  // though the plugin never stopped.
  meanwhile = () => calls['assistant.registerCapability'](weather(), 'cb-1');
  const first = handleOf();
  assert.deepEqual(await execute(first, {}), stale);
  assert.notEqual(handleOf(), first);
  meanwhile = () => {
    record.enabled = false;
  };
  assert.deepEqual(
    await execute(handleOf(), {}),
    failure('lifecycle', 'inactive_plugin', 'Plugin is no longer active.'),
  );
  // Switched on again, so that the last refusal comes from the new start and not from the record.
  record.enabled = true;
  const last = handleOf();
  // The new start comes before the old one's stop. That late stop must leave the new capability in
  // the list, while the handle of the old start stays stale.
  start();
  stop();
  assert.equal(list().length, 1);
  assert.deepEqual(await execute(last, {}), stale);
});

test('the assistant waits five seconds and no longer', async t => {
  const { start, handleOf, execute } = createRig(t, () => new Promise(() => {}));
  start();
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const outcome = execute(handleOf(), {});
  // `setImmediate` isn't mocked. This turn lets the call get as far as setting its timer; ticking
  // earlier would miss it, and the test would wait for ever.
  await new Promise(resolve => setImmediate(resolve));
  t.mock.timers.tick(5000);
  assert.deepEqual(await outcome, failure('handler', 'timeout', 'Plugin assistant capability timed out.'));
});

test('a plugin offers 32 capabilities at most, and may change each of them', t => {
  const { start } = createRig(t, () => ({}));
  const { calls } = start();
  const register = (id: string) => calls['assistant.registerCapability']({ ...weather(), id }, 'cb-1');
  // The rig has registered `weather` already, so the ids 1 to 31 fill up the 32.
  for (let id = 1; id < 32; id++) register(`${id}`);
  assert.throws(() => register('more'), { message: 'Plugin assistant capability quota exceeded.' });
  // A known id is replaced and takes no new place, so this passes at the full quota.
  register('1');
  // Given as a number, it still frees the place of the id '1', or the next line would throw.
  calls['assistant.unregisterCapability'](1);
  register('more');
  assert.throws(() => calls['assistant.registerCapability'](weather()), {
    message: 'Invalid plugin SDK callback.',
  });
});

test('a result is bounded as a whole', () => {
  // 17 × 4000 = 68,000 characters: each text is shorter than the 4097 refused in an input, so it
  // is the sum that is too large.
  const texts = Object.fromEntries(Array.from({ length: 17 }, (_, at) => [`t${at}`, 'x'.repeat(4000)]));
  assert.throws(() => normalizeAssistantResult(texts), {
    message: 'Assistant capability result is too large.',
  });
});
