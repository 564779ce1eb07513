/** Sounds to rest or work by, which fade away when their time is up. */
import type { SoundscapeSession } from '../../../protocol/practice';
import { label, make, makeIcon, setText } from './elements';
import { icons } from './icons';
import { fetchSound } from './media';
import { createMixer } from './mixer';
import { createSleepTimer } from './sleep-timer';
import { formatClock } from './time';
import { createChoice, createTransport } from './transport';
import { isUnderWay, type SessionPracticeContext, type SessionPracticeView } from './view';

const fadeSeconds = 8;

/** As people left it, until the page ends. */
let volume = 0.8;
/**
 * Kept apart from the volume, so that unmuting brings back the old level.
 */
let muted = false;

/**
 * Joins a choice of scenes, a mixer that plays the chosen one, and a sleep timer. Sounds start
 * when the run begins; only the timer ends it from here, through fadeAway.
 */
export function createSoundscapePractice(
  ui: SessionPracticeContext,
  session: SoundscapeSession,
): SessionPracticeView<SoundscapeSession> {
  const { chromeText } = ui;
  // The latest session. The timer, the choice and the controls read it when they need it, so an
  // update only has to replace it.
  let shown = session;
  // Set while the sounds fade; advance also takes it as the sign that the end has already begun.
  let ending: ReturnType<typeof setTimeout> | undefined;

  const volumeIcon = makeIcon('session-sound-volume-icon', icons.heard);
  const slider = make('input', 'session-sound-volume-input');
  Object.assign(slider, { type: 'range', min: '0', max: '100', step: '1', value: String(100 * volume) });
  const timerText = make('span', '');
  const timerButton = make(
    'button',
    'session-sound-timer-btn',
    makeIcon('session-button-icon', icons.sleep),
    timerText,
  );
  const row = make('div', 'session-sound-row', volumeIcon, slider, timerButton);

  const timer = createSleepTimer(() => shown.timerMinutes);
  const mixer = createMixer({
    fetch: url => fetchSound(ui, url),
    isPaused: () => ui.runState() === 'paused',
    changed: ui.renderPhaseText,
  });
  const transport = createTransport(ui, {
    previous: () => stepScene(-1),
    next: () => stepScene(1),
    mute() {
      muted = !muted;
      applyVolume();
    },
  });

  const choice = createChoice(ui, {
    first: session.sceneId,
    entries: () => shown.scenes,
    icon: icons.waves,
    // Outside a run, another scene only changes what the card shows.
    changed() {
      if (isUnderWay(ui.runState())) startScene();
    },
  });
  const scene = choice.chosen;

  // An end still pending belongs to the scene before; left alone, it would silence the new one and
  // complete the run.
  function startScene(): void {
    clearTimeout(ending);
    ending = undefined;
    mixer.start(scene().layers);
  }

  // The timeout has to go as well, or it would complete a run that has been reset or left.
  function silence(): void {
    clearTimeout(ending);
    ending = undefined;
    mixer.stop();
  }

  function stepScene(by: number): void {
    const { scenes } = shown;
    // Wraps round at both ends: at(-1) is the last scene, and one step beyond the last gives index
    // 0. An empty list gives undefined, which the next line catches.
    const next = scenes.at((scenes.indexOf(scene()) + by) % scenes.length);
    if (next) choice.choose(next.id);
  }

  // The fade and the timeout both last 8 seconds, so the run is completed when the sounds have
  // gone.
  function fadeAway(): void {
    mixer.fadeOut(fadeSeconds);
    ending = setTimeout(() => {
      silence();
      ui.completeRun({ patternId: scene().id, cycles: 1 });
    }, fadeSeconds * 1000);
    ui.renderPhaseText();
  }

  function applyVolume(): void {
    mixer.setVolume(muted ? 0 : volume);
    renderControls();
  }

  function renderControls(): void {
    // A slider at zero looks muted too, even if nobody pressed the button.
    const silent = muted || volume === 0;
    volumeIcon.innerHTML = silent ? icons.muted : icons.heard;
    slider.ariaLabel = chromeText('volume');
    slider.style.setProperty('--filled', `${100 * volume}%`);
    transport.render({ canSkip: shown.scenes.length > 1, muted, silent });
  }

  function renderTimer(): void {
    const minutes = timer.minutes();
    const text = minutes === undefined ? undefined : chromeText('minutesShort', { n: minutes });
    setText(timerText, text ?? '∞');
    timerButton.classList.toggle('is-set', minutes !== undefined);
    const name = chromeText('sleepTimer');
    label(timerButton, name, `${name}: ${text ?? chromeText('noTimer')}`);
  }

  // The mixer comes first, so sounds that are loading or can't be had are told of even during a
  // pause. Before and after a run there may be nothing to tell, and headerText falls back to the
  // titles.
  function status(): string | undefined {
    if (mixer.state() === 'preparing') {
      const { count: n, total } = mixer.prepared();
      return chromeText('preparingSounds', { n, total });
    }
    if (mixer.state() === 'unavailable') return chromeText('soundsUnavailable');
    if (ui.runState() === 'paused') return chromeText('paused');
    if (ui.runState() !== 'active') return undefined;
    const left = timer.remainingSeconds();
    // Without a time to stop, it counts up; with one, it counts down.
    return left === undefined
      ? chromeText('playingFor', { time: formatClock(timer.elapsedSeconds()) })
      : chromeText('stopsIn', { time: formatClock(left) });
  }

  slider.addEventListener('input', () => {
    volume = Number(slider.value) / 100;
    // Moving the slider up from silence also unmutes; at zero, muted stays as it was.
    if (volume > 0) muted = false;
    applyVolume();
  });
  timerButton.addEventListener('click', () => {
    timer.chooseNext();
    renderTimer();
    ui.renderPhaseText();
  });
  // Hands the remembered volume to the new mixer before anything plays.
  applyVolume();

  return {
    topRows: [row],
    extraControls: transport.element,
    ...choice.face,

    update(next) {
      shown = next;
      choice.update(next.sceneId);
    },
    reset() {
      silence();
      // Sets the time played back to zero but keeps the chosen minutes.
      timer.reset();
    },
    eventProgress: () => ({ patternId: scene().id, cycle: 1 }),
    onBegin: startScene,
    onPause: mixer.pause,
    onResume: mixer.resume,
    end() {
      silence();
      choice.end();
    },
    advance(deltaMs) {
      // While the sounds fade, the timer isn't advanced, so a second fade can't begin on top. The
      // end comes from the timeout through completeRun, which is why nothing is returned here.
      if (!ending && timer.advance(deltaMs)) fadeAway();
      return undefined;
    },

    headerText() {
      const { title, subtitle } = scene();
      // Without a status, the session's title and the scene's subtitle are joined, leaving out
      // whichever is missing.
      return { title, subtitle: status() ?? [shown.title, subtitle].filter(Boolean).join(' · ') };
    },

    renderStatics() {
      ui.setPhaseColor([0.45, 0.72, 1], '#73b8ff');
      choice.renderCover();
      renderTimer();
      renderControls();
    },
    renderPhaseDetails() {},
    breathTarget: nowSeconds =>
      ui.runState() === 'active'
        ? 0.3 + 0.1 * Math.sin(0.35 * nowSeconds)
        : 0.22 + 0.05 * Math.sin(0.8 * nowSeconds),
    // The header tells the time.
    renderFrame: () => ui.renderPhaseText(),
  };
}
