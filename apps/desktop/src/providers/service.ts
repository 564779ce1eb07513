/**
 * Speaks to the models that the user has chosen. An operation begins with a snapshot of its profile and credential, so what
 * the user changes meanwhile counts from the next one on.
 */
import { isRecord } from '../../protocol/check';
import {
  defaultProviderAuth,
  isLocalEndpoint,
  type ProviderProfile,
  type ProviderTask,
  providerDefinition,
  providerSupportsRole,
} from '../../protocol/providers';
import type { Log, LogFields } from '../log';
import type { ProviderCredentials } from './credentials';
import { profileIsReadyForRole } from './profile';
import { findProfile, type ProviderSettings } from './settings';
import {
  askProvider,
  failureIn,
  type ProviderAnswer,
  ProviderError,
  type ProviderErrorCode,
  providerCodeOf,
} from './transport';
import { headersFor, parsed, vendorFor } from './vendors';

/**
 * Frozen only at its top level. The profile is a shallow copy, so its headers and auth are still
 * the objects that were passed in and must not be changed through it.
 */
export interface ProviderOperationSnapshot {
  readonly role: ProviderTask;
  /** For talking freely, with its model for that. */
  readonly profile: ProviderProfile;
  /**
   * The key is missing altogether where there is no credential, and an empty one counts as none.
   */
  readonly secret?: string;
}

export interface SpeechOptions {
  voice?: string;
  rate?: number;
}

export interface SynthesizedSpeech {
  bytes: Uint8Array;
  mimeType: 'audio/mpeg';
}

type Snapshot = ProviderOperationSnapshot;

export interface ProviderOperations {
  /** Of the profile that the user has chosen for it. Fails where that can't be used. */
  snapshot(role: ProviderTask): Promise<Snapshot>;
  json(
    snapshot: Snapshot,
    path: string,
    body: object,
    options?: { signal?: AbortSignal | undefined; maxBytes?: number },
  ): Promise<unknown>;
  /** Each event as it arrives; what isn't JSON is nothing. */
  stream(
    snapshot: Snapshot,
    path: string,
    body: object,
    received: (event: unknown) => void,
    signal?: AbortSignal,
  ): Promise<void>;
  /**
   * Resolves to an empty string when the reply has no text in it; that alone is no failure.
   */
  transcribe(snapshot: Snapshot, audio: Uint8Array, mimeType: string, signal?: AbortSignal): Promise<string>;
  /** Nothing where the system's own voice is to speak. */
  synthesize(
    snapshot: Snapshot,
    text: string,
    options?: SpeechOptions,
    signal?: AbortSignal,
  ): Promise<SynthesizedSpeech | undefined>;
  negotiateRealtime(snapshot: Snapshot, sdp: string, session: object, signal?: AbortSignal): Promise<string>;
}

/**
 * The checks go from the adapter to the model to the credential, and the first that fails sets the
 * error's code.
 */
export function createProviderOperationSnapshot(
  profile: ProviderProfile,
  role: ProviderTask,
  secret?: string,
): Snapshot {
  // A plain call like this doesn't narrow types, which is why `realtimeModel` still needs its
  // fallback further down.
  const check = (ok: boolean, message: string, code: ProviderErrorCode) => {
    if (!ok) throw new ProviderError(message, code);
  };
  const { adapter, realtimeModel, secretRef } = profile;
  if (role === 'realtime')
    check(
      adapter === 'openai-realtime',
      'Realtime requires an explicit native OpenAI realtime profile.',
      'provider.realtime.unsupported',
    );
  else
    check(
      providerSupportsRole(adapter, role),
      `Selected provider does not support ${role}.`,
      'provider.role.unsupported',
    );
  if (role === 'text')
    check(
      profileIsReadyForRole(profile, role),
      'Selected text provider has no normal text model.',
      'provider.profile.incomplete',
    );
  if (role === 'realtime')
    check(
      Boolean(realtimeModel),
      'Selected realtime provider has no realtime model.',
      'provider.profile.incomplete',
    );
  const { credentialPolicy } = providerDefinition(adapter);
  check(
    credentialPolicy !== 'required' || Boolean(secret),
    'Selected provider profile requires a credential.',
    'provider.credential.missing',
  );
  // An optional credential may be absent, but not when the profile names one. Without `secretRef`
  // the request goes out bare; with a `secretRef` that yielded nothing it stops here, instead of
  // going to the vendor without its key.
  check(
    credentialPolicy !== 'optional' || secretRef === undefined || Boolean(secret),
    'Selected provider profile has no credential.',
    'provider.credential.missing',
  );
  // Puts the realtime model in the place of the usual one, so whoever reads `profile.model` later
  // needn't know the role. The empty fallback only satisfies the type, since the check above has
  // refused a missing model.
  const model = role === 'realtime' ? (realtimeModel ?? '') : profile.model;
  return Object.freeze({ role, profile: { ...profile, model }, ...(secret ? { secret } : {}) });
}

type Deps = {
  log: Log;
  settings: Pick<ProviderSettings, 'current'>;
  credentials: Pick<ProviderCredentials, 'get'>;
  /** How long an answer may take to come whole. */
  patienceMs?: Patience;
  /** Some model has answered as it should. */
  answered(): void;
};

/** A model on somebody's own computer takes its time. */
export type Patience = { atHome: number; elsewhere: number };

const usualPatienceMs: Patience = { atHome: 5 * 60_000, elsewhere: 30_000 };

const longestText = 2 * 1024 * 1024;
/**
 * Counted in UTF-8 bytes, not characters. A realtime answer is read under the wider limit for text
 * first and is then held to this one.
 */
const longestSdp = 256 * 1024;
const longestSession = 64 * 1024;

/**
 * Whatever is sent goes through `exchange`, which adds the address, headers, time limit and log
 * lines. The methods differ in the body they build and in the reader they hand over for the
 * answer.
 */
export function createProviderOperations(deps: Deps): ProviderOperations {
  const { log, settings, credentials, patienceMs = usualPatienceMs, answered } = deps;

  /** The log learns what was asked of whom and how it went, but nothing of what was said. */
  async function exchange<T>(
    snapshot: Snapshot,
    path: string,
    request: { headers?: Record<string, string>; body: string | FormData; signal?: AbortSignal | undefined },
    refusal: string,
    read: (answer: ProviderAnswer, finish: (fields: LogFields) => void) => Promise<T>,
  ): Promise<T> {
    const { role, profile, secret } = snapshot;
    const operation = {
      operation: role,
      role,
      adapter: profile.adapter,
      profileId: profile.id,
      path: safePath(path),
    };
    log.info('provider', 'provider operation requested', operation);
    const begun = performance.now();
    // Grows as the answer comes in: first the status, then the fields that a reader passes to
    // `finish`. A failure replaces it.
    let outcome: LogFields = {};
    let succeeded = false;
    try {
      // One slash at the end of the base is dropped because paths begin with their own: a base
      // ending in "/v1/" and the path "/realtime/calls" meet as "/v1/realtime/calls".
      const value = await askProvider(
        `${profile.baseUrl?.replace(/\/$/, '')}${path}`,
        { headers: headersOf(snapshot, request.headers), body: request.body },
        async answer => {
          // Noted before the answer is judged, so the log has the status of a refused request too.
          outcome.status = answer.status;
          if (!answer.ok) throw await answer.requestError(refusal);
          return read(answer, fields => Object.assign(outcome, fields));
        },
        {
          timeoutMs: patienceMs[isLocalEndpoint(profile.baseUrl) ? 'atHome' : 'elsewhere'],
          signal: request.signal,
          secret,
        },
      );
      succeeded = true;
      // Comes after the reader has accepted the answer. A reply that came with a good status but
      // was refused in reading doesn't count as a model that answered.
      answered();
      return value;
    } catch (error) {
      // Keeps the status alone. Readers may have called `finish` before they found the failure,
      // and those sizes would otherwise be logged as if the answer had been good. The error's code
      // is logged, not its message.
      outcome = { status: outcome.status, errorCode: providerCodeOf(error) };
      throw error;
    } finally {
      // A cancelled operation is logged as a warning like a failed one; its code and outcome tell
      // the two apart.
      const isCancelled = outcome.errorCode === 'provider.cancelled';
      log[succeeded ? 'info' : 'warn']('provider', 'provider operation finished', {
        ...operation,
        ...outcome,
        elapsedMs: Math.round(performance.now() - begun),
        outcome: succeeded ? 'succeeded' : isCancelled ? 'cancelled' : 'failed',
      });
    }
  }

  // Not for forms. Their content type has to name the boundary between the parts, and this fixed
  // one would hide it, so the methods that send a form pass no headers of their own.
  const inJson = { 'content-type': 'application/json' };

  /** An answer that its reader refuses is a failure too. */
  const readReply = <T>(
    snapshot: Snapshot,
    path: string,
    body: object,
    { signal, maxBytes }: { signal?: AbortSignal | undefined; maxBytes?: number },
    read: (reply: unknown) => T,
  ): Promise<T> =>
    exchange(
      snapshot,
      path,
      { headers: inJson, body: JSON.stringify(body), signal },
      'Provider request failed',
      async (answer, finish) => {
        const { value, bytes } = await answer.readJson(maxBytes);
        finish({ outputBytes: bytes, replyChars: replyCharactersOf(value) });
        // A good HTTP status doesn't rule out an error described in the body, so that is looked
        // for before the reader sees the value.
        const failure = failureIn(value, snapshot.secret);
        if (failure) throw failure;
        return read(value);
      },
    );

  const readAudio = (
    snapshot: Snapshot,
    path: string,
    body: object,
    signal?: AbortSignal,
  ): Promise<Uint8Array> =>
    exchange(
      snapshot,
      path,
      { headers: { ...inJson, accept: 'audio/mpeg' }, body: JSON.stringify(body), signal },
      'Provider request failed',
      async (answer, finish) => {
        const bytes = await answer.readBytes({ tooLarge: 'Provider audio response is too large.' });
        finish({ outputBytes: bytes.length });
        return bytes;
      },
    );

  return {
    async snapshot(role) {
      // Read once and before the wait for the credential, so the selection and the profile come
      // from the same document even if the settings change meanwhile.
      const now = settings.current();
      // Realtime has no selection of its own: it uses the text profile, which must then have the
      // realtime adapter.
      const id = now.selections[role === 'realtime' ? 'text' : role];
      if (id === null)
        throw new ProviderError(
          `${role === 'realtime' ? 'Realtime' : role} provider is disabled.`,
          'provider.disabled',
        );
      const profile = findProfile(now, id);
      if (!profile)
        throw new ProviderError('Selected provider profile is invalid.', 'provider.profile.invalid');
      const secret = profile.secretRef === undefined ? undefined : await credentials.get(profile.secretRef);
      return createProviderOperationSnapshot(profile, role, secret);
    },

    json: (snapshot, path, body, options = {}) => readReply(snapshot, path, body, options, reply => reply),

    // `stream: true` is spread in last, so a body that says otherwise can't turn it off. Resolves
    // when the events have ended; their content reaches the caller through `received` alone.
    async stream(snapshot, path, body, received, signal) {
      await exchange(
        snapshot,
        path,
        { headers: inJson, body: JSON.stringify({ ...body, stream: true }), signal },
        'Provider request failed',
        async (answer, finish) => {
          if (!answer.hasBody)
            throw new ProviderError(
              `Provider request failed with HTTP ${answer.status}.`,
              'provider.request.failed',
            );
          let replyChars = 0;
          const outputBytes = await answer.readEvents(data => {
            const event = parsed(data);
            // What came before it is no answer.
            const failure = failureIn(event, snapshot.secret);
            if (failure) throw failure;
            // Events without text, such as those that only carry a role, count as nothing. Two
            // pieces "Hel" and "lo" make 3 + 2 = 5.
            replyChars += replyCharactersOf(event) ?? 0;
            received(event);
          });
          finish({ outputBytes, replyChars });
        },
      );
    },

    async transcribe(snapshot, audio, mimeType, signal) {
      const { adapter, model } = snapshot.profile;
      const { path, modelField } = vendorFor(adapter, 'stt');
      const form = new FormData();
      // The cast is for the type checker alone: a Blob part must be backed by an ArrayBuffer, and
      // the parameter's type doesn't say which buffer it has.
      const file = new Blob([audio as Uint8Array<ArrayBuffer>], { type: mimeType });
      form.append('file', file, `speech.${extensionOf(mimeType)}`);
      form.append(modelField, model);
      return exchange(
        snapshot,
        path,
        { body: form, signal },
        'Transcription failed',
        async (answer, finish) => {
          const { value: reply } = await answer.readJson(longestText);
          const text = isRecord(reply) && typeof reply.text === 'string' ? reply.text : '';
          finish({ transcriptChars: text.length });
          return text;
        },
      );
    },

    async synthesize(snapshot, text, options = {}, signal) {
      const { adapter, model } = snapshot.profile;
      if (adapter === 'system-tts') return undefined;
      // Only a missing voice falls back to the profile's. An empty string in the options is kept
      // as it is.
      const voice = options.voice ?? snapshot.profile.voice ?? '';
      const vendor = vendorFor(adapter, 'tts');
      const path = vendor.path(voice);
      const body = vendor.encode(model, text, { ...options, voice });
      const { decode, longestReply: maxBytes } = vendor;
      // With a `decode`, the vendor wraps its audio in JSON: the reply is read within the vendor's
      // own limit, and a reply that `decode` refuses fails the operation. Otherwise the body is
      // the audio itself.
      const bytes = decode
        ? await readReply(snapshot, path, body, { signal, maxBytes }, decode)
        : await readAudio(snapshot, path, body, signal);
      return { bytes, mimeType: 'audio/mpeg' };
    },

    async negotiateRealtime(snapshot, sdp, session, signal) {
      const form = new FormData();
      // The offer and the session's size are both checked before `exchange` begins, so what is
      // refused here reaches neither the network nor the log.
      form.append('sdp', validateRealtimeSdp(sdp, 'Voice realtime offer'));
      const configuration = JSON.stringify(session);
      if (Buffer.byteLength(configuration) > longestSession)
        throw new Error('Voice realtime session configuration is too large.');
      form.append('session', configuration);
      return exchange(
        snapshot,
        '/realtime/calls',
        { body: form, signal },
        'Realtime negotiation failed',
        async (answer, finish) => {
          const text = await answer.readText(longestText);
          finish({ outputBytes: Buffer.byteLength(text) });
          return validateRealtimeSdp(text, 'OpenAI realtime answer');
        },
      );
    },
  };
}

/** As it came: without its last line's end, others refuse it. */
function validateRealtimeSdp(text: string, label: string): string {
  // The first line must be exactly "v=0", ended by either kind of line break or by the end of the
  // text. "v=0\r\no=-" passes; "v=01" and a text with a blank before the "v" don't.
  const isDescription = /^v=0(\r?\n|$)/.test(text) && !text.includes('\0');
  if (!isDescription || Buffer.byteLength(text) > longestSdp)
    throw new ProviderError(`${label} is invalid.`, 'provider.response.foreign');
  return text;
}

/** What the request itself needs comes last, so no header of the user's can change it. */
function headersOf({ profile, secret }: Snapshot, own: Record<string, string> = {}): Headers {
  const headers = new Headers();
  for (const { name, value } of profile.headers ?? []) headers.set(name, value);
  if (secret) {
    const { headerName, strategy } = profile.auth ?? defaultProviderAuth(profile.adapter);
    // `set` replaces a header of the same name whatever its case, so the credential wins over one
    // that the user typed into the profile's headers. Any strategy but "bearer" sends the secret
    // bare.
    headers.set(headerName, strategy === 'bearer' ? `Bearer ${secret}` : secret);
  }
  for (const [name, value] of Object.entries({ ...headersFor(profile.adapter), ...own }))
    headers.set(name, value);
  return headers;
}

/** Voices and what stands behind a "?" may be the user's own. */
function safePath(path: string): string {
  const [plain = ''] = path.split(/[?#]/);
  // "/text-to-speech/abc?x=1" is cut at the "?" and logged as "/text-to-speech/:voice". A path
  // with other characters than those allowed below, such as a blank, becomes "/unknown".
  if (/^\/text-to-speech\/[^/]+$/.test(plain)) return '/text-to-speech/:voice';
  return /^\/[\w.:/-]*$/.test(plain) ? plain : '/unknown';
}

function extensionOf(mimeType: string): string {
  // Parameters are cut off first, or "audio/webm;codecs=mp4a" would be taken for mp4.
  // "audio/x-wav" gives "wav", and a type that matches none of the names gives "webm".
  const [type = ''] = mimeType.toLowerCase().split(';');
  return ['ogg', 'wav', 'mp4'].find(name => type.includes(name)) ?? 'webm';
}

/** How long an answer is, where it holds any text. */
function replyCharactersOf(reply: unknown): number | undefined {
  if (!isRecord(reply)) return undefined;
  const parts = Array.isArray(reply.choices)
    ? reply.choices.filter(isRecord).flatMap(choice => {
        // A whole answer has its text in `message`, a streamed piece in `delta`; where neither is
        // an object, the choice itself is searched.
        const said = [choice.message, choice.delta].find(isRecord) ?? choice;
        return [said.content, said.text];
      })
    : Array.isArray(reply.content)
      ? reply.content.filter(isRecord).map(({ text }) => text)
      : [];
  const texts = parts.filter((part): part is string => typeof part === 'string');
  // No text at all gives undefined, while an empty text gives 0. `content: 'Hi'` beside a missing
  // `text` gives 2.
  return texts.length > 0 ? texts.reduce((sum, text) => sum + text.length, 0) : undefined;
}
