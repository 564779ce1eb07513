/** Brings what is installed in line with what an organization wants, and touches none of it before all that is new has come. */
import type { TeamOwnership } from '../../protocol/state';
import { messageOf } from '../log';
import type { TeamPack, TeamPackItem } from './team-pack';

type ItemKey = Pick<TeamPackItem, 'type' | 'id'>;

export interface InstalledTeamItem extends ItemKey {
  ownership: TeamOwnership;
  /** A plugin that its user hasn't agreed to yet. */
  isBlocked: boolean;
}

/** Is here, and nobody sees anything of it yet. */
export interface StagedTeamItem {
  /** What was there before is back if it fails. */
  apply(): Promise<Pick<InstalledTeamItem, 'isBlocked'>>;
  /** Also after it was applied. */
  discard(): Promise<void>;
}

export interface TeamItemSteps {
  /** The organization may have changed its mind about an item that is the same as before. */
  hasOtherTerms(item: TeamPackItem): boolean;
  stage(item: TeamPackItem): Promise<StagedTeamItem>;
  remove(item: InstalledTeamItem): Promise<void>;
}

type FailureCode = 'stage_failed' | 'apply_failed' | 'remove_failed';
type Failure = { ok: false; failureCode: FailureCode; failedItemId: string; reason: string };

export type TeamReconcileResult = { ok: true; isBlocked: boolean } | Failure;

export const isSameItem = (one: ItemKey, other: ItemKey): boolean =>
  one.type === other.type && one.id === other.id;

/** The signal ends it between two steps, as a failure. */
export async function reconcileTeamPack(
  { items }: TeamPack,
  installed: readonly InstalledTeamItem[],
  steps: TeamItemSteps,
  signal: AbortSignal,
): Promise<TeamReconcileResult> {
  const staged = new Map<TeamPackItem, StagedTeamItem>();
  const findInstalled = (item: TeamPackItem) => installed.find(known => isSameItem(known, item));
  let isBlocked = false;
  let step: Pick<Failure, 'failureCode' | 'failedItemId'> | undefined;
  const begin = (failureCode: FailureCode, { id }: ItemKey) => {
    step = { failureCode, failedItemId: id };
    signal.throwIfAborted();
  };
  const explain = (error: unknown): Failure => {
    if (!step) throw error;
    return { ok: false, ...step, reason: messageOf(error) };
  };
  try {
    for (const item of items) {
      begin('stage_failed', item);
      const isSame = findInstalled(item)?.ownership.artifactVersionId === item.versionId;
      if (!isSame || steps.hasOtherTerms(item)) staged.set(item, await steps.stage(item));
    }
    let failure: Failure | undefined;
    for (const item of items) {
      begin('apply_failed', item);
      try {
        const now = (await staged.get(item)?.apply()) ?? findInstalled(item);
        if (now?.isBlocked) isBlocked = true;
      } catch (error) {
        // One plugin that can't start keeps nobody from all the others.
        failure ??= explain(error);
      }
    }
    if (failure) return failure;
    for (const item of installed.filter(known => !items.some(wanted => isSameItem(wanted, known)))) {
      begin('remove_failed', item);
      await steps.remove(item);
    }
    return { ok: true, isBlocked };
  } catch (error) {
    return explain(error);
  } finally {
    await Promise.allSettled([...staged.values()].map(item => item.discard()));
  }
}
