/** What the host says of the coding agents, and what can be asked to be done to them. */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ControlCenterApi } from '../../../protocol/control-center';
import {
  type AgentSetupCommandPaths,
  type AgentSetupSnapshot,
  type CommandMode,
  type ConnectableAgent,
  connectableAgents,
} from '../../../protocol/integrations';
import { useI18n } from '../app/i18n';
import { type ScreenAction, useAction } from '../app/use-action';
import { type AgentStep, busyKeyOf, keepsHooks } from './agents';

const integrationSuccessClearMs = 3000;
const busyCheckMs = 1000;

export interface Integrations extends Pick<ScreenAction, 'busyLabel' | 'error' | 'success'> {
  /** Grows as the agents answer. */
  snapshot: AgentSetupSnapshot | undefined;
  /** Those that haven't answered yet. */
  awaited: readonly ConnectableAgent[];
  /** Something is being done to an agent, here or by someone else. */
  controlsDisabled: boolean;
  isRunning: boolean;
  /** For all agents, whichever panel it was chosen in; empty for the default pet. Absent: each keeps the one that it has. */
  chosenPet: string | undefined;
  /** What is left out stays as it is. */
  load(choice?: { pet?: string; commandMode?: CommandMode }): void;
  perform(step: Omit<AgentStep, 'labelKey'>): Promise<unknown>;
  saveCommandPath(key: keyof AgentSetupCommandPaths, path: string): Promise<unknown>;
}

export function useIntegrations(api: ControlCenterApi): Integrations {
  const { t } = useI18n();
  const [snapshot, setSnapshot] = useState<AgentSetupSnapshot>();
  const [chosenPet, setChosenPet] = useState<string>();
  const [awaited, setAwaited] = useState<readonly ConnectableAgent[]>(connectableAgents);
  const { run, showError, forgetError, ...said } = useAction(integrationSuccessClearMs);
  const isRunning = said.busyLabel !== '';

  const newest = useRef(0);
  useEffect(() => () => void newest.current++, []);

  /** Each agent by itself: the slowest needs seconds, and nobody shall wait for it. */
  const ask = useCallback(
    (petId?: string, commandMode?: CommandMode) => {
      const mine = ++newest.current;
      setAwaited(connectableAgents);
      for (const agent of connectableAgents)
        api
          .getIntegrationsState(petId, commandMode, agent)
          .then(
            answer => {
              if (mine !== newest.current) return;
              forgetError();
              setSnapshot(known => joined(known, answer));
            },
            failure => mine === newest.current && showError(failure),
          )
          .finally(() => mine === newest.current && setAwaited(left => left.filter(one => one !== agent)));
    },
    [api, showError, forgetError],
  );
  useEffect(() => ask(), [ask]);

  // Nobody tells of the end of what was begun on an earlier visit. Zed's settings are read in no time.
  useEffect(() => {
    if (!snapshot?.busy) return;
    const { commandMode } = snapshot;
    let isOver = false;
    const timer = setTimeout(async () => {
      const answer = await api.getIntegrationsState(chosenPet, commandMode, 'zed').catch(() => undefined);
      if (isOver) return;
      if (answer?.busy) setSnapshot(known => joined(known, answer));
      else ask(chosenPet, commandMode);
    }, busyCheckMs);
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [api, ask, snapshot, chosenPet]);

  const load: Integrations['load'] = ({ pet = chosenPet, commandMode = snapshot?.commandMode } = {}) => {
    setChosenPet(pet);
    ask(pet, commandMode);
  };

  const runningAction = snapshot?.runningAction;

  return {
    ...said,
    // It may have been begun on an earlier visit.
    busyLabel: said.busyLabel || (runningAction ? t(busyKeyOf(runningAction)) : ''),
    snapshot,
    awaited,
    controlsDisabled: isRunning || (snapshot?.busy ?? false),
    isRunning,
    chosenPet,
    load,
    perform: ({ actions, busyKey, connects, disconnects }) =>
      run(t(busyKey), async () => {
        let done = '';
        let isUntold = false;
        let hooksStay = false;
        for (const action of actions) {
          const answer = await api.runIntegrationAction(action, chosenPet, snapshot?.commandMode);
          setSnapshot(known => joined(known, answer));
          const { lastAction } = answer;
          if (!lastAction?.ok) {
            showError(lastAction?.message ?? '');
            return done;
          }
          done = lastAction.message;
          isUntold = answer.memoryStatus?.status === 'error';
          hooksStay = disconnects !== undefined && keepsHooks(disconnects, answer);
        }
        if (isUntold) showError(t('integrations.claude.untold'));
        if (connects) return t('integrations.connected', { name: t(`integrations.${connects}.name`) });
        if (hooksStay) return t('integrations.hooksStay');
        if (disconnects)
          return t('integrations.disconnected', { name: t(`integrations.${disconnects}.name`) });
        return done;
      }),
    saveCommandPath: (key, path) =>
      run(t('integrations.busy.savingPath'), async () => {
        await api.updateIntegrationCommandPaths({ [key]: path });
        load();
        return t('integrations.toast.pathSaved');
      }),
  };
}

/** An answer tells of one agent. What is common to all is told each time, or is no more. */
const joined = (known: AgentSetupSnapshot | undefined, answer: AgentSetupSnapshot): AgentSetupSnapshot => {
  const { selectedPetId: _, runningAction: __, lastAction: ___, ...others } = known ?? answer;
  return { ...others, ...answer };
};
