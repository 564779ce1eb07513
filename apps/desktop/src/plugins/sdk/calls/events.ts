/** What a plugin hears of the desktop and its pets. */
import type { PluginEventName } from '@burrowly/plugin-sdk';
import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asRecord, asText, check } from '../reading';

/**
 * The `Record` type makes the compiler demand an entry for every event name, so the list can't
 * fall behind the SDK's type.
 */
const eventNames: Record<PluginEventName, true> = {
  'pet:clicked': true,
  'pet:doubleClicked': true,
  'pet:dragStart': true,
  'pet:dragEnd': true,
  'pet:hover': true,
  'pet:drop': true,
  'idle:enter': true,
  'idle:exit': true,
  'agent:activity': true,
  'config:changed': true,
  'screen:locked': true,
  'screen:unlocked': true,
  'power:battery-low': true,
  'power:charging': true,
  'display:changed': true,
  online: true,
  offline: true,
  'day:partChanged': true,
};

/**
 * Subscriptions and the ids of picked files live in the plugin's shared `state`, not here, so
 * other calls of the same plugin see them.
 */
export function createEventCalls({
  needs,
  host,
  listenerOf,
  state,
}: PluginSdkContext): PluginSdkCalls<'events'> {
  const { subscriptions, pickedFiles } = state;

  /** What is dropped on a pet, the plugin may read. */
  function noteDroppedFiles(payload: unknown): void {
    // Payloads of an unexpected shape add nothing: without a list there is nothing to walk, and
    // entries without a text id are skipped.
    const { files } = asRecord(payload);
    for (const file of Array.isArray(files) ? files : []) {
      const { fileId } = asRecord(file);
      if (typeof fileId === 'string') pickedFiles.add(fileId);
    }
  }

  return {
    'events.on'(event, listener) {
      needs('events');
      const name = asText(event);
      // `hasOwn` rather than `in`, which would also accept inherited names such as `toString`.
      check(Object.hasOwn(eventNames, name), `Unknown plugin event: ${name}`);
      // Dropped files need a permission on top of the one for events.
      if (name === 'pet:drop') needs('pet:drop');
      const tell = listenerOf(listener);
      return subscriptions.add('event', () =>
        host.events.subscribe(name, payload => {
          // The ids must be noted before the listener is told, as it may ask for the files at
          // once.
          if (name === 'pet:drop') noteDroppedFiles(payload);
          void tell(payload);
        }),
      );
    },
    'events.off'(subscription) {
      needs();
      subscriptions.end(subscription);
    },
  };
}
