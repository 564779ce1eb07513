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

export interface Draft {
  id: string;
  label: string;
  adapter: ProviderAdapter;
  model: string;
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

let lastKey = 0;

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
  voice: template?.voice ?? '',
  baseUrl: template?.baseUrl ?? '',
  credential: '',
  headers: (template?.suggestedHeaders ?? []).map(newHeader),
});

export const draftOfProfile = ({
  id,
  label,
  adapter,
  model,
  voice = '',
  baseUrl = '',
  auth,
  headerNames,
}: ProviderProfileSummary): Draft => ({
  id,
  label,
  adapter,
  model,
  voice,
  baseUrl,
  credential: '',
  ...(auth && { auth }),
  headers: headerNames.map(name => newHeader({ name, storedName: name })),
});

function newProfileId(base: string): string {
  const random = Math.random().toString(36).slice(2, 6).padEnd(4, '0');
  return `${base
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '-')
    .slice(0, 16)}-${random}`;
}

const requiredOf = ({ adapter }: Draft) => {
  if (!needsNetwork(adapter)) return ['id', 'label'] as const;
  const { defaultVoice } = providerDefinition(adapter);
  return defaultVoice
    ? (['id', 'label', 'model', 'voice', 'baseUrl'] as const)
    : (['id', 'label', 'model', 'baseUrl'] as const);
};

/** What is still missing. All else is the host's to judge. */
export function missingIn(draft: Draft): MessageKey | undefined {
  const field = requiredOf(draft).find(name => draft[name].trim() === '');
  return field && `settings.providers.modal.error.${field}`;
}

export function saveInputOf(
  draft: Draft,
  { stored, activate = false }: { stored?: ProviderProfileSummary | undefined; activate?: boolean },
): ProviderConfigurationSaveInput {
  const { adapter, auth } = draft;
  const [id, label, model, voice, baseUrl, credential] = [
    draft.id,
    draft.label,
    draft.model,
    draft.voice,
    draft.baseUrl,
    draft.credential,
  ].map(text => text.trim()) as [string, string, string, string, string, string];
  const profile = { id, label, adapter, model };
  const typed = draft.headers.filter(({ name, value }) => name.trim() !== '' || value.trim() !== '');
  return {
    isEditing: stored !== undefined,
    profileId: id,
    payload: stored
      ? {
          ...profile,
          voice: voice || null,
          baseUrl: baseUrl ? withScheme(baseUrl) : null,
          auth: auth ?? null,
          headerPatch: headerChanges(typed, stored.headerNames),
        }
      : {
          ...profile,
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
  const voice = voiceFor(adapter, draft);
  if (needsNetwork(adapter)) return { ...draft, adapter, voice };
  const { id, label } = draft;
  return { id, label, adapter, voice, model: '', baseUrl: '', credential: '', headers: [] };
}

function headerChanges(headers: DraftHeader[], storedNames: readonly string[]): ProviderHeaderPatch[] {
  const removed = storedNames.filter(name => !headers.some(({ storedName }) => storedName === name));
  return [
    ...removed.map(name => ({ op: 'delete' as const, name })),
    ...headers.flatMap(({ name, value, storedName }): ProviderHeaderPatch[] => {
      const header = { name: name.trim(), value: value.trim() };
      if (storedName === undefined) return [{ op: 'add', ...header }];
      const isChanged = header.name !== storedName || header.value !== '';
      return isChanged ? [{ op: 'replace', oldName: storedName, ...header }] : [];
    }),
  ];
}
