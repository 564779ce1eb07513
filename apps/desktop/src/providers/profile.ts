/** What a profile must be, on every way into the program. What passes comes out trimmed and with its known fields alone. */
import { isRecord } from '../../protocol/check';
import {
  type ProviderAdapter,
  type ProviderAuth,
  type ProviderHeader,
  type ProviderHeaderPatch,
  type ProviderProfile,
  type ProviderProfilePatch,
  type ProviderRole,
  providerCatalog,
  providerDefinition,
  providerRoles,
  providerSupportsRole,
} from '../../protocol/providers';

const maxHeaders = 16;
const maxHeaderNameBytes = 128;
const maxHeaderValueBytes = 2048;
/**
 * Counted over names and values together, and tighter than the single limits: 16 headers of 128
 * and 2048 bytes would make 34816.
 */
const maxHeaderBytes = 8192;

/**
 * Three to 64 characters: a lower-case letter or a digit at either end, and 1 to 62 characters
 * between them, where dots, underscores and hyphens may stand too.
 */
const profileId = /^[a-z0-9][a-z0-9._-]{1,62}[a-z0-9]$/;
const token = /^[\w!#$%&'*+\-.^`|~]+$/;
/**
 * Entries must be in lower case, since isReserved lowers the name before it looks here.
 */
const reservedHeaders = [
  'authorization',
  'proxy-authorization',
  'content-type',
  'content-length',
  'host',
  'connection',
  'keep-alive',
  'proxy-authenticate',
  'te',
  'trailer',
  'transfer-encoding',
  'upgrade',
  'cookie',
  'set-cookie',
  'user-agent',
];

export const isProviderProfileId = (value: unknown): value is string =>
  typeof value === 'string' && profileId.test(value);
export const isProviderRole = (value: unknown): value is ProviderRole =>
  providerRoles.includes(value as ProviderRole);
/**
 * Asks for own keys, so that 'toString', which any object inherits, doesn't pass as an adapter.
 */
const isAdapter = (value: unknown): value is ProviderAdapter =>
  typeof value === 'string' && Object.hasOwn(providerCatalog, value);
const isSpeech = (adapter: ProviderAdapter) =>
  providerSupportsRole(adapter, 'tts') && adapter !== 'system-tts';

/**
 * Throws where the condition fails and tells the compiler that it holds from there on, so callers
 * go on with narrowed types.
 */
function check(ok: boolean, message: string): asserts ok {
  if (!ok) throw new Error(message);
}

export function checkProfileId(id: unknown): asserts id is string {
  check(isProviderProfileId(id), 'Provider profile id is invalid.');
}

// Single fields

const controlCharacters = /[\u0000-\u001f\u007f]/;

type TextRule = { name: string; maxBytes: number; mayBeEmpty?: boolean };

/**
 * Size and control characters are judged before trimming: a tab at the end is refused, and blanks
 * around the text count towards the bytes. Bytes are those of UTF-8, so 'é' counts as two. With
 * mayBeEmpty, blanks alone come out as '', but undefined and null still fail.
 */
function boundedText(value: unknown, { name, maxBytes, mayBeEmpty = false }: TextRule): string {
  const fits =
    typeof value === 'string' &&
    (mayBeEmpty || value.trim() !== '') &&
    Buffer.byteLength(value) <= maxBytes &&
    !controlCharacters.test(value);
  check(fits, `${name} is invalid.`);
  return value.trim();
}

const rules = {
  label: { name: 'Provider profile label', maxBytes: 160 },
  model: { name: 'Provider profile model', maxBytes: 256 },
  realtimeModel: { name: 'Provider realtime model', maxBytes: 256 },
  voice: { name: 'Provider voice', maxBytes: 256 },
  systemVoice: { name: 'System TTS voice', maxBytes: 256 },
  secretRef: { name: 'Provider secret reference', maxBytes: 160 },
  baseUrl: { name: 'Provider base URL', maxBytes: 512 },
  headerName: { name: 'Provider header name', maxBytes: maxHeaderNameBytes },
  headerValue: { name: 'Provider header value', maxBytes: maxHeaderValueBytes },
  authHeader: { name: 'Provider auth header name', maxBytes: 128 },
} satisfies Record<string, TextRule>;

/**
 * An empty text counts as a field left out. Null doesn't, so it goes on to the check of its field
 * and fails there.
 */
const isGiven = (value: unknown) => value !== undefined && value !== '';

function validateProviderBaseUrl(value: unknown): string {
  const text = boundedText(value, rules.baseUrl);
  // Without canParse the constructor would throw its own error instead of the message below.
  const url = URL.canParse(text) ? new URL(text) : undefined;
  check(url !== undefined, 'Provider base URL must be a valid HTTP or HTTPS URL.');
  // The parser has already put scheme and host in lower case, so plain comparisons are enough.
  const isSafe = url.protocol === 'https:' || (url.protocol === 'http:' && isLocalHost(url.hostname));
  // Parts of the address that are empty don't show in what it was parsed to, and paths are put behind it.
  check(
    isSafe && url.username === '' && url.password === '' && !/[?#]/.test(text),
    'Provider base URL must use HTTPS; HTTP is allowed only for local endpoints and URLs cannot contain credentials, query, or fragment.',
  );
  return text.replace(/\/$/, '');
}

function isLocalHost(host: string): boolean {
  if (['localhost', '127.0.0.1', '[::1]'].includes(host) || host.endsWith('.local')) return true;
  // Anchored at both ends, so a name such as 10.1.2.3.example.com isn't taken for an address.
  const parts = /^(\d+)\.(\d+)\.\d+\.\d+$/.exec(host);
  if (!parts) return false;
  const [first, second] = [Number(parts[1]), Number(parts[2])];
  return first === 10 || (first === 192 && second === 168) || (first === 172 && second >= 16 && second <= 31);
}

// Headers

const isReserved = (name: string) => reservedHeaders.includes(name.toLowerCase());
const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/**
 * Returns fresh objects with a trimmed name and value, so other fields of an entry are dropped. A
 * missing list comes out empty, while null is refused. Messages may quote a name, but not a value.
 */
function validateProviderHeaders(value: unknown): ProviderHeader[] {
  if (value === undefined) return [];
  check(
    Array.isArray(value) && value.length <= maxHeaders,
    `Provider headers must contain at most ${maxHeaders} entries.`,
  );
  const headers: ProviderHeader[] = [];
  let bytes = 0;
  for (const entry of value as unknown[]) {
    check(isRecord(entry), 'Provider header must be an object.');
    const name = boundedText(entry.name, rules.headerName);
    check(token.test(name) && !isReserved(name), `Provider header ${name} is reserved or invalid.`);
    check(
      !headers.some(known => isSameName(known.name, name)),
      'Provider headers must not contain duplicate names.',
    );
    const header = { name, value: boundedText(entry.value, rules.headerValue) };
    // Four values of 2048 bytes make 8192 by themselves, so together with their names they are
    // already too large.
    bytes += Buffer.byteLength(header.name) + Buffer.byteLength(header.value);
    check(bytes <= maxHeaderBytes, 'Provider headers are too large.');
    headers.push(header);
  }
  return headers;
}

/**
 * Judges the form of the edits alone. Reserved or duplicate names pass here and are caught once
 * the edits have met the stored headers.
 */
function validateProviderHeaderPatches(value: unknown): void {
  check(Array.isArray(value), 'Provider header patch must be an array.');
  for (const edit of value as unknown[]) {
    const isKnown = isRecord(edit) && ['add', 'replace', 'delete'].includes(edit.op as string);
    check(isKnown, 'Provider header patch operation is invalid.');
    boundedText(edit.name, rules.headerName);
    if (edit.op !== 'delete') boundedText(edit.value, rules.headerValue);
    if (edit.op === 'replace') boundedText(edit.oldName, rules.headerName);
  }
}

/** Limits count for the outcome, not for each edit. */
function applyProviderHeaderPatches(
  existing: readonly ProviderHeader[],
  edits: readonly ProviderHeaderPatch[],
): ProviderHeader[] {
  const headers = [...existing];
  // Edits work in order on one list, so a later one sees what an earlier one left: once 'a' has
  // been replaced by C, deleting A finds nothing.
  for (const edit of edits) {
    if (edit.op === 'add') {
      headers.push({ name: edit.name, value: edit.value });
      continue;
    }
    const wanted = edit.op === 'replace' ? edit.oldName : edit.name;
    const at = headers.findIndex(({ name }) => isSameName(name, wanted.trim()));
    check(at >= 0, `Provider header ${wanted} was not found.`);
    // A replacement keeps the place of the old header. For a delete nothing is put in.
    headers.splice(at, 1, ...(edit.op === 'replace' ? [{ name: edit.name, value: edit.value }] : []));
  }
  return validateProviderHeaders(headers);
}

function validateProviderAuth(
  value: unknown,
  adapter: ProviderAdapter | undefined,
  secretRef: string | undefined,
): ProviderAuth | undefined {
  if (value === undefined) return undefined;
  check(isRecord(value), 'Provider auth configuration must be an object.');
  check(secretRef !== undefined, 'Provider auth configuration requires a secret reference.');
  const headerName = boundedText(value.headerName, rules.authHeader);
  // Authorization is reserved for static headers, but the key itself may travel in it.
  const mayCarryKeys = !isReserved(headerName) || isSameName(headerName, 'authorization');
  check(token.test(headerName) && mayCarryKeys, `Provider auth header ${headerName} is invalid.`);
  const { strategy } = value;
  check(strategy === 'bearer' || strategy === 'raw', 'Provider auth strategy is invalid.');
  // A patch is checked without an adapter and passes here; the merged profile is checked again
  // with one.
  check(adapter !== 'system-tts', 'System TTS profiles cannot define auth.');
  return { headerName, strategy };
}

// Whole profiles

const commonFields = ['id', 'label', 'adapter', 'model', 'baseUrl', 'secretRef', 'auth', 'headers'];

const fieldsOf = (adapter: ProviderAdapter) => [
  ...commonFields,
  ...(adapter === 'openai-realtime' ? ['realtimeModel'] : []),
  ...(providerSupportsRole(adapter, 'tts') ? ['voice'] : []),
];

/** The first thing that is wrong is told. */
export function validateProviderProfile(input: unknown): ProviderProfile {
  check(isRecord(input), 'Provider profile must be an object.');
  checkProfileId(input.id);
  const label = boundedText(input.label, rules.label);
  const { adapter } = input;
  check(isAdapter(adapter), 'Provider profile adapter is invalid.');
  // Looks at keys, not values: a foreign field is refused even when it is undefined.
  const unknown = Object.keys(input).find(key => !fieldsOf(adapter).includes(key));
  check(unknown === undefined, `Provider profile field ${unknown} is not supported for ${adapter}.`);

  // The model may be '' but must still be a text, so leaving the field out fails for these
  // adapters too.
  const mayBeEmpty = adapter === 'system-tts' || adapter === 'openai-realtime';
  const model = boundedText(input.model, { ...rules.model, mayBeEmpty });
  const isNetworked = providerDefinition(adapter).credentialPolicy !== 'none';
  check(isNetworked || model === '', 'System TTS profiles must not define a model.');
  const baseUrl = isGiven(input.baseUrl) ? validateProviderBaseUrl(input.baseUrl) : undefined;
  const secretRef = isGiven(input.secretRef) ? boundedText(input.secretRef, rules.secretRef) : undefined;
  const headers = validateProviderHeaders(input.headers);
  // Needs the secretRef from above, because auth without a reference is refused.
  const auth = validateProviderAuth(input.auth, adapter, secretRef);
  check(
    !auth || !headers.some(({ name }) => isSameName(name, auth.headerName)),
    'Provider auth header must not also be declared as a static header.',
  );
  check(!isNetworked || baseUrl !== undefined, 'This provider profile requires a base URL.');
  check(
    isNetworked || (baseUrl === undefined && secretRef === undefined && headers.length === 0),
    'System TTS profiles cannot define a network endpoint or credential.',
  );

  // Built anew, with optional fields added when they have a value, so absent ones leave no key
  // with undefined in the result.
  const profile: ProviderProfile = { id: input.id, label, adapter, model };
  if (adapter === 'openai-realtime')
    profile.realtimeModel = boundedText(input.realtimeModel, rules.realtimeModel);
  if (isSpeech(adapter)) profile.voice = boundedText(input.voice, rules.voice);
  else if (adapter === 'system-tts' && isGiven(input.voice))
    profile.voice = boundedText(input.voice, rules.systemVoice);
  if (baseUrl !== undefined) profile.baseUrl = baseUrl;
  if (secretRef !== undefined) profile.secretRef = secretRef;
  if (auth) profile.auth = auth;
  if (headers.length > 0) profile.headers = headers;
  return profile;
}

/**
 * These may be null in a patch, which takes them away. Headers aren't among them: an empty list
 * clears those.
 */
const removable = ['realtimeModel', 'voice', 'baseUrl', 'secretRef', 'auth'];

/** Each field of a patch by itself; whether they go together shows when they have met the profile. */
const patchFields: Record<Exclude<keyof ProviderProfilePatch, 'headerPatch'>, (value: unknown) => unknown> = {
  id: checkProfileId,
  // The trimmed text is thrown away and the patch keeps its own. Trimming that lasts happens when
  // the merged profile is validated.
  label: value => boundedText(value, rules.label),
  adapter: value => check(isAdapter(value), 'Provider profile adapter is invalid.'),
  // Empty passes because the adapter isn't known yet; the merged profile still refuses it where a
  // model is needed.
  model: value => boundedText(value, { ...rules.model, mayBeEmpty: true }),
  realtimeModel: value => boundedText(value, rules.realtimeModel),
  voice: value => boundedText(value, rules.voice),
  baseUrl: validateProviderBaseUrl,
  secretRef: value => boundedText(value, rules.secretRef),
  // A patch may change auth while the reference stays in the stored profile, so 'any' satisfies
  // the demand for one here.
  auth: value => validateProviderAuth(value, undefined, 'any'),
  headers: validateProviderHeaders,
};

export function validateProviderProfilePatch(value: unknown): ProviderProfilePatch {
  check(isRecord(value), 'Provider profile patch must be an object.');
  const { headerPatch, ...fields } = value;
  const unknown = Object.keys(fields).find(key => !Object.hasOwn(patchFields, key));
  check(unknown === undefined, `Provider profile patch field ${unknown} is not supported.`);
  for (const [key, validate] of Object.entries(patchFields)) {
    const field = fields[key];
    if (field !== undefined && !(field === null && removable.includes(key))) validate(field);
  }
  if (headerPatch !== undefined) {
    check(fields.headers === undefined, 'Provider profile patch cannot replace and patch headers together.');
    validateProviderHeaderPatches(headerPatch);
  }
  return value as ProviderProfilePatch;
}

/**
 * Undefined leaves a stored field alone, null takes it away and a value replaces it. The id may be
 * repeated but not changed. The existing profile itself stays untouched.
 */
export function mergeProviderProfilePatch(existing: ProviderProfile, value: unknown): ProviderProfile {
  const { headerPatch, ...patch } = validateProviderProfilePatch(value);
  check(patch.id === undefined || patch.id === existing.id, 'Provider profile id cannot be changed.');
  const merged: Record<string, unknown> = { ...existing };
  if (headerPatch) merged.headers = applyProviderHeaderPatches(existing.headers ?? [], headerPatch);
  for (const [key, field] of Object.entries(patch))
    if (field === null) delete merged[key];
    else if (field !== undefined) merged[key] = field;
  // Judges the fields together. Going from a speech adapter to a text one takes voice: null in the
  // patch, for the old voice would otherwise stay and be refused as unsupported.
  return validateProviderProfile(merged);
}

/** Where a credential lies for which the profile has named no place. */
export const providerSecretReference = (id: string): string => {
  checkProfileId(id);
  return `profile:${id}`;
};

/** Whether the profile has what the role needs; its credential is another matter. */
export const profileIsReadyForRole = (profile: ProviderProfile, role: ProviderRole): boolean =>
  role === 'tts' ? profile.adapter === 'system-tts' || Boolean(profile.voice) : profile.model !== '';
