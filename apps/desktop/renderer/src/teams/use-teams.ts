/** What the program says of the organization that this computer belongs to, and what its user does about it. */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { PetSpriteLayout } from '../../../protocol/atlas';
import type { ControlCenterApi } from '../../../protocol/control-center';
import type { SafePluginRecord } from '../../../protocol/plugins';
import type { TeamPluginEntry, TeamsSnapshot } from '../../../protocol/teams';
import { messageOf } from '../app/api';
import { useI18n } from '../app/i18n';
import { type ScreenAction, useAction } from '../app/use-action';
import { useLatest } from '../app/use-latest';

/** Beside the snapshot, what shows its pets and plugins as they are. */
interface Known {
  snapshot: TeamsSnapshot;
  layouts: ReadonlyMap<string, PetSpriteLayout>;
  plugins: ReadonlyMap<string, SafePluginRecord>;
}

/** What runs, and on which plugin. */
export type TeamAction = 'enroll' | 'refresh' | 'sync' | 'leave' | `approve ${string}` | `switch ${string}`;

export interface Teams extends Pick<ScreenAction, 'error' | 'success'> {
  /** Unknown until the program has started its plugins. */
  known: Known | undefined;
  load(): Promise<void>;
  /** Nothing else may start meanwhile. */
  running: TeamAction | '';
  /** Answers whether it went well, as all of these do. */
  enroll(displayName: string): Promise<boolean>;
  /** Looks whether the invitation can be used, or whether there is one. */
  refresh(): Promise<boolean>;
  discardInvitation(): Promise<boolean>;
  sync(): Promise<boolean>;
  approve(plugin: TeamPluginEntry): Promise<boolean>;
  setEnabled(plugin: TeamPluginEntry, enabled: boolean): Promise<boolean>;
  leave(): Promise<boolean>;
  /** Opens the page that tells of organizations. */
  explore(): Promise<void>;
  nameOf(plugin: TeamPluginEntry): string;
}

const successShownMs = 3500;
/** Put into words when it is shown: the screen may hear of it before it has any. */
const notFree = 'teams.invitation.notFree';

/** An invitation may have called the user to the screen. */
export function useTeams(api: ControlCenterApi, isCalled: boolean): Teams {
  const { t } = useI18n();
  const [known, setKnown] = useState<Known>();
  const { busyLabel, run, showError, forgetError, ...said } = useAction(successShownMs);
  const latest = useLatest();
  const hasNewInvitation = useRef(isCalled);

  const load = useCallback(
    () =>
      latest(
        lookUp(api),
        next => {
          setKnown(next);
          const { enrolled, pendingEnrollment } = next.snapshot;
          if (hasNewInvitation.current && enrolled && pendingEnrollment) showError(notFree);
          hasNewInvitation.current = false;
        },
        showError,
      ),
    [api, latest, showError],
  );
  useEffect(() => {
    load();
    const stops = [
      // One has come, or more is known of it.
      api.onRouteChange(({ route }) => {
        if (route !== 'teams') return;
        hasNewInvitation.current = true;
        forgetError();
        load();
      }),
      // The organization has changed something by itself.
      api.onDashboardRefresh(load),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [api, load, forgetError]);

  const hasTrouble = known?.snapshot.lastError !== undefined;
  useEffect(() => {
    if (!hasTrouble) return;
    // By the time that somebody looks, the network may be back, or the keyring open.
    const tryAgain = () => void api.syncTeamsNow().then(load, () => {});
    tryAgain();
    addEventListener('focus', tryAgain);
    return () => removeEventListener('focus', tryAgain);
  }, [hasTrouble, api, load]);

  const nameOf = ({ id }: TeamPluginEntry) => known?.plugins.get(id)?.name?.trim() || id;

  /** `done` says what happened, if there is something to say. */
  async function perform(
    action: TeamAction,
    ask: () => Promise<TeamsSnapshot>,
    done: (snapshot: TeamsSnapshot) => string = () => '',
  ): Promise<boolean> {
    const wentWell = await run(action, async () => {
      const snapshot = await ask();
      if (!isTeamsSnapshot(snapshot)) throw new Error(t('teams.invalidSnapshot'));
      const next = await lookUp(api, snapshot);
      latest(Promise.resolve(next), setKnown, showError);
      return done(snapshot);
    });
    // It may have come some way.
    if (!wentWell) load();
    return wentWell;
  }

  /** What the screen tells of a failure in its own place needn't be said twice. */
  const syncUnlessTold = () =>
    api.syncTeamsNow().catch(async failure => {
      const snapshot = await api.getTeamsSnapshot();
      if (!snapshot.lastError) throw failure;
      return snapshot;
    });

  /** The dialog hides what the screen tells in its own place. */
  const leaveOrSayWhy = () =>
    api.leaveTeams().catch(async failure => {
      const { lastError } = await api.getTeamsSnapshot();
      throw lastError === 'leave_failed' ? new Error(t('teams.issue.leave.text')) : failure;
    });

  return {
    ...said,
    error:
      said.error === notFree
        ? t(notFree, { organization: known?.snapshot.organizationName ?? '' })
        : said.error,
    known,
    load() {
      forgetError();
      return load();
    },
    running: busyLabel as TeamAction | '',
    enroll: displayName =>
      perform(
        'enroll',
        () => api.submitTeamsEnrollment(displayName),
        ({ organizationName, organizationId }) =>
          t('teams.done.enrolled', { organization: organizationName ?? organizationId ?? '' }),
      ),
    async refresh() {
      const wasInvited = known?.snapshot.pendingEnrollment;
      return perform('refresh', api.syncTeamsNow, ({ enrolled, pendingEnrollment }) => {
        if (wasInvited && !enrolled && !pendingEnrollment) showError(t('teams.invitation.gone'));
        return '';
      });
    },
    discardInvitation: () => perform('leave', api.leaveTeams, () => t('teams.done.discarded')),
    sync: () => perform('sync', syncUnlessTold, ({ lastError }) => (lastError ? '' : t('teams.done.synced'))),
    approve: plugin =>
      perform(
        `approve ${plugin.id}`,
        () => api.approveTeamPluginPermissions(plugin.id, plugin.approvalToken ?? ''),
        ({ teamPlugins }) => {
          const isActive = teamPlugins.some(({ id, enabled }) => id === plugin.id && enabled);
          return t(isActive ? 'teams.done.approvedActive' : 'teams.done.approved', { name: nameOf(plugin) });
        },
      ),
    setEnabled: (plugin, enabled) =>
      perform(
        `switch ${plugin.id}`,
        () => api.setTeamPluginEnabled(plugin.id, enabled),
        () => t(enabled ? 'teams.done.enabled' : 'teams.done.disabled', { name: nameOf(plugin) }),
      ),
    async explore() {
      forgetError();
      await api.openOrganizationsPage().catch(showError);
    },
    leave: () => perform('leave', leaveOrSayWhy, () => t('teams.done.left')),
    nameOf,
  };
}

async function lookUp(api: ControlCenterApi, answered?: TeamsSnapshot): Promise<Known> {
  const snapshot = answered ?? (await api.getTeamsSnapshot());
  const [layouts, plugins] = await Promise.all([
    api
      .getPetsState()
      .then(
        ({ pets }) =>
          new Map(
            pets.installed.flatMap(({ id, spriteLayout }) =>
              spriteLayout ? [[id, spriteLayout] as const] : [],
            ),
          ),
        failed('pet-layouts-failed'),
      ),
    api
      .getPluginsSnapshot()
      .then(
        ({ plugins }) => new Map(plugins.map(plugin => [plugin.id, plugin])),
        failed('plugin-presentations-failed'),
      ),
  ]);
  return { snapshot, layouts, plugins };
}

/** Pets and plugins show all the same, only plainer. */
const failed = (event: string) => (failure: unknown) => {
  console.error(`[ControlCenterTeams] ${JSON.stringify({ event, error: messageOf(failure) })}`);
  return new Map<string, never>();
};

/** Of what the screen would stumble over. */
const isTeamsSnapshot = (answer: TeamsSnapshot | undefined): answer is TeamsSnapshot =>
  typeof answer?.enrolled === 'boolean' &&
  typeof answer.pendingEnrollment === 'boolean' &&
  Array.isArray(answer.teamPets) &&
  Array.isArray(answer.teamPlugins);
