/**
 * Which display backend the program runs on under Linux. Pets need window positions, which native Wayland windows don't
 * offer, so X11 is the rule; a wish for the other is a variable of the environment.
 */
import type { ChildProcess } from 'node:child_process';

/** People and their startup entries know it by this name. */
const backendSwitch = '--ozone-platform';
const replacementBootstrapTimeoutMs = 15_000;

export interface LinuxBackendPlan {
  /** Go on in this process, or start another with better arguments. */
  action: 'launch' | 'relaunch';
  /** The executable first. */
  args: string[];
  backend: 'system' | 'x11' | 'wayland';
  reason:
    | 'non-linux'
    | 'layer-shell-explicit-ozone'
    | 'wayland-opt-out'
    | 'layer-shell-default'
    | 'positioning-default'
    | 'positioning-default-already-effective';
}

export function planLinuxBackendBootstrap(
  platform: string,
  args: readonly string[],
  environment: NodeJS.ProcessEnv,
): LinuxBackendPlan {
  const launch = (
    backend: LinuxBackendPlan['backend'],
    reason: LinuxBackendPlan['reason'],
  ): LinuxBackendPlan => ({ action: 'launch', args: [...args], backend, reason });
  const layerShell = environment.BURROWLY_NATIVE_WAYLAND === '1';
  const requested = readBackendSwitch(args);

  if (platform !== 'linux') return launch('system', 'non-linux');
  if (layerShell && requested !== null)
    return launch(requested === 'wayland' ? 'wayland' : 'system', 'layer-shell-explicit-ozone');
  if (layerShell)
    return {
      action: 'relaunch',
      args: withBackendSwitch(args, 'wayland'),
      backend: 'wayland',
      reason: 'layer-shell-default',
    };
  if (environment.BURROWLY_ALLOW_WAYLAND === '1')
    return launch(
      requested === null ? 'system' : requested === 'wayland' ? 'wayland' : 'x11',
      'wayland-opt-out',
    );

  const normalized = withBackendSwitch(args, 'x11');
  const isEffective = normalized.length === args.length && normalized.every((arg, at) => arg === args[at]);
  if (isEffective) return launch('x11', 'positioning-default-already-effective');
  return { action: 'relaunch', args: normalized, backend: 'x11', reason: 'positioning-default' };
}

/** The first backend switch's value, or null without one. What follows `--` belongs to the application. */
export function readBackendSwitch(args: readonly string[]): string | null {
  const options = optionsOf(args);
  const at = options.findIndex(isBackendSwitch);
  const found = options[at];
  if (found === undefined) return null;
  return found === backendSwitch ? (args[at + 2] ?? '') : found.slice(backendSwitch.length + 1);
}

/** Leaves exactly one backend switch, where the first one stood. */
export function withBackendSwitch(args: readonly string[], backend: 'x11' | 'wayland'): string[] {
  const options = optionsOf(args);
  const others = options.filter((arg, at) => !isBackendSwitch(arg) && options[at - 1] !== backendSwitch);
  const first = options.findIndex(isBackendSwitch);
  others.splice(first < 0 ? others.length : first, 0, `${backendSwitch}=${backend}`);
  return [args[0] ?? '', ...others, ...args.slice(1 + options.length)];
}

function optionsOf(args: readonly string[]): string[] {
  const end = args.indexOf('--', 1);
  return args.slice(1, end < 0 ? undefined : end);
}

const isBackendSwitch = (arg: string): boolean =>
  arg === backendSwitch || arg.startsWith(`${backendSwitch}=`);

/** A replacement of an installed program lives on its own; one that a developer started stays in the terminal. */
export const selectReplacementProcessMode = (isPackaged: boolean): 'detached' | 'supervised' =>
  isPackaged ? 'detached' : 'supervised';

export type BootstrapHandoffMessage =
  { type: 'burrowly-bootstrap-ready' } | { type: 'burrowly-bootstrap-failed'; message: string };

export function isBootstrapHandoffMessage(value: unknown): value is BootstrapHandoffMessage {
  const { type, message } = Object(value);
  return (
    type === 'burrowly-bootstrap-ready' ||
    (type === 'burrowly-bootstrap-failed' && typeof message === 'string')
  );
}

/** Settles when the replacement has taken over. Otherwise ends it and says why. */
export function waitForReplacementBootstrap(
  child: ChildProcess,
  terminate: () => void,
  timeoutMs = replacementBootstrapTimeoutMs,
): Promise<void> {
  return new Promise((resolve, reject) => {
    let started = false;
    let ready = false;
    const succeedWhenBoth = () => {
      if (started && ready) settle(resolve);
    };
    const fail = (error: Error) =>
      settle(() => {
        terminate();
        reject(error);
      });

    const listeners = {
      spawn() {
        started = true;
        succeedWhenBoth();
      },
      message(message: unknown) {
        if (!isBootstrapHandoffMessage(message)) return;
        if (message.type === 'burrowly-bootstrap-failed')
          return fail(new Error(`Replacement startup failed: ${message.message}`));
        ready = true;
        succeedWhenBoth();
      },
      error: fail,
      exit: (code: number | null, signal: string | null) =>
        fail(new Error(`Replacement exited before completing startup (code=${code}, signal=${signal}).`)),
      disconnect: () => fail(new Error('Replacement IPC channel disconnected before startup completed.')),
    };
    for (const [event, listener] of Object.entries(listeners)) child.on(event, listener);
    const timer = setTimeout(() => {
      // This process may have been held up itself: let it read what has come meanwhile.
      setImmediate(() =>
        setImmediate(() => fail(new Error(`Replacement startup timed out after ${timeoutMs}ms.`))),
      );
    }, timeoutMs);

    let isSettled = false;
    function settle(outcome: () => void): void {
      if (isSettled) return;
      isSettled = true;
      clearTimeout(timer);
      for (const [event, listener] of Object.entries(listeners)) child.off(event, listener);
      outcome();
    }
  });
}

/** Passes interruptions on, and answers the exit code once the replacement has ended. */
export function superviseReplacement(child: ChildProcess, parent: NodeJS.EventEmitter): Promise<number> {
  const signals = ['SIGINT', 'SIGTERM'] as const;
  const forwards = signals.map(signal => [signal, () => child.kill(signal)] as const);
  for (const [signal, forward] of forwards) parent.on(signal, forward);
  return new Promise(resolve => {
    child.once('exit', (code, killedBy) => {
      for (const [signal, forward] of forwards) parent.off(signal, forward);
      // The killed process could not say it.
      if (killedBy) console.error(`Burrowly was ended by ${killedBy}.`);
      resolve(code ?? 1);
    });
  });
}
