/** The door that the user has opened, kept open, and what those who come through it are answered. */
import { isDeepStrictEqual } from 'node:util';
import type {
  Reaction,
  RemoteMethod,
  RemoteResponse,
  RemoteScope,
  RemoteStatusSnapshot,
} from '@burrowly/client/protocol';
import type { RemoteControlConfig, RemoteControlStatus } from '../../protocol/remote-control';
import { inTurn } from '../files';
import { type Log, messageOf } from '../log';
import { createRemoteClients, type RemoteClients } from './clients';
import { type Limits, type Listener, openListener, usualLimits } from './listener';
import {
  errorRemoteResponse,
  okRemoteResponse,
  parseRemoteControlRequest,
  type RemoteControlRequest,
  RemoteProtocolError,
  validateRemoteReactParams,
  validateRemoteSayParams,
  validateRemoteStatusParams,
} from './requests';
import { openRemoteControlState, type RemoteControlClient, validateRemoteControlConfig } from './state-file';

export interface RemoteControlService
  extends Pick<RemoteClients, 'listClients' | 'pairClient' | 'rotateClient' | 'revokeClient'> {
  start(): Promise<void>;
  stop(): Promise<void>;
  getConfiguration(): RemoteControlStatus;
  /** What can't be done leaves everything as it was. */
  configure(wanted: { enabled: boolean; address?: string; port?: number }): Promise<RemoteControlStatus>;
}

/** Which machine it is: without that, the words of several would wipe each other out. `project` is what people call it. */
export interface RemoteSpeaker {
  speaker: string;
  session: string;
  project: string;
}

export interface RemoteControlServiceOptions {
  statePath: string;
  log: Log;
  getStatusSnapshot(): RemoteStatusSnapshot;
  defaultPet: {
    applyExternalPetReaction(reaction: Reaction, speaker: RemoteSpeaker): { shown: boolean };
    applyExternalPetSay(
      message: string,
      reaction: Reaction | undefined,
      speaker: RemoteSpeaker,
    ): { shown: boolean };
  };
  limits?: Partial<Limits>;
  retryMs?: number;
}

/** Everybody who was paired may let the pet react, also to their own words. */
const scopeOf: Record<RemoteMethod, RemoteScope> = {
  status: 'status',
  'pet.react': 'react',
  'pet.say': 'say',
};

/**
 * The wanted place is in the state file, the open listener only in memory. Whatever opens or
 * closes the listener goes through `next`, while requests are answered by `handleLine` outside
 * that queue.
 */
export function createRemoteControlService(options: RemoteControlServiceOptions): RemoteControlService {
  const { statePath, log, getStatusSnapshot, defaultPet, retryMs = 5000 } = options;
  const file = openRemoteControlState(statePath, log);
  // The first two are kept for `handleLine`; the rest becomes part of the returned service.
  const { authenticate, recordActivity, ...clients } = createRemoteClients(file);
  let listener: Listener | undefined;
  let isOver = false;
  let retry: NodeJS.Timeout | undefined;
  /** Told once, however often it is tried. */
  let obstacle: string | undefined;

  /** One change of the listener after the other. */
  const next = <T>(transition: () => Promise<T>): Promise<T> =>
    inTurn(statePath, async () => {
      try {
        // The `await` is needed: without it, `finally` would run while the transition is still
        // under way and judge by a listener that is about to change.
        return await transition();
      } finally {
        // Runs after success and failure alike, so each transition either clears the retry or
        // plans a new one.
        tryLater();
      }
    });

  /** Wi-Fi and tunnels may come later than the program, and others may leave the port. */
  function tryLater(): void {
    // Clearing first keeps at most one retry pending.
    clearTimeout(retry);
    if (listener || isOver || !file.place().enabled) return;
    // The attempt goes through `next`, which plans the following one if it fails, so the pause
    // counts from the end of an attempt. The empty `catch` prevents an unhandled rejection, and
    // `unref` keeps the timer from holding the process open.
    retry = setTimeout(() => next(start).catch(() => {}), retryMs).unref();
  }

  async function start(): Promise<void> {
    const config = file.place();
    // Already listening and being switched off both count as success.
    if (listener || !config.enabled) return;
    try {
      await listen(config);
    } catch (cause) {
      throw new Error('Remote control service could not start.', { cause });
    }
    log.info('remote', 'remote control listener started');
  }

  async function listen({ address, port }: Extract<RemoteControlConfig, { enabled: true }>): Promise<void> {
    const limits = { ...usualLimits, ...options.limits };
    try {
      // `opened` lets `fail` know which listener broke. It has no value until `openListener`
      // resolves, so `failed` must not be called before that.
      const opened = await openListener({ address, port, limits, handleLine, failed: () => fail(opened) });
      listener = opened;
      // Forgotten on success, so the same error is logged again if it returns after a time of
      // listening.
      obstacle = undefined;
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      // With a port in use, the first attempt logs `EADDRINUSE` and later ones stay silent until
      // the code changes, say to `EADDRNOTAVAIL`.
      if (code !== obstacle) log.info('remote', 'remote control listener error', { code });
      obstacle = code;
      throw error;
    }
  }

  function fail(failed: Listener): void {
    log.info('remote', 'remote control listener error');
    void next(async () => {
      // By the time its turn comes, `configure` may have opened another listener, which must stay
      // open. After closing, `next` plans the retry.
      if (listener === failed) await close();
    });
  }

  async function close(): Promise<void> {
    const closing = listener;
    // Unset before waiting, so `getConfiguration` no longer reports a listener that is closing,
    // and a failed close doesn't leave it in place.
    listener = undefined;
    await closing?.close();
  }

  const getConfiguration = (): RemoteControlStatus => ({
    ...file.place(),
    listening: listener !== undefined,
  });

  async function configure(wanted: Record<string, unknown>): Promise<RemoteControlStatus> {
    // Validated before anything is closed, so bad input doesn't disturb the running listener.
    const config = validateRemoteControlConfig(wanted);
    const before = file.place();
    if (isDeepStrictEqual(config, before)) {
      // The same place again doesn't interrupt a running listener, but tries at once if there is
      // none. `start` is called directly, because through `next` it would wait for the turn that
      // this call holds.
      await start();
      return getConfiguration();
    }
    // The old listener goes first, since the new place may use the same port at another address.
    await close();
    try {
      if (config.enabled) await listen(config);
      // Saved only once listening has worked, so a place that can't be opened never reaches the
      // disk.
      file.setPlace(config);
    } catch (cause) {
      // Closes the new listener if it was the saving that failed; if listening failed, there is
      // nothing to close.
      await close();
      // Where that fails too, it is tried again.
      if (before.enabled) await listen(before).catch(() => {});
      throw new Error('Remote control configuration could not be applied.', { cause });
    }
    log.info('remote', `remote control listener ${config.enabled ? 'configured' : 'disabled'}`);
    return getConfiguration();
  }

  function handleLine(line: string): RemoteResponse {
    // Stays null until the whole line has been parsed, so a request with a good `id` but a wrong
    // version is answered with null.
    let id: string | null = null;
    try {
      const request = parseRemoteControlRequest(line);
      id = request.id;
      const client = authenticate(request.token, request.clientId);
      if (!client) throw new RemoteProtocolError('unauthorized');
      // Comes before `answer`, so a request that is then refused as `forbidden` or
      // `invalid_params` counts as activity too.
      recordActivity(client);
      return okRemoteResponse(id, answer(request, client));
    } catch (error) {
      // Anything else, `invalid_configuration` included, is logged with its reason, while the
      // client reads only `request_failed`.
      if (error instanceof RemoteProtocolError && error.code !== 'invalid_configuration')
        return errorRemoteResponse(id, error.code);
      log.warn('remote', 'remote request failed', { reason: messageOf(error) });
      return errorRemoteResponse(id, 'request_failed');
    }
  }

  function answer({ method, params }: RemoteControlRequest, client: RemoteControlClient): object {
    const { id, name, scopes } = client;
    // The ID tells speakers apart, so two clients with the same name don't get mixed up.
    const speaker = { speaker: id, session: id, project: name };
    // Checked before the params, so a client without the scope hears `forbidden` whatever it sent
    // along.
    if (!scopes.includes(scopeOf[method])) throw new RemoteProtocolError('forbidden');
    switch (method) {
      case 'status': {
        validateRemoteStatusParams(params);
        return getStatusSnapshot();
      }
      case 'pet.react': {
        const { reaction } = validateRemoteReactParams(params);
        const { shown } = defaultPet.applyExternalPetReaction(reaction, speaker);
        return { shown, reaction };
      }
      case 'pet.say': {
        const { message, reaction } = validateRemoteSayParams(params);
        const { shown } = defaultPet.applyExternalPetSay(message, reaction, speaker);
        return { shown, ...(reaction && { reaction }) };
      }
    }
  }

  return {
    ...clients,
    getConfiguration,
    configure: wanted => next(() => configure(wanted)),
    start: () => next(start),
    stop: () =>
      next(async () => {
        // Set before the turn ends, because `next` then calls `tryLater`, which would otherwise
        // plan a new attempt for a place that is still enabled.
        isOver = true;
        await close();
        log.info('remote', 'remote control listener stopped');
      }),
  };
}
