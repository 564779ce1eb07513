/** The cards: what each agent is called, how it is doing, and what one click does for it. */
import type { AgentSetupAction, AgentSetupSnapshot, ConnectableAgent } from '../../../protocol/integrations';
import type { MessageKey } from '../../../src/i18n';
import type { PillTone } from '../kit/Pill';

export type IntegrationId = ConnectableAgent | 'pi';

/** What follows at the same click, and what people are told when both are done. */
export type NextStep = { action: AgentSetupAction; doneKey: MessageKey };

export interface IntegrationCardModel {
  id: IntegrationId;
  nameKey: MessageKey;
  descriptionKey: MessageKey;
  /** Absent as long as the agent hasn't answered. */
  status?: { state: string; label: string; details: string } | undefined;
  install?: { action: AgentSetupAction; next?: NextStep; labelKey: MessageKey } | undefined;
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

export const devinHookTone = (state: string): PillTone =>
  state === 'needs_setup' ? 'blue' : statusTone(state);

export function integrationCards(snapshot: AgentSetupSnapshot): IntegrationCardModel[] {
  const { status, opencodeStatus, cursorStatus, openclawStatus, zedStatus, devinStatus } = snapshot;
  /** `next` are the hooks: without them the pet would be there, but know nothing of the work. */
  const install = (action: AgentSetupAction, isOffered: boolean | undefined, next?: NextStep) =>
    isOffered ? ({ action, next, labelKey: 'integrations.install' } as const) : undefined;
  return [
    {
      ...named('claude'),
      status,
      install: install('configure', status?.canConfigure, {
        action: 'install-hooks',
        doneKey: 'integrations.claude.connected',
      }),
    },
    {
      ...named('opencode'),
      status: opencodeStatus,
      install: install('opencode-install', opencodeStatus?.canInstall),
    },
    {
      ...named('cursor'),
      status: cursorStatus,
      install: install('cursor-install', cursorStatus?.canInstall),
    },
    {
      ...named('openclaw'),
      status: openclawStatus,
      install:
        install('openclaw-install', openclawStatus?.canInstall) ??
        (openclawStatus?.canEnable
          ? { action: 'openclaw-install', labelKey: 'integrations.enable' }
          : undefined),
    },
    { ...named('zed'), status: zedStatus, install: install('zed-install', zedStatus?.canInstall) },
    { ...named('devin'), status: devinStatus, install: install('devin-install', devinStatus?.canInstall) },
    named('pi'),
  ];
}

const named = (id: IntegrationId) => ({
  id,
  nameKey: `integrations.${id}.name` as const,
  descriptionKey: `integrations.${id}.description` as const,
});
