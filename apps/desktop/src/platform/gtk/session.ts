/** What the person's session tells: light or dark, here or away. */
import { watch } from 'node:fs';
import type { ScreenSaverExtension } from 'x11';
import { askIdleSeconds, darkIs, sessionChanged } from '../../../protocol/window-process';
import { waylandSocket } from '../../display-socket';
import { createEmitter, type ReportFailure } from '../emitter';
import type { DesktopSession, SessionEvent } from '../platform';
import { watchIdle } from './wayland-idle';
import type { WindowProcess } from './window-process';
import { answerTo, xConnection } from './x-connection';

type Events = { [E in SessionEvent]: [] };

export function createSession(gtk: WindowProcess, report: ReportFailure): DesktopSession {
  const { on, emit } = createEmitter<Events>(report);
  let isDark: boolean | undefined;
  const wayland = waylandSocket(process.env);
  const waylandIdle = wayland === undefined ? undefined : watchIdle(wayland);

  gtk.on(darkIs, now => {
    const changed = isDark !== undefined && isDark !== now;
    isDark = now;
    if (changed) emit('theme-changed');
  });
  gtk.on(sessionChanged, event => emit(event));
  watchTimeZone(() => emit('time-zone-changed'));

  return {
    isDark: () => isDark ?? false,
    async idleSeconds() {
      // Xwayland doesn't know.
      if (waylandIdle) return waylandIdle.idleSeconds() ?? gtk.ask(askIdleSeconds);
      const { client, root } = await xConnection();
      const saver = await answerTo<ScreenSaverExtension>(reply => client.require('screen-saver', reply));
      const { idle } = await answerTo<{ idle: number }>(reply => saver.QueryInfo(root, reply));
      return idle / 1000;
    },
    on,
  };
}

/** Node.js keeps the time zone of its start when a traveller's machine changes its own, until it is told to look again. */
function watchTimeZone(changed: () => void): void {
  if (process.env.TZ !== undefined) return;
  try {
    const watcher = watch('/etc', { persistent: false }, (_, name) => {
      if (name !== 'localtime') return;
      delete process.env.TZ;
      changed();
    });
    watcher.on('error', () => {});
  } catch {
    // The system lets nobody watch more files. The next start finds the new one.
  }
}
