/** Plugins without code: timers that make the default pet speak or react. */
import timers from 'node:timers/promises';
import { validateReaction, validateSayMessage } from '@burrowly/client';
import type { PluginPermission } from '../../../protocol/plugins';
import {
  type ConfigReference,
  type DeclarativePluginManifest,
  leastTimerMinutes,
  type PluginAction,
  type PluginTimerTrigger,
  resolvePluginNumericConfig,
  resolvePluginStringConfig,
} from '../package';
import type { Activation } from './activation';
import type { PluginPetApi } from './pet-api';

/**
 * Ready to run: texts, reactions and approvals were checked in compiling. The actions return
 * nothing, so whoever calls them can't wait for the pet.
 */
export interface CompiledPluginTimer {
  intervalMs: number;
  actions: ((pet: PluginPetApi, plugin: Pick<Activation, 'signal'>) => void)[];
}

/** Reads the settings once: new ones count from the plugin's next start. */
export function compileTimers(
  manifest: DeclarativePluginManifest,
  { record, config }: Pick<Activation, 'record' | 'config'>,
): CompiledPluginTimer[] {
  // Throws at the first right that is missing, so a plugin gets all of its timers or none.
  function requireApproval(permission: PluginPermission, name: string): void {
    if (!record.approvedPermissions.includes(permission))
      throw new Error(`Plugin ${name} permission is not approved.`);
  }

  function minutesOf({ everyMinutes }: PluginTimerTrigger, index: number): number {
    const minutes =
      typeof everyMinutes === 'number'
        ? everyMinutes
        : resolvePluginNumericConfig(manifest, config, everyMinutes.config, { min: leastTimerMinutes });
    // Numbers written in the manifest and those from the settings both pass here; 7.5 is refused
    // even though it is large enough.
    if (Number.isInteger(minutes) && minutes >= leastTimerMinutes) return minutes;
    throw new Error(
      `Plugin timer interval for trigger ${index} must be an integer of at least ${leastTimerMinutes} minutes.`,
    );
  }

  const textOf = (value: string | ConfigReference, type: 'text' | 'select') =>
    typeof value === 'string' ? value : resolvePluginStringConfig(manifest, config, value.config, type);

  // Gives undefined for an action that isn't a reaction and for none at all, as when the first
  // action looks at the one before it.
  const reactionOf = (action: PluginAction | undefined) =>
    action?.type === 'pet.react' ? validateReaction(textOf(action.reaction, 'select')) : undefined;

  function compile(
    action: PluginAction,
    at: number,
    actions: readonly PluginAction[],
  ): CompiledPluginTimer['actions'][number] {
    if (action.type === 'pet.speak') {
      requireApproval('pet:speak', 'speak');
      const message = validateSayMessage(textOf(action.message, 'text'));
      // The words would end it before anybody has seen it.
      const reaction = reactionOf(actions[at - 1]);
      // Without a reaction the key is left out altogether, rather than set to undefined.
      return (pet, { signal }) => pet.speak(message, { signal, ...(reaction && { reaction }) });
    }
    requireApproval('pet:reaction', 'reaction');
    const reaction = validateReaction(textOf(action.reaction, 'select'));
    return (pet, { signal }) => pet.react(reaction, { signal });
  }

  return manifest.triggers.map((trigger, index) => {
    requireApproval('timer', 'timer');
    // Seven minutes become 420,000 ms. The map also hands compile the index and the whole list,
    // which is how words find the reaction just before them.
    return { intervalMs: minutesOf(trigger, index) * 60_000, actions: trigger.actions.map(compile) };
  });
}

/** Ends with the plugin. Each run begins one interval after the one before has ended. */
export async function runTimer(
  { intervalMs, actions }: CompiledPluginTimer,
  { signal, tell }: Pick<Activation, 'signal' | 'tell'>,
  pet: PluginPetApi,
): Promise<void> {
  const runtime = 'declarative';
  try {
    for (;;) {
      tell('debug', 'plugin declarative schedule created', { runtime, durationMs: intervalMs });
      // The wait comes first, so nothing happens right at the plugin's start.
      await wait(intervalMs, signal);
      tell('debug', 'plugin declarative schedule fired', { runtime });
      // Each action is started without waiting for the one before to finish.
      for (const act of actions) act(pet, { signal });
    }
  } catch (error) {
    // Stopping the plugin makes the wait reject, and that is the ordinary way out of the endless
    // loop. A failure while the plugin still runs goes on to the caller.
    if (!signal.aborted) throw error;
  }
}

/** The system's timers reach 24.8 days, and one that is set to more rings at once. */
const longestDelayMs = 2 ** 31 - 1;

async function wait(delayMs: number, signal: AbortSignal): Promise<void> {
  // Long delays are waited for in pieces: 30 days, or 2,592,000,000 ms, take one of 2,147,483,647
  // and one of 444,516,353. With ref off, a waiting timer doesn't keep the process alive; an abort
  // ends whichever piece is running.
  for (let left = delayMs; left > 0; left -= longestDelayMs)
    await timers.setTimeout(Math.min(left, longestDelayMs), undefined, { signal, ref: false });
}
