/** The cards: what each agent is called, how it is doing, and what one click does for it. */
import {
  type AgentSetupAction,
  type AgentSetupSnapshot,
  type ConnectableAgent,
  connectableAgents,
} from '../../../protocol/integrations';
import type { MessageKey } from '../../../src/i18n';
import type { PillTone } from '../kit/Pill';

export type IntegrationId = ConnectableAgent | 'pi';

/** What one click does for an agent. Later actions follow when the ones before them have succeeded. */
export interface AgentStep {
  actions: readonly AgentSetupAction[];
  labelKey: MessageKey;
  busyKey: MessageKey;
  /** The agent that is connected afterwards. People are told so, instead of what each action says. */
  connects?: ConnectableAgent;
  /** The same for one that is no longer. */
  disconnects?: ConnectableAgent;
}

export interface AgentStatus {
  state: string;
  label: string;
  details: string;
  petId?: string;
  /** What stands there is the user's own, and none of our versions'. */
  isCustom?: boolean;
  canInstall?: boolean;
  canEnable?: boolean;
  canUpdate?: boolean;
}

export interface IntegrationCardModel {
  id: IntegrationId;
  nameKey: MessageKey;
  descriptionKey: MessageKey;
  /** Absent as long as the agent hasn't answered. */
  status?: AgentStatus | undefined;
  next?: AgentStep | undefined;
}

/** Without an entry: slate. */
const tones: Record<string, PillTone> = {
  configured: 'green',
  needs_setup: 'blue',
  needs_update: 'orange',
  disabled: 'orange',
  conflict: 'red',
  error: 'red',
  'installed-enabled': 'green',
  'installed-disabled': 'yellow',
  'not-installed': 'blue',
  indeterminate: 'orange',
  invalid: 'red',
};

export const statusTone = (state: string): PillTone => tones[state] ?? 'slate';

export const toneOf = (status: AgentStatus): PillTone =>
  statusTone(isOutdated(status) ? 'needs_update' : status.state);

export const devinHookTone = (state: string): PillTone =>
  state === 'needs_setup' ? 'blue' : statusTone(state);

export function statusOf(id: ConnectableAgent, snapshot: AgentSetupSnapshot): AgentStatus | undefined {
  const { status } = snapshot;
  if (id !== 'claude') return snapshot[`${id}Status`];
  if (!status) return undefined;
  const { present, isOurs } = status.burrowlyEntry;
  return { ...status, isCustom: present && !isOurs, canInstall: status.canConfigure };
}

export const integrationCards = (snapshot: AgentSetupSnapshot): IntegrationCardModel[] => [
  ...connectableAgents.map(id => ({
    ...named(id),
    status: statusOf(id, snapshot),
    next: findNextStep(id, snapshot),
  })),
  named('pi'),
];

const named = (id: IntegrationId) => ({
  id,
  nameKey: `integrations.${id}.name` as const,
  descriptionKey: `integrations.${id}.description` as const,
});

/** Whether another pet is chosen than the agent has. */
export const isPetChanged = ({ state, isCustom, petId = '' }: AgentStatus, chosenPet: string | undefined) =>
  /^(?:configured|needs_update)$/.test(state) && !isCustom && chosenPet !== undefined && chosenPet !== petId;

/** The same on an agent's card and in its panel, where the chosen pet counts as well. */
export function findNextStep(
  id: ConnectableAgent,
  snapshot: AgentSetupSnapshot,
  chosenPet?: string,
): AgentStep | undefined {
  const status = statusOf(id, snapshot);
  if (!status) return undefined;
  const { install, update } = setups[id];
  const isOtherPet = isPetChanged(status, chosenPet);
  if (isOutdated(status) || isOtherPet) {
    const hooksAlone = id === 'claude' && !isOtherPet && !snapshot.status?.canReplace;
    const actions = hooksAlone ? withHooks : update;
    return { actions, labelKey: 'integrations.update', busyKey: 'integrations.busy.updating', connects: id };
  }
  if (!status.canInstall && !status.canEnable) return undefined;
  const labelKey = status.canInstall ? 'integrations.install' : 'integrations.enable';
  return { actions: install, labelKey, busyKey: 'integrations.busy.installing', connects: id };
}

/** Whether an agent without its MCP entry still tells the pet of its work. */
export function keepsHooks(id: ConnectableAgent, snapshot: AgentSetupSnapshot): boolean {
  if (statusOf(id, snapshot)?.state !== 'needs_setup') return false;
  if (id === 'claude') return /^(?:installed|needs_update)$/.test(snapshot.hookStatus?.status ?? '');
  return id === 'devin' && snapshot.devinStatus?.hooks.canRemove === true;
}

/** For what was begun elsewhere. */
export function busyKeyOf(action: AgentSetupAction): MessageKey {
  if (/remove|uninstall/.test(action)) return 'integrations.busy.removing';
  return /update|replace/.test(action) ? 'integrations.busy.updating' : 'integrations.busy.installing';
}

const isOutdated = ({ state, canUpdate }: AgentStatus): boolean =>
  state === 'needs_update' || (state === 'installed-enabled' && canUpdate === true);

/** Without them Claude Code's pet would be there, but know nothing of the work. */
const withHooks = ['install-hooks'] as const;

interface AgentSetup {
  install: readonly AgentSetupAction[];
  update: readonly AgentSetupAction[];
}

const setups: Record<ConnectableAgent, AgentSetup> = {
  claude: {
    install: ['configure', ...withHooks],
    update: ['replace', ...withHooks],
  },
  opencode: { install: ['opencode-install'], update: ['opencode-install'] },
  cursor: { install: ['cursor-install'], update: ['cursor-replace'] },
  openclaw: { install: ['openclaw-install'], update: ['openclaw-update'] },
  zed: { install: ['zed-install'], update: ['zed-replace'] },
  devin: { install: ['devin-install'], update: ['devin-replace'] },
};
