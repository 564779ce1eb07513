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

export interface Draft {
  id: string;
  label: string;
  adapter: ProviderAdapter;
  model: string;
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
  baseUrl: template?.baseUrl ?? '',
  credential: '',
  headers: (template?.suggestedHeaders ?? []).map(newHeader),
});

export const draftOfProfile = ({
  id,
  label,
  adapter,
  model,
  baseUrl = '',
  auth,
  headerNames,
}: ProviderProfileSummary): Draft => ({
  id,
  label,
  adapter,
  model,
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

const required = ['id', 'label', 'model', 'baseUrl'] as const;

/** What is still missing. All else is the host's to judge. */
export function missingIn(draft: Draft): MessageKey | undefined {
  const field = required.find(name => draft[name].trim() === '');
  return field && `settings.providers.modal.error.${field}`;
}

export function saveInputOf(
  draft: Draft,
  { stored, activate = false }: { stored?: ProviderProfileSummary | undefined; activate?: boolean },
): ProviderConfigurationSaveInput {
  const { adapter, auth } = draft;
  const [id, label, model, baseUrl, credential] = [
    draft.id,
    draft.label,
    draft.model,
    draft.baseUrl,
    draft.credential,
  ].map(text => text.trim()) as [string, string, string, string, string];
  const profile = { id, label, adapter, model, baseUrl: withScheme(baseUrl) };
  const typed = draft.headers.filter(({ name, value }) => name.trim() !== '' || value.trim() !== '');
  return {
    isEditing: stored !== undefined,
    profileId: id,
    payload: stored
      ? { ...profile, auth: auth ?? null, headerPatch: headerChanges(typed, stored.headerNames) }
      : { ...profile, ...(auth && { auth }), headers: typed.map(({ name, value }) => ({ name, value })) },
    ...(credential && { credentialValue: credential }),
    activatedRoles: activate ? [providerDefinition(adapter).role] : [],
    deactivatedRoles: [],
  };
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
