/** Uses everything that a plugin's code can reach, once, and looks at what its page sent for it. */
import { setImmediate as settle } from 'node:timers/promises';
import type { PluginSdk } from '@burrowly/plugin-sdk';
import { allowedReactions } from '../apps/desktop/protocol/reactions';

/**
 * One call as it left the page: the route, and the arguments in the order in which they were sent.
 */
export interface CallRecord {
  path: string;
  args: unknown[];
}

/** What the host would answer; the rest of the calls answer nothing. */
export function cannedReply(path: string, subscriptions: number): unknown {
  // Handles need these ids to go on: the file picked here has to come back as `picked-file-1` when
  // it is imported as a sound.
  const replies: Record<string, unknown> = {
    'files.pick': [{ fileId: 'picked-file-1', name: 'bell.wav', sizeBytes: 3 }],
    'pets.spawn': { petHandleId: 'spawned-pet' },
    'pet.speak': { bubbleId: 'bubble-1' },
    'ui.bubble': { bubbleId: 'bubble-1' },
    'ui.alert': { bubbleId: 'bubble-1' },
    'ui.panel': { panelId: 'panel-1' },
    'ui.delivery': { deliveryId: 'delivery-1' },
    'ui.session': { sessionId: 'session-1' },
  };
  // Looked at only for routes without a reply above. With three calls noted, `pet.onTick` gets
  // `subscription-3`, while `pet.offTick` doesn't match and gets undefined.
  const subscribes = /\.on$|Subscribe$|\.onTick$|\.onChange$|\.menuOnSelect$|\.subscribe$/.test(path);
  return replies[path] ?? (subscribes ? { subscriptionId: `subscription-${subscriptions}` } : undefined);
}

/**
 * `calls` is the very array that the host goes on filling, so it is read here while it grows.
 * `runCallback` plays the host's part in calling back into the page.
 */
type Exercise = {
  sdk: PluginSdk;
  calls: readonly CallRecord[];
  runCallback(id: string, args: unknown[]): unknown;
};

/**
 * Goes through the SDK group by group and checks a few results itself. Whether the routes are
 * complete is for the caller to compare, so a new SDK method needs a use here, or its route is
 * reported as missing.
 */
export async function exercisePublicSdk({ sdk, calls, runCallback }: Exercise): Promise<void> {
  // Compared by identity: both names have to lead to the same object.
  assertEqual(sdk.pet, sdk.pets.default, 'default pet handle is not shared');
  // The latest call counts, as a route may be sent more than once.
  const lastCall = (path: string) => calls.findLast(call => call.path === path);
  const nothing = () => {};

  const pet = sdk.pets.get('pet-1');
  const bubble = await pet.speak('hello');
  // Sends the same route for each reaction; as a set they count once.
  for (const reaction of allowedReactions) await pet.react(reaction, { showMessage: false });
  await pet.setAnimation('idle');
  await pet.setScale(1);
  await pet.setStatusReaction('working');
  await pet.moveBy({ x: 1, y: 2 });
  await pet.wander({ distance: 1 });
  await pet.moveToHome();
  await pet.moveTo({ x: 10, y: 20 });
  await pet.followCursor({ enabled: true });
  await pet.physics({ gravity: true });
  await pet.getState();
  await pet.show();
  await pet.hide();
  await pet.close();
  // The second pair of parentheses ends the subscription at once. Without it the route that
  // unsubscribes, `pet.offTick`, would never be sent.
  pet.onTick(nothing)();

  await sdk.pets.list();
  // The canned reply carries a handle id, which the two calls after it work on.
  const spawned = await sdk.pets.spawn({ petId: 'spawned' });
  await spawned.getState();
  await spawned.close();
  sdk.pets.onChange(nothing)();

  await bubble.update({ text: 'changed' });
  await bubble.dismiss();
  await bubble.pin();
  await bubble.unpin();
  bubble.onAction(nothing);
  bubble.onSubmit(nothing);
  bubble.onDismiss(nothing);
  // A bubble of its own, as the first one came from `pet.speak`.
  await (await sdk.ui.bubble({ text: 'standalone' })).dismiss();
  await (await sdk.ui.alert({ text: 'Look' })).acknowledge();
  await sdk.ui.toast({ text: 'Saved' });

  const panel = await sdk.ui.panel({ panel: 'panel' });
  await panel.show();
  await panel.hide();
  await panel.postMessage({ ready: true });
  panel.onMessage(nothing);
  await panel.close();

  const delivery = await sdk.ui.delivery({
    key: 'letter',
    courier: sdk.assets.sprite('courier'),
    title: 'A letter',
    detail: 'From a friend',
    expiresAt: Date.now() + 60_000,
  });
  await delivery.dismiss();
  delivery.onDismiss(nothing);
  await sdk.ui.remind({ key: 'tea', title: 'Reminder', text: 'Tea is ready' });
  await sdk.ui.stopReminding('tea');

  const breathing = await sdk.ui.session({
    kind: 'breathing',
    title: 'Breathe',
    patterns: [
      {
        id: 'calm',
        name: 'Calm',
        cycles: 12,
        phases: [
          { kind: 'in', seconds: 4 },
          { kind: 'out', seconds: 6 },
        ],
      },
    ],
  });
  breathing.onEvent(nothing);
  await breathing.update({ patternId: 'calm' });
  await breathing.pause();
  await breathing.resume();
  await breathing.stop();
  await breathing.close();

  sdk.ui.menu.setItems([]);
  sdk.ui.menu.onSelect(nothing)();

  await sdk.audio.play('chime');
  const [file] = await sdk.files.pick({ accept: ['wav'] });
  // The canned reply holds one file, so an empty list means that the SDK dropped it on the way.
  if (!file) throw new Error('files.pick lost the picked file');
  await file.readText();
  await file.readBytes();
  const sound = { kind: 'user-sound', id: 'bell' } as const;
  await sdk.audio.importUserSound(file, { name: 'Bell' });
  // The SDK is given the file's handle, but its id is what has to travel, as the first argument.
  const imported = lastCall('audio.importUserSound')?.args[0];
  assertEqual(imported, 'picked-file-1', 'audio.importUserSound must send the picked file id');
  await sdk.audio.forgetUserSound(sound);
  await sdk.audio.stop();

  let dropped: { files?: unknown[] } | undefined;
  // The handler only keeps the payload; it runs when `runCallback` is called below.
  const stop = sdk.events.on('pet:drop', payload => {
    dropped = payload as typeof dropped;
  });
  // `on` gives back its stop function at once and can't be awaited, so a turn of the event loop
  // passes before the call is looked up.
  await settle();
  // A function can't travel to the host, so a string id stands in its place as the second
  // argument.
  const callback = lastCall('events.on')?.args[1];
  if (typeof callback !== 'string') throw new Error('Plugin SDK callback id was not transported.');
  // The array holds the handler's arguments, here a single payload with no files. Had the handler
  // not run, `dropped` would still be undefined and its length would not equal 0.
  await runCallback(callback, [{ kind: 'files', files: [] }]);
  assertEqual(dropped?.files?.length, 0, 'callback round trip failed');
  // Only now, since the callback had to be registered while it was run.
  stop();

  await sdk.bus.publish('topic', {});
  sdk.bus.subscribe('topic', nothing)();

  // The callbacks are never run here; it is the registering that sends the routes.
  await sdk.schedule.once('once', 1, nothing);
  await sdk.schedule.every('every', 1, nothing);
  await sdk.schedule.daily('daily', '09:00', nothing);
  await sdk.schedule.cron('cron', '* * * * *', nothing);
  await sdk.schedule.at('at', new Date().toISOString(), nothing);
  await sdk.schedule.list();
  await sdk.schedule.cancel('once');
  await sdk.schedule.cancelAll();

  await sdk.storage.get('key');
  await sdk.storage.set('key', 1);
  await sdk.storage.delete('key');
  await sdk.storage.keys();
  sdk.storage.subscribe('key', nothing)();
  await sdk.config.get();
  sdk.config.onChange(nothing)();

  // Nothing is loaded from this address: the host only notes the call and answers undefined.
  const url = 'https://example.org/';
  // `as const` keeps the role a literal, which a plain string would not satisfy.
  const question = { messages: [{ role: 'user' as const, content: 'Hello' }] };
  await sdk.net.fetch(url);
  await sdk.net.stream(url, {}, nothing);
  await sdk.http.fetch(url);
  await sdk.notify.notify({ title: 'Ready', body: 'Come and see' });
  await sdk.ai.available();
  await sdk.ai.complete(question);
  await sdk.ai.stream(question, nothing);
  await sdk.secrets.get('key');
  await sdk.secrets.set('key', 'value');
  await sdk.secrets.delete('key');
  await sdk.secrets.has('key');
  await sdk.voice.speak('Hello');
  await sdk.voice.listen();
  await sdk.auth.oauth({ provider: 'google', clientId: 'client', scopes: ['profile'] });
  await sdk.auth.refresh('google');
  await sdk.auth.signOut('google');
  await sdk.files.save({ suggestedName: 'notes.txt', data: 'notes' });
  await sdk.system.info();
  await sdk.system.metrics();
  await sdk.system.openExternal(url);
  await sdk.system.readClipboardText();
  await sdk.system.writeClipboardText('text');
  await sdk.commands.register({ id: 'wave', title: 'Wave' }, nothing);
  await sdk.commands.unregister('wave');
  await sdk.status.set({ text: 'Ready', tone: 'info' });
  await sdk.status.clear();
  const capability = { id: 'wave', description: 'Waves', inputSchema: { type: 'object' } };
  await sdk.assistant.registerCapability(capability, () => ({}));
  await sdk.assistant.unregisterCapability('wave');

  // Logging isn't awaited; the turn at the end leaves room for it.
  for (const level of ['debug', 'info', 'warn', 'error'] as const) sdk.log[level]('line');

  for (const kind of ['icon', 'image', 'svg', 'sprite', 'sound'] as const)
    assertEqual(sdk.assets[kind]('name').kind, kind, `${kind} asset constructor drifted`);
  // These are the fixed answers of the host's `callNow`, so they show that the value came through
  // the synchronous line. Reading them also puts both routes on the list of sync calls.
  assertEqual(sdk.t('hello'), 'translated', 'i18n.t drifted');
  assertEqual(sdk.locale, 'en', 'i18n.locale drifted');
  // Calls that nobody awaited, such as the ends of subscriptions, get one more turn before the
  // caller compares the lists.
  await settle();
}

/**
 * Order and repeats don't count. Seen `a, a, b` against wanted `b, c` throws with missing `c` and
 * extra `a`.
 */
export function assertSetEqual(label: string, observed: Iterable<string>, expected: Iterable<string>): void {
  const [seen, wanted] = [new Set(observed), new Set(expected)];
  // Sorted, so that the message is the same whatever the order of the calls; an empty result reads
  // `none`.
  const without = (names: Set<string>, others: Set<string>) =>
    [...names]
      .filter(name => !others.has(name))
      .sort()
      .join(', ') || 'none';
  const [missing, extra] = [without(wanted, seen), without(seen, wanted)];
  if (missing !== 'none' || extra !== 'none')
    throw new Error(`${label} drift. Missing: ${missing}; extra: ${extra}.`);
}

/**
 * Strict equality, so objects have to be the same one and not merely alike.
 */
export function assertEqual(actual: unknown, expected: unknown, message: string): void {
  if (actual !== expected)
    throw new Error(`${message}. Expected ${String(expected)}, got ${String(actual)}.`);
}
