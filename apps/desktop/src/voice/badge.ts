/** The red badge that is on the screen whenever a microphone is live, whoever listens. */
import { join } from 'node:path';
import { type ToastContent, toastEnds } from '../../protocol/toast';
import type { DefaultPetBody } from '../default-pet';
import { t } from '../i18n';
import type { Log } from '../log';
import { areaOf, overlap } from '../motion';
import {
  createEmitter,
  createWatch,
  type DesktopWindow,
  type Platform,
  type Rect,
  type Stop,
} from '../platform';

export interface VoicePrivacyIndicator {
  /** Makes ready what takes time, for a microphone that will soon be live. */
  prepare(): void;
  /** Settles once the badge can be seen. One that can't be shown keeps nobody from listening. */
  trackStarted(): Promise<void>;
  trackStopped(): void;
  /**
   * Somebody has clicked the badge's cross, for pet, button and tray may all be out of sight. Or they have locked the screen,
   * which hides the badge, too. Who listens ends it.
   */
  onEndWanted(listener: () => void): Stop;
  shutdown(): void;
}

type Deps = {
  log: Log;
  defaultPet: Pick<DefaultPetBody, 'getDefaultPetBounds'>;
  platform: Pick<Platform, 'app' | 'bridge' | 'displays' | 'session' | 'windows'>;
};

const size = { width: 200, height: 42 };
/** All else lets clicks through. */
const cross = { x: 162, y: 4, width: 34, height: 34 };
const margin = 8;
/** Others may have risen above it. */
const toTheTopEveryMs = 1000;
/** On a busy machine it takes a while, and nobody shall be heard without it. */
const longestWaitMs = 5000;
const twoFrames = 'for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);';

export function createVoicePrivacyIndicator({ log, platform, defaultPet }: Deps): VoicePrivacyIndicator {
  const { app, displays, session, windows } = platform;
  const { on, emit } = createEmitter<{ endWanted: [] }>((what, error) => log.error('voice', what, error));
  const watch = createWatch(session);
  let liveTracks = 0;
  let badge: { window: DesktopWindow; loaded: Promise<void> } | undefined;
  let timer: NodeJS.Timeout | undefined;

  /** Where the user is, on the one side on which no desktop shows messages, and not on the pet with its chat. */
  function place(): Rect {
    const { workArea } = displays.nearestTo(displays.pointer());
    const x = workArea.x + margin;
    const top = { ...size, x, y: workArea.y + margin };
    const bottom = { ...size, x, y: workArea.y + workArea.height - size.height - margin };
    const pet = defaultPet.getDefaultPetBounds();
    return [top, bottom].find(corner => !pet || areaOf(overlap(corner, pet)) === 0) ?? top;
  }

  function prepared() {
    if (badge && !badge.window.isDestroyed()) return badge;
    const window = windows.create({
      title: 'Burrowly',
      kind: 'companion',
      focusable: false,
      isUndraggable: true,
      isAboveAll: true,
      bounds: place(),
      page: {
        script: 'toast',
        argument: {
          text: 'Burrowly is listening',
          locale: 'en',
          tone: 'listening',
          end: t('tray.cancelVoiceListening'),
        } satisfies ToastContent,
        processGroup: 'pets',
      },
    });
    window.setInputShape([cross]);
    const loaded = window.page.loadFile(join(app.paths.application, 'dist/renderer/desktop/toast.html'));
    badge = { window, loaded };
    loaded.catch(window.destroy);
    return badge;
  }

  function destroy(): void {
    clearInterval(timer);
    badge?.window.destroy();
    badge = undefined;
  }

  async function show(): Promise<void> {
    const { window, loaded } = prepared();
    await loaded;
    if (liveTracks === 0) return;
    window.setBounds(place());
    window.setAlwaysOnTop(true, 'screen-saver');
    window.showInactive();
    clearInterval(timer);
    timer = setInterval(() => window.setAlwaysOnTop(true, 'screen-saver'), toTheTopEveryMs).unref();
    await window.page.runScript(twoFrames);
    log.debug('app', 'voice privacy indicator shown');
  }

  function endUnseen(): void {
    if (liveTracks > 0 && watch.isShut()) emit('endWanted');
  }

  watch.start();
  session.on('lock', endUnseen);
  session.on('suspend', endUnseen);
  platform.bridge.on(toastEnds, sender => {
    if (sender === badge?.window.page) emit('endWanted');
  });

  return {
    onEndWanted: listener => on('endWanted', listener),
    prepare: () => void prepared(),
    async trackStarted() {
      liveTracks++;
      endUnseen();
      if (liveTracks > 1) return;
      let patience: NodeJS.Timeout | undefined;
      const longestWait = new Promise<void>(resolve => {
        patience = setTimeout(resolve, longestWaitMs);
      });
      await Promise.race([show().catch(destroy), longestWait]);
      clearTimeout(patience);
    },
    trackStopped() {
      if (liveTracks === 0 || --liveTracks > 0) return;
      clearInterval(timer);
      badge?.window.hide();
      log.debug('app', 'voice privacy indicator hidden');
    },
    shutdown() {
      liveTracks = 0;
      destroy();
    },
  };
}
