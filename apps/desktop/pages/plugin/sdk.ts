/** The SDK as a plugin meets it, in its page's own world. Nothing is judged here: that is the host's. */
import type {
  PluginAlertHandle,
  PluginAssetRef,
  PluginBubbleHandle,
  PluginDeliveryHandle,
  PluginDroppedFile,
  PluginFileHandle,
  PluginPetHandle,
  PluginSdk,
  PluginSdkPanelHandle,
  PluginSessionHandle,
} from '@burrowly/plugin-sdk';
import type {
  PluginSdkCallbackId,
  PluginSdkErrorEnvelope,
  PluginSdkSyncRoute,
  pluginSdkPreloadAsyncRoutes,
} from '../../protocol/plugin-sdk';
import { mostEntries, normalizeForIpc, toStoredText } from './normalize';

/**
 * Taken from the protocol's own list, so a misspelt route doesn't compile.
 */
type Route = (typeof pluginSdkPreloadAsyncRoutes)[number];

/** Carries calls to the host. */
export interface PluginLine {
  /**
   * A refusal may come as an ordinary answer with an error envelope in it, which `unwrapSdkResult`
   * turns into a throw.
   */
  call(route: Route, args: unknown[]): Promise<unknown>;
  /** Answers at once, while the page stands still. */
  callNow(route: PluginSdkSyncRoute, args: unknown[]): unknown;
}

export interface PluginPageSdk {
  sdk: PluginSdk;
  /** The host's way to the functions that the plugin has handed over. */
  runCallback(id: PluginSdkCallbackId, args: unknown): Promise<unknown>;
}

/**
 * Builds the SDK from a few helpers: `direct` for plain requests, `listen` and `subscribe` for
 * events, and a handle maker for each thing the host creates. Callbacks, their counter and the
 * routes already warned about belong to this one SDK. Building it sends nothing, and a missing
 * line shows only when something is called.
 */
export function createPluginSdk(line: PluginLine | undefined): PluginPageSdk {
  // Functions can't travel, so they stay here and only their ids go to the host, which comes back
  // with an id through `runCallback`.
  const callbacks = new Map<PluginSdkCallbackId, (...args: unknown[]) => unknown>();
  // Only counts up, so a late call for a forgotten id finds nothing rather than somebody else's
  // function.
  let lastCallback = 0;

  function registerCallback(callback: unknown): PluginSdkCallbackId | undefined {
    // The host then gets undefined in the id's place and can judge that itself.
    if (typeof callback !== 'function') return undefined;
    const id = `cb-${++lastCallback}`;
    callbacks.set(id, callback as (...args: unknown[]) => unknown);
    return id;
  }

  function connected(): PluginLine {
    if (!line) throw new Error('Burrowly plugin SDK is unavailable.');
    return line;
  }

  const cutRoutes = new Set<Route>();
  /** Once is enough for the plugin's author, whom it would puzzle otherwise. */
  function tellCut(route: Route): void {
    // One call can be cut in several places, and each of them ends up here.
    if (cutRoutes.has(route)) return;
    cutRoutes.add(route);
    const message = `${route} got only the first ${mostEntries} entries of a longer list or record.`;
    // Nobody waits for the warning, so its failure must not become an unhandled rejection.
    call('log.warn', message).catch(() => {});
  }

  /** Answers whatever the caller says that the host answers. */
  async function call(route: Route, ...args: unknown[]): Promise<never> {
    // Must be made before the first `await`, while the plugin's own lines are still on the stack.
    // `placeIn` reads them if the host refuses.
    const here = new Error();
    // The arguments are normalized as one list, so they share one budget of values and size, and
    // the list itself is depth 0. What is too large throws here and rejects the call before
    // anything is sent.
    const answer = await connected().call(route, normalizeForIpc(args, () => tellCut(route)) as unknown[]);
    return unwrapSdkResult(answer, here) as never;
  }
  const callNow = (route: PluginSdkSyncRoute, ...args: unknown[]) =>
    unwrapSdkResult(connected().callNow(route, normalizeForIpc(args) as unknown[])) as string;

  // What is in `first` goes ahead of the plugin's arguments: `update(x)` on bubble `b1` sends
  // `ui.bubbleUpdate` with `b1` and `x`.
  const direct =
    (route: Route, ...first: unknown[]) =>
    (...args: unknown[]) =>
      call(route, ...first, ...args);

  /** Nobody waits for it, and whoever isn't heard is never called. */
  const listen =
    (route: Route, ...first: unknown[]) =>
    (listener: unknown): void => {
      call(route, ...first, registerCallback(listener)).catch(() => {});
    };

  // Hands back the function that ends the subscription at once, though the host's id for it comes
  // only with the reply. On the way to the host `first` goes before the callback id: a bus topic
  // is sent as `topic`, `cb-1`.
  function subscribe(on: Route, off: Route, listener: unknown, ...first: unknown[]): () => void {
    const callback = registerCallback(listener);
    // A refusal becomes undefined, in which no id is found, so nothing is unsubscribed later.
    const subscribed = call(on, ...first, callback).catch(() => undefined);
    return () => {
      // Done right away, so events that still arrive before the host has unsubscribed reach
      // nobody.
      if (callback) callbacks.delete(callback);
      // Waiting for the reply lets a subscription be ended even before the host has confirmed it.
      subscribed.then(reply => {
        const id = memberOf(reply, 'subscriptionId');
        if (id) call(off, id).catch(() => {});
      });
    };
  }

  // What the host has made is known by its id.

  function petHandle(pet: unknown): PluginPetHandle {
    // Asks the host nothing, so having a handle doesn't prove that there is such a pet. The
    // methods send `pet` as it was given, and only `id` is made text.
    return {
      id: String(pet),
      speak: async bubble => bubbleHandle(await call('pet.speak', pet, bubble)),
      react: direct('pet.react', pet),
      setAnimation: direct('pet.setAnimation', pet),
      setScale: direct('pet.setScale', pet),
      setStatusReaction: direct('pet.setStatusReaction', pet),
      moveBy: direct('pet.moveBy', pet),
      wander: direct('pet.wander', pet),
      moveToHome: direct('pet.moveToHome', pet),
      moveTo: direct('pet.moveTo', pet),
      followCursor: direct('pet.followCursor', pet),
      physics: direct('pet.physics', pet),
      onTick: listener => subscribe('pet.onTick', 'pet.offTick', listener, pet),
      getState: direct('pet.getState', pet),
      show: direct('pet.show', pet),
      hide: direct('pet.hide', pet),
      close: direct('pet.close', pet),
    };
  }

  // The three listeners share one route and differ in the word after the id.
  function bubbleHandle(reply: unknown): PluginBubbleHandle {
    const id = memberOf(reply, 'bubbleId');
    return {
      id: String(id),
      update: direct('ui.bubbleUpdate', id),
      dismiss: direct('ui.bubbleDismiss', id),
      pin: direct('ui.bubblePin', id),
      unpin: direct('ui.bubbleUnpin', id),
      onAction: listen('ui.bubbleSubscribe', id, 'action'),
      onSubmit: listen('ui.bubbleSubscribe', id, 'submit'),
      onDismiss: listen('ui.bubbleSubscribe', id, 'dismiss'),
    };
  }

  function alertHandle(reply: unknown): PluginAlertHandle {
    const bubble = bubbleHandle(reply);
    // Acknowledging is the same function as dismissing and sends `ui.bubbleDismiss`.
    return { ...bubble, acknowledge: bubble.dismiss };
  }

  function panelHandle(reply: unknown): PluginSdkPanelHandle {
    const id = memberOf(reply, 'panelId');
    return {
      id: String(id),
      show: direct('ui.panelShow', id),
      hide: direct('ui.panelHide', id),
      postMessage: direct('ui.panelPost', id),
      onMessage: listen('ui.panelOnMessage', id),
      close: direct('ui.panelClose', id),
    };
  }

  function deliveryHandle(reply: unknown): PluginDeliveryHandle {
    const id = memberOf(reply, 'deliveryId');
    // The id isn't shown to the plugin; it lives on only in these two functions.
    return { dismiss: direct('ui.deliveryDismiss', id), onDismiss: listen('ui.deliverySubscribe', id) };
  }

  function sessionHandle(reply: unknown): PluginSessionHandle {
    const id = memberOf(reply, 'sessionId');
    return {
      id: String(id),
      update: direct('ui.sessionUpdate', id),
      pause: direct('ui.sessionPause', id),
      resume: direct('ui.sessionResume', id),
      stop: direct('ui.sessionStop', id),
      close: direct('ui.sessionClose', id),
      onEvent: listen('ui.sessionSubscribe', id),
    };
  }

  // Event payloads arrive as plain data, so the reading function is added on this side and holds
  // the file id.
  function droppedFile(file: unknown): PluginDroppedFile {
    return {
      name: String(memberOf(file, 'name')),
      sizeBytes: Number(memberOf(file, 'sizeBytes')),
      readText: () => call('files.read', memberOf(file, 'fileId'), 'text'),
    };
  }

  function pickedFile(file: unknown): PluginFileHandle {
    const fileId = memberOf(file, 'fileId');
    // Unlike a dropped file it shows its `fileId`, by which `audio.importUserSound` recognizes
    // such a handle.
    return {
      ...droppedFile(file),
      fileId: String(fileId),
      readBytes: () => call('files.read', fileId, 'bytes'),
    };
  }

  function withDroppedFiles(payload: unknown): unknown {
    const files = memberOf(payload, 'files');
    // Copies the payload rather than changing it. One without a list of files goes on as it is.
    return Array.isArray(files) ? { ...(payload as object), files: files.map(droppedFile) } : payload;
  }

  // Shares the callbacks above, so `runCallback` finds capability handlers like any others.
  const capabilities = createCapabilities(call, registerCallback, id => callbacks.delete(id));
  // `daily('tea', '16:00', run)` sends `tea`, `16:00` and the id of `run`.
  const scheduled = (route: Route) => (id: unknown, when: unknown, callback: unknown) =>
    call(route, id, when, registerCallback(callback));
  // Only names an asset, without asking whether it exists.
  const asset = (kind: PluginAssetRef['kind']) => (name: string) => ({ kind, name: String(name) });
  const pet = petHandle('default');

  // `call` is typed as `Promise<never>`, which fits any promise declared here. So the compiler
  // sees that no member is missing, but not whether a route suits its member or an answer its
  // type.
  const sdk: PluginSdk = {
    pet,
    pets: {
      default: pet,
      list: direct('pets.list'),
      get: petHandle,
      spawn: async spec => petHandle(memberOf(await call('pets.spawn', spec), 'petHandleId')),
      onChange: listener => subscribe('pets.onChange', 'pets.offChange', listener),
    },
    ui: {
      bubble: async bubble => bubbleHandle(await call('ui.bubble', bubble)),
      alert: async alert => alertHandle(await call('ui.alert', alert)),
      toast: direct('ui.toast'),
      panel: async panel => panelHandle(await call('ui.panel', panel)),
      delivery: async delivery => deliveryHandle(await call('ui.delivery', delivery)),
      remind: direct('ui.remind'),
      stopReminding: direct('ui.stopReminding'),
      session: async session => sessionHandle(await call('ui.session', session)),
      menu: {
        setItems: direct('ui.menuSetItems'),
        onSelect: listener => subscribe('ui.menuOnSelect', 'ui.menuOffSelect', listener),
      },
    },
    assets: {
      icon: asset('icon'),
      image: asset('image'),
      svg: asset('svg'),
      sprite: asset('sprite'),
      sound: asset('sound'),
    },
    audio: {
      play: direct('audio.play'),
      importUserSound: (file, options) =>
        call('audio.importUserSound', memberOf(file, 'fileId') || file, options),
      forgetUserSound: direct('audio.forgetUserSound'),
      stop: direct('audio.stop'),
    },
    events: {
      on: (event, listener) => {
        // This wrapper is what gets registered. Only `pet:drop` has its payload reworked.
        const heard = (payload: unknown) =>
          listener((event === 'pet:drop' ? withDroppedFiles(payload) : payload) as never);
        return subscribe('events.on', 'events.off', heard, event);
      },
    },
    bus: {
      publish: direct('bus.publish'),
      subscribe: (topic, listener) => subscribe('bus.subscribe', 'bus.unsubscribe', listener, topic),
    },
    schedule: {
      once: scheduled('schedule.once'),
      every: scheduled('schedule.every'),
      daily: scheduled('schedule.daily'),
      cron: scheduled('schedule.cron'),
      at: scheduled('schedule.at'),
      list: direct('schedule.list'),
      cancel: direct('schedule.cancel'),
      cancelAll: direct('schedule.cancelAll'),
    },
    storage: {
      async get(key) {
        const stored: unknown = await call('storage.get', key);
        // Anything but text counts as nothing stored, so a stored null, which is the text `null`,
        // can be told from a missing key.
        return typeof stored === 'string' ? JSON.parse(stored) : undefined;
      },
      // As one text it counts as a single value and escapes the cut at 100 entries. Being async
      // turns a throw, as for a value that contains itself, into a rejection.
      set: async (key, value) => call('storage.set', key, toStoredText(value)),
      delete: direct('storage.delete'),
      keys: direct('storage.keys'),
      subscribe: (key, listener) => subscribe('storage.subscribe', 'storage.unsubscribe', listener, key),
    },
    config: {
      get: direct('config.get'),
      onChange(listener) {
        const callback = registerCallback(listener);
        call('config.onChange', callback).catch(() => {});
        return () => {
          if (callback) callbacks.delete(callback);
          // Here the callback's own id names what is to end, so there is no reply to wait for.
          call('config.offChange', callback).catch(() => {});
        };
      },
    },
    net: {
      fetch: direct('net.fetch'),
      stream: (url, options, onChunk) => call('net.stream', url, options, registerCallback(onChunk)),
    },
    http: { fetch: direct('http.fetch') },
    notify: { notify: direct('notify.notify') },
    ai: {
      available: direct('ai.available'),
      complete: direct('ai.complete'),
      stream: (request, onToken) => call('ai.stream', request, registerCallback(onToken)),
    },
    secrets: {
      get: direct('secrets.get'),
      set: direct('secrets.set'),
      delete: direct('secrets.delete'),
      has: direct('secrets.has'),
    },
    voice: { speak: direct('voice.speak'), listen: direct('voice.listen') },
    auth: { oauth: direct('auth.oauth'), refresh: direct('auth.refresh'), signOut: direct('auth.signOut') },
    files: {
      pick: async options => {
        const picked: unknown = await call('files.pick', options);
        // An answer that is no list, for whatever reason, gives the plugin an empty one.
        return Array.isArray(picked) ? picked.map(pickedFile) : [];
      },
      save: direct('files.save'),
    },
    system: {
      info: direct('system.info'),
      metrics: direct('system.metrics'),
      openExternal: direct('system.openExternal'),
      readClipboardText: direct('system.readClipboardText'),
      writeClipboardText: direct('system.writeClipboardText'),
    },
    commands: {
      register: (command, handler) => call('commands.register', command, registerCallback(handler)),
      unregister: direct('commands.unregister'),
    },
    status: { set: direct('status.set'), clear: direct('status.clear') },
    assistant: capabilities,
    log: {
      debug: direct('log.debug'),
      info: direct('log.info'),
      warn: direct('log.warn'),
      error: direct('log.error'),
    },
    t: (key, values) => callNow('i18n.t', key, values),
    // A getter, so the host is asked at each reading and not while the SDK is built.
    get locale() {
      return callNow('i18n.locale');
    },
  };

  return {
    sdk,
    // Async, so what a plugin's function throws reaches the host's side as a rejection. A
    // forgotten id answers undefined.
    runCallback: async (id, args) => callbacks.get(id)?.(...(Array.isArray(args) ? args : [])),
  };
}

/** A plugin's own functions for its assistant capabilities: always the one that the host has accepted last. */
function createCapabilities(
  call: (route: Route, ...args: unknown[]) => Promise<unknown>,
  registerCallback: (callback: unknown) => PluginSdkCallbackId | undefined,
  forget: (callback: PluginSdkCallbackId) => void,
): PluginSdk['assistant'] {
  // From a capability's id to the callback that answers for it now.
  const accepted = new Map<string, PluginSdkCallbackId>();
  // The last operation of each capability, behind which the next one lines up.
  const queues = new Map<string, Promise<unknown>>();

  /** What concerns one capability happens in the order of the calls. */
  function inTurn(capability: string, operation: () => Promise<void>): Promise<void> {
    const before = queues.get(capability) ?? Promise.resolve();
    // Given for both outcomes, so one refused call doesn't hold up those after it.
    const result = before.then(operation, operation);
    queues.set(capability, result);
    const leave = () => {
      // If another call has queued up since, the entry is that call's. Deleting it would let the
      // next one start without waiting.
      if (queues.get(capability) === result) queues.delete(capability);
    };
    // Handles both outcomes, so this branch never rejects; the caller learns of a failure from
    // `result`.
    result.then(leave, leave);
    return result;
  }

  // Comes only after the host has agreed, so the former handler answers until then. Without a
  // callback the capability is left with none.
  function replace(capability: string, callback: PluginSdkCallbackId | undefined): void {
    const former = accepted.get(capability);
    if (former) forget(former);
    if (callback) accepted.set(capability, callback);
    else accepted.delete(capability);
  }

  return {
    registerCapability(capability, handler) {
      const id = String(memberOf(capability, 'id') ?? '');
      // Registered before its turn comes, so ids follow the order of the calls.
      const callback = registerCallback(handler);
      return inTurn(id, async () => {
        try {
          await call('assistant.registerCapability', capability, callback);
        } catch (error) {
          // Only the refused function goes; the one accepted before stays in place.
          if (callback) forget(callback);
          throw error;
        }
        replace(id, callback);
      });
    },
    unregisterCapability: id =>
      inTurn(String(id), async () => {
        // If this is refused, the next line isn't reached and the handler goes on answering.
        await call('assistant.unregisterCapability', id);
        replace(String(id), undefined);
      }),
  };
}

/**
 * Lets replies of any shape be asked: null, text or a missing member all give undefined.
 */
const memberOf = (value: unknown, name: string): unknown =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>)[name] : undefined;

function unwrapSdkResult(result: unknown, caller?: Error): unknown {
  const failure = memberOf(result, '__burrowlyError' satisfies keyof PluginSdkErrorEnvelope);
  const message = memberOf(failure, 'message');
  // Only an envelope with a text as message is a failure. Anything else is the answer and is
  // returned untouched.
  if (typeof message !== 'string') return result;
  const code = memberOf(failure, 'code');
  // `Object.assign` skips false and undefined, so the error gets a code or a place only where
  // there is one.
  throw Object.assign(new Error(message), typeof code === 'string' && { code }, placeIn(caller?.stack));
}

/** Where the plugin's own code has made the call, as the engine tells it of errors. Its module has a `data:` address. */
function placeIn(stack = ''): { line: number; sourceURL: string } | undefined {
  // Matches stack lines such as `start@data:text/javascript,x:12:5`, which gives 12. The first
  // match is the innermost call, and the last two numbers are line and column, however many colons
  // the address has.
  const line = /@data:[^\n]*:(\d+):\d+$/m.exec(stack)?.[1];
  // The bare scheme is enough, because `answerOf` in the page's script only looks at how the
  // address begins.
  return line === undefined ? undefined : { line: Number(line), sourceURL: 'data:' };
}
