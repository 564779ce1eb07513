/** A profile as it stands in the editor, and what saving it sends. */
import {
  type ProviderAdapter,
  type ProviderAuth,
  type ProviderConfigurationSaveInput,
  type ProviderHeaderPatch,
  type ProviderPreset,
  type ProviderProfileSummary,
  providerDefinition,
} from '../../../../protocol/providers';
import type { MessageKey } from '../../../../src/i18n';
import { withScheme } from './offers';
import { voiceFor } from './voices';

/**
 * Every text is a plain string, so each can sit in an input as it is, and an empty one stands for
 * "not set". What that means for the stored profile is settled by `saveInputOf`.
 */
export interface Draft {
  id: string;
  label: string;
  adapter: ProviderAdapter;
  model: string;
  /** For talking freely. Empty where the model can't. */
  realtimeModel: string;
  /** A vendor's or the desktop's own. Empty for its usual one, and where nothing speaks. */
  voice: string;
  baseUrl: string;
  /** What was typed: a stored one never comes here. */
  credential: string;
  /** Left out, the key travels as the vendor's kind has it. */
  auth?: ProviderAuth;
  headers: DraftHeader[];
}

export interface DraftHeader {
  /** Tells the rows apart. */
  key: number;
  name: string;
  /** Empty for a stored one whose value stays. */
  value: string;
  storedName?: string;
}

/**
 * One count for the whole page: a key is not used twice, even when rows go or another draft is
 * opened.
 */
let lastKey = 0;

/**
 * The key comes after the spread, so one handed in with `header` can't win over the fresh one. It
 * takes a single argument, which lets `map(newHeader)` pass an index that is ignored.
 */
export const newHeader = (header: Partial<DraftHeader> = {}): DraftHeader => ({
  name: '',
  value: '',
  ...header,
  key: ++lastKey,
});

export const draftOfTemplate = (template?: ProviderPreset): Draft => ({
  id: newProfileId(template?.id ?? 'custom'),
  label: template?.label ?? '',
  adapter: template?.adapter ?? 'openai-compatible-text',
  model: template?.model ?? '',
  realtimeModel: template?.realtimeModel ?? '',
  voice: template?.voice ?? '',
  baseUrl: template?.baseUrl ?? '',
  credential: '',
  headers: (template?.suggestedHeaders ?? []).map(newHeader),
});

/**
 * A row starts with `name` equal to `storedName` and without a value. That is the state in which
 * `headerChanges` sends nothing for it, so opening and saving a profile leaves its headers alone.
 */
export const draftOfProfile = ({
  id,
  label,
  adapter,
  model,
  realtimeModel = '',
  voice = '',
  baseUrl = '',
  auth,
  headerNames,
}: ProviderProfileSummary): Draft => ({
  id,
  label,
  adapter,
  model,
  realtimeModel,
  voice,
  baseUrl,
  credential: '',
  ...(auth && { auth }),
  headers: headerNames.map(name => newHeader({ name, storedName: name })),
});

/**
 * Gives at most 21 characters: 16 of the base, a hyphen and 4 random ones. `slice(2, 6)` skips the
 * `0.` in front, and the padding fills up short fractions: 0.5 is `0.i` in base 36, so `My Vendor`
 * would become `my-vendor-i000`.
 */
function newProfileId(base: string): string {
  const random = Math.random().toString(36).slice(2, 6).padEnd(4, '0');
  return `${base
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '-')
    .slice(0, 16)}-${random}`;
}

/**
 * The order counts: `missingIn` reports the first empty one. The names are keys of `Draft` and
 * parts of message keys at once, which is why they stay `as const`.
 */
function requiredOf({ adapter }: Draft) {
  if (!needsNetwork(adapter)) return ['id', 'label'] as const;
  const { defaultVoice, defaultRealtimeModel } = providerDefinition(adapter);
  if (defaultVoice) return ['id', 'label', 'model', 'voice', 'baseUrl'] as const;
  if (defaultRealtimeModel) return ['id', 'label', 'model', 'realtimeModel', 'baseUrl'] as const;
  return ['id', 'label', 'model', 'baseUrl'] as const;
}

/** What is still missing. All else is the host's to judge. */
export function missingIn(draft: Draft): MessageKey | undefined {
  // Blanks alone count as missing, since `saveInputOf` trims these same texts before it sends
  // them.
  const field = requiredOf(draft).find(name => draft[name].trim() === '');
  return field && `settings.providers.modal.error.${field === 'realtimeModel' ? 'model' : field}`;
}

/**
 * With `stored` it describes a change, where null tells that a field is empty now. Without it the
 * profile is new, and empty fields are left out altogether.
 */
export function saveInputOf(
  draft: Draft,
  { stored, activate = false }: { stored?: ProviderProfileSummary | undefined; activate?: boolean },
): ProviderConfigurationSaveInput {
  const { adapter, auth } = draft;
  // The names on the left follow the order of the list below. The cast is needed because `map`
  // forgets how many there are.
  const [id, label, model, voice, baseUrl, credential] = [
    draft.id,
    draft.label,
    draft.model,
    draft.voice,
    draft.baseUrl,
    draft.credential,
  ].map(text => text.trim()) as [string, string, string, string, string, string];
  const profile = { id, label, adapter, model };
  // The draft keeps this model when the adapter changes, so that switching back finds it again. It
  // is sent for the one adapter that uses it, and is null in an edit of any other.
  const realtimeModel = adapter === 'openai-realtime' ? draft.realtimeModel.trim() : '';
  // Rows left wholly blank don't count. If a stored row was blanked, it drops out here, and
  // `headerChanges` then finds its `storedName` gone and deletes it.
  const typed = draft.headers.filter(({ name, value }) => name.trim() !== '' || value.trim() !== '');
  return {
    isEditing: stored !== undefined,
    profileId: id,
    payload: stored
      ? {
          ...profile,
          realtimeModel: realtimeModel || null,
          voice: voice || null,
          baseUrl: baseUrl ? withScheme(baseUrl) : null,
          auth: auth ?? null,
          headerPatch: headerChanges(typed, stored.headerNames),
        }
      : {
          ...profile,
          ...(realtimeModel && { realtimeModel }),
          ...(voice && { voice }),
          ...(baseUrl && { baseUrl: withScheme(baseUrl) }),
          ...(auth && { auth }),
          ...(typed.length > 0 && { headers: typed.map(({ name, value }) => ({ name, value })) }),
        },
    ...(credential && { credentialValue: credential }),
    activatedRoles: activate ? [providerDefinition(adapter).role] : [],
    deactivatedRoles: [],
  };
}

/** The desktop's own voice has no address, no model and no key. */
export const needsNetwork = (adapter: ProviderAdapter): boolean =>
  providerDefinition(adapter).defaultAuth !== undefined;

/** What fits the other kind stays. */
export function withAdapter(draft: Draft, adapter: ProviderAdapter): Draft {
  // Needs the draft as it was: `voiceFor` looks the voice up among the presets of the former
  // adapter.
  const voice = voiceFor(adapter, draft);
  const realtimeModel = draft.realtimeModel || (providerDefinition(adapter).defaultRealtimeModel ?? '');
  if (needsNetwork(adapter)) return { ...draft, adapter, voice, realtimeModel };
  const { id, label } = draft;
  // `auth` isn't carried over either, because this branch doesn't spread the draft.
  const empty = { model: '', realtimeModel: '', baseUrl: '', credential: '', headers: [] };
  return { ...empty, id, label, adapter, voice };
}

/**
 * Compares by `storedName`, not by the visible name, so a renamed row is a replacement and not a
 * removal. Stored `X-A` and `X-B`, with the first renamed to `X-C` and the second taken out, give
 * a delete of `X-B`, then a replace of `X-A` by `X-C` with an empty value.
 */
function headerChanges(headers: DraftHeader[], storedNames: readonly string[]): ProviderHeaderPatch[] {
  const removed = storedNames.filter(name => !headers.some(({ storedName }) => storedName === name));
  return [
    ...removed.map(name => ({ op: 'delete' as const, name })),
    ...headers.flatMap(({ name, value, storedName }): ProviderHeaderPatch[] => {
      const header = { name: name.trim(), value: value.trim() };
      if (storedName === undefined) return [{ op: 'add', ...header }];
      // The draft never receives a stored value, so an empty one means untouched, and anything
      // typed is a change even if it equals what is stored.
      const isChanged = header.name !== storedName || header.value !== '';
      return isChanged ? [{ op: 'replace', oldName: storedName, ...header }] : [];
    }),
  ];
}
