/**
 * What a capability takes: a small part of JSON Schema, so that every model understands it and every plugin gets what it has
 * asked for.
 */
import { isDeepStrictEqual } from 'node:util';
import { check, given, ifGiven, isRecord, readLabel, readLine, readList } from '../reading';
import { CapabilityError } from './outcome';

export interface AssistantCapability {
  id: string;
  description: string;
  inputSchema: AssistantSchema;
}

/**
 * Filled by readSchema, which lets a keyword through just where it suits the type. The checks of
 * values rely on this, for instance when they take items of an array schema for granted.
 */
export interface AssistantSchema {
  type: (typeof types)[number];
  description?: string;
  enum?: unknown[];
  const?: unknown;
  minLength?: number;
  maxLength?: number;
  minimum?: number;
  maximum?: number;
  properties?: Record<string, AssistantSchema>;
  required?: string[];
  additionalProperties?: boolean;
  items?: AssistantSchema;
  minItems?: number;
  maxItems?: number;
}

/**
 * Serves both as the list that readSchema accepts and as the source of the type above, so a new
 * name here also needs a case in fit.
 */
const types = ['object', 'string', 'number', 'integer', 'boolean', 'array', 'null'] as const;

/** Keywords that only some types have. */
const keywordsByType = [
  [['minLength', 'maxLength'], ['string'], 'string bounds require type string'],
  [['minimum', 'maximum'], ['number', 'integer'], 'numeric bounds require type number or integer'],
  [['items', 'minItems', 'maxItems'], ['array'], 'array bounds require type array'],
  [['properties', 'required', 'additionalProperties'], ['object'], 'object fields require type object'],
] as const;
/**
 * The names from the table are added by themselves, so a keyword entered there is accepted without
 * a change here, but readSchema must still copy it.
 */
const keywords: readonly string[] = [
  ...['type', 'description', 'enum', 'const'],
  ...keywordsByType.flatMap(([names]) => names),
];

const longestDescription = 240;
const longestText = 4096;
/**
 * Holds for the members of one object, the items of one array, the entries of an enum and the
 * names in required.
 */
const mostMembers = 32;
const mostProperties = 128;
/**
 * The outermost schema has depth 0 and the limit itself is allowed, so 6 means seven levels.
 * Values are counted the same way, which gives them nine.
 */
const deepestSchema = 6;
const deepestValue = 8;
const mostSchemaBytes = 16 * 1024;
const mostValueBytes = 64 * 1024;

/** Where in a value something stands, and how many properties the whole value has had until there. */
interface Place {
  label: string;
  depth: number;
  count: { properties: number };
}

/**
 * Starts a new count, so each enum entry and each const has its own 128 properties and doesn't use
 * up those of the schema around it.
 */
const placeOf = (label: string): Place => ({ label, depth: 0, count: { properties: 0 } });
/**
 * The spread copies the reference to count, not the number in it. Label and depth therefore belong
 * to one branch, while all branches add to the same total.
 */
const inside = (place: Place, step: string): Place => ({
  ...place,
  label: place.label + step,
  depth: place.depth + 1,
});

// The capability

export function readCapability(value: unknown): AssistantCapability {
  check(isPlainRecord(value), 'Invalid assistant capability descriptor.');
  // Whatever is left in others is refused instead of dropped, so a misspelt field comes to light
  // at registration.
  const { id, description, inputSchema, ...others } = value;
  check(Object.keys(others).length === 0, 'Unsupported assistant capability descriptor field.');
  check(typeof id === 'string' && /^[\w.:-]{1,64}$/.test(id), 'Invalid assistant capability id.');
  const capability = {
    id,
    description: readLabel(description, longestDescription, 'Invalid assistant capability description.'),
    inputSchema: readSchema(inputSchema, placeOf('')),
  };
  const { type } = capability.inputSchema;
  // validateAssistantInput treats the checked input as a record, which holds because no other type
  // gets past here.
  check(type === 'object', 'Assistant capability inputSchema must have type object.');
  // Measured on the copy that readSchema made, after depth and number of properties have been
  // limited, so this never has to serialize an unbounded value.
  check(bytesOf(capability.inputSchema) <= mostSchemaBytes, 'Assistant capability inputSchema is too large.');
  return capability;
}

/**
 * Builds a new schema from the plugin's value and calls itself through readProperties and
 * readItems, one level deeper each time. Anything it doesn't know is an error, so a plugin can't
 * rely on a keyword that fit would ignore.
 */
function readSchema(value: unknown, place: Place): AssistantSchema {
  check(place.depth <= deepestSchema && isPlainRecord(value), 'Invalid assistant capability schema.');
  const unknown = Object.keys(value).find(name => !keywords.includes(name));
  check(unknown === undefined, `Unsupported assistant capability schema keyword: ${unknown}.`);
  // Finding the name in the list, rather than testing value.type, gives a result that has the
  // narrow type which the rest needs.
  const type = types.find(name => name === value.type);
  check(type, 'Assistant capability schema type is unsupported or missing.');
  const general = {
    type,
    description: ifGiven(value.description, text =>
      readLine(text, longestDescription, 'Invalid assistant capability schema description.'),
    ),
    enum: ifGiven(value.enum, list =>
      readList(list, 1, mostMembers, 'Invalid assistant capability schema enum.').map(entry =>
        copyJson(entry, placeOf('assistant capability schema enum')),
      ),
    ),
    const: ifGiven(value.const, constant => copyJson(constant, placeOf('assistant capability schema const'))),
  };
  // For example, type string with minimum 1 fails, since minimum belongs to number and integer. A
  // keyword that is present but undefined counts as not named.
  for (const [names, fitting, message] of keywordsByType) {
    const isNamed = names.some(name => value[name] !== undefined);
    check(!isNamed || (fitting as readonly string[]).includes(type), `Assistant capability ${message}.`);
  }
  // Bounds can be read whatever the type is, because the loop above has made sure that those which
  // don't suit it are undefined.
  return given({
    ...general,
    ...readBounds(value, 'minLength', 'maxLength', isWholeUpTo(longestText), 'string'),
    ...readBounds(value, 'minimum', 'maximum', Number.isFinite, 'numeric'),
    ...(type === 'object' && readProperties(value, place)),
    ...(type === 'array' && readItems(value, place)),
  });
}

const isWholeUpTo = (most: number) => (value: unknown) =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= most;

/**
 * Reads a pair of limits of which both, one or neither may be given. The caller says through fits
 * which numbers are possible, and this adds that the pair must be in order.
 */
function readBounds<Least extends string, Most extends string>(
  schema: Record<string, unknown>,
  least: Least,
  most: Most,
  fits: (value: unknown) => boolean,
  what: string,
): { [name in Least | Most]?: number } {
  const bounds = { [least]: schema[least], [most]: schema[most] } as { [name in Least | Most]?: number };
  for (const [name, bound] of Object.entries(bounds))
    check(bound === undefined || fits(bound), `Invalid assistant capability schema ${name}.`);
  // A missing limit becomes infinite on its side, so minLength 5 alone compares 5 with Infinity
  // and passes. 5 with maxLength 3 fails, while 5 with 5 is fine and allows exactly one length.
  const [from = -Infinity, to = Infinity] = [bounds[least], bounds[most]];
  check(from <= to, `Assistant capability ${what} bounds are invalid.`);
  return bounds;
}

function readProperties(schema: Record<string, unknown>, place: Place) {
  const { properties, required, additionalProperties } = schema;
  const known = ifGiven(properties, named => {
    check(isPlainRecord(named), 'Assistant capability schema properties must be an object.');
    // The label changes but count is still the shared one, so the properties of all nested schemas
    // together may not exceed 128.
    return readMembers(named, { ...place, label: 'Assistant capability schema' }, (inner, name) =>
      readSchema(inner, inside(place, name)),
    );
  });
  const names = ifGiven(required, list => {
    readList(list, 0, mostMembers, 'Assistant capability schema required must be an array.');
    const all = list as string[];
    // Without properties, known is undefined and just an empty list passes. indexOf finds the
    // first occurrence, so in ['a', 'a'] the second stands at 1, is found at 0 and fails as a
    // duplicate.
    check(
      all.every((name, at) => known && Object.hasOwn(known, name) && all.indexOf(name) === at),
      'Assistant capability schema required contains an invalid property.',
    );
    return [...all];
  });
  check(
    additionalProperties === undefined || typeof additionalProperties === 'boolean',
    'Assistant capability schema additionalProperties must be boolean.',
  );
  return { properties: known, required: names, additionalProperties };
}

function readItems(schema: Record<string, unknown>, place: Place) {
  // fit passes items on for each entry of an array without looking whether it exists, so it has to
  // be present from here on.
  check(schema.items !== undefined, 'Assistant capability array schema requires items.');
  // The step adds nothing to the label but still adds one to the depth, so arrays of arrays meet
  // the same limit as nested objects.
  const items = readSchema(schema.items, inside(place, ''));
  return { items, ...readBounds(schema, 'minItems', 'maxItems', isWholeUpTo(mostMembers), 'array') };
}

// Values

export function validateAssistantInput(schema: AssistantSchema, value: unknown): Record<string, unknown> {
  // The copy has the members that fit has checked, so the plugin's function doesn't share objects
  // with the caller.
  const input = fit(schema, value, placeOf('assistant capability input')) as Record<string, unknown>;
  check(bytesOf(input) <= mostValueBytes, 'Assistant capability input is too large.');
  return input;
}

export function normalizeAssistantResult(value: unknown): Record<string, unknown> {
  // copyJson would also pass a bare string or null, so the check for a record has to follow it.
  const result = copyJson(value, placeOf('assistant capability result'));
  check(isRecord(result), 'Assistant capability result must be an object.');
  check(bytesOf(result) <= mostValueBytes, 'Assistant capability result is too large.');
  return result;
}

/** A copy of the value, if it is what the schema says. */
function fit(schema: AssistantSchema, value: unknown, place: Place): unknown {
  const { label, depth } = place;
  check(depth <= deepestValue, 'Assistant capability value is too deeply nested.');
  // Compares by content, so an object or array in an enum can match, and strictly, so 1 is not the
  // same as '1'. Both enum and const apply in addition to the checks of the type below.
  const isSame = (other: unknown) => isDeepStrictEqual(other, value);
  check(!schema.enum || schema.enum.some(isSame), `${label} is not an allowed enum value.`);
  check(schema.const === undefined || isSame(schema.const), `${label} does not match const.`);
  switch (schema.type) {
    case 'null':
      check(value === null, `${label} must be null.`);
      return value;
    case 'boolean':
      check(typeof value === 'boolean', `${label} must be a boolean.`);
      return value;
    case 'string':
      check(typeof value === 'string', `${label} must be a string.`);
      // Without a maxLength the general limit of 4096 holds. Length counts UTF-16 units, so an
      // emoji outside the basic plane counts as two.
      check(
        value.length >= (schema.minLength ?? 0) && value.length <= (schema.maxLength ?? longestText),
        `${label} has an invalid length.`,
      );
      return value;
    case 'number':
    case 'integer': {
      // An integer must also be one that a number holds exactly: 2 ** 53 - 1 passes and 2 ** 53
      // doesn't. Both tests refuse NaN and the infinities, so the comparisons below are
      // meaningful.
      const fits = schema.type === 'number' ? Number.isFinite : Number.isSafeInteger;
      check(fits(value), `${label} must be a ${schema.type}.`);
      check((value as number) >= (schema.minimum ?? -Infinity), `${label} is below minimum.`);
      check((value as number) <= (schema.maximum ?? Infinity), `${label} is above maximum.`);
      return value;
    }
    case 'array':
      check(Array.isArray(value), `${label} must be an array.`);
      check(
        value.length >= (schema.minItems ?? 0) && value.length <= (schema.maxItems ?? mostMembers),
        `${label} has an invalid item count.`,
      );
      // The position goes into the label, so a message can name, say, the third item of tags as
      // .tags[2].
      return value.map((item, at) => fit(schema.items as AssistantSchema, item, inside(place, `[${at}]`)));
    case 'object':
      return fitObject(schema, value, place);
  }
}

function fitObject(schema: AssistantSchema, value: unknown, place: Place): Record<string, unknown> {
  const { label } = place;
  check(isPlainRecord(value), `${label} must be an object.`);
  // Further properties are allowed unless the schema says false, as in JSON Schema.
  const { properties = {}, required = [], additionalProperties = true } = schema;
  const copy = readMembers(value, place, (inner, name) => {
    // A plain lookup would find inherited members for a name such as toString and take them for a
    // schema.
    const known = Object.hasOwn(properties, name) ? properties[name] : undefined;
    if (known) return fit(known, inner, inside(place, `.${name}`));
    check(additionalProperties, `${label} contains an unsupported property: ${name}.`);
    // There is no schema for this one, so it merely has to be JSON within the general limits.
    return copyJson(inner, inside(place, `.${name}`));
  });
  // Comes after the members were read, so a wrong value is reported before a missing one. It
  // throws by itself instead of using check, because this error carries the mark that execute
  // passes on as missingInformation.
  for (const name of required)
    if (!Object.hasOwn(copy, name))
      throw new CapabilityError('input', 'invalid_input', `${label}.${name} is required.`, true);
  return copy;
}

/**
 * Copies JSON without a schema, for results, enum entries, constants and undeclared properties.
 * Something like undefined, a function or a Date isn't dropped or converted as JSON.stringify
 * would do, but fails at the last check.
 */
function copyJson(value: unknown, place: Place): unknown {
  const { label, depth } = place;
  check(depth <= deepestValue, `${label} is too deeply nested.`);
  if (value === null || typeof value === 'boolean') return value;
  if (typeof value === 'string') {
    check(value.length <= longestText, `${label} string is too long.`);
    return value;
  }
  if (typeof value === 'number') {
    check(Number.isFinite(value), `${label} must contain finite numbers.`);
    return value;
  }
  if (Array.isArray(value)) {
    check(value.length <= mostMembers, `${label} has too many items.`);
    return value.map((item, at) => copyJson(item, inside(place, `[${at}]`)));
  }
  check(isPlainRecord(value), `${label} must be JSON-compatible.`);
  return readMembers(value, place, (inner, name) => copyJson(inner, inside(place, `.${name}`)));
}

/** In the order of their names, each counted before it is looked at. */
function readMembers<T>(
  value: Record<string, unknown>,
  { label, count }: Place,
  read: (inner: unknown, name: string) => T,
): Record<string, T> {
  const members = Object.entries(value);
  // Limits one object, while the count below limits the whole tree. An object with 4 members that
  // have 32 each passes here every time, but comes to 132 properties and fails there.
  check(members.length <= mostMembers, `${label} has too many properties.`);
  return Object.fromEntries(
    members.map(([name, inner]) => {
      check(isPropertyName(name), 'Invalid assistant capability property name.');
      count.properties += 1;
      check(count.properties <= mostProperties, `${label} has too many nested properties.`);
      return [name, read(inner, name)];
    }),
  );
}

/**
 * The three names are refused because code that later assigns or reads them on an ordinary object
 * can reach its prototype instead of a field.
 */
const isPropertyName = (name: string) =>
  /^[^\0-\x1f\x7f]{1,64}$/.test(name) && !['__proto__', 'constructor', 'prototype'].includes(name);

/**
 * Takes object literals and objects without a prototype. Instances of classes, Maps and Dates have
 * another prototype and fail, as copying their fields would not preserve what they are.
 */
const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  isRecord(value) && [Object.prototype, null].includes(Object.getPrototypeOf(value));

/**
 * Counts UTF-8 bytes of the JSON text, not characters: {"a":"é"} has 9 characters but 10 bytes.
 */
const bytesOf = (value: object) => Buffer.byteLength(JSON.stringify(value));
