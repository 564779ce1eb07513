/**
 * One open practice: the card above the pet, and the run on it. It never decides when the session ends: whoever closes it asks
 * the host, which then takes it away.
 */
import type { PageHost } from '../../../protocol/bridge';
import {
  type PracticeSession,
  type SessionOverlayControl,
  type SessionOverlayEvent,
  type SessionRendererPayload,
  sessionMediaGet,
  sessionOverlayEvent,
  sessionPhaseTold,
} from '../../../protocol/practice';
import { setRootProperty } from '../root-properties';
import { createCard } from './card';
import { createCues } from './cues';
import { label, make, makeIcon, setStyle, setText } from './elements';
import { startFrames } from './frames';
import { icons } from './icons';
import { createOrb } from './orb';
import { createPlacing, type OrbPlace } from './place';
import { practices } from './practices';
import { addStyles } from './styles';
import { createSwitcher } from './switcher';
import { approach } from './time';
import {
  type ButtonFace,
  type ChromeKey,
  type HeaderText,
  isUnderWay,
  type SessionPracticeContext,
  type SessionPracticeView,
  type SessionRunCompletion,
  type SessionRunState,
  type Tint,
} from './view';

/**
 * Runs one practice on its card, from opening to removal. `openOverlay` builds the card and gives
 * the practice a context, `ui`, through which it sends events, plays cues and asks for redraws;
 * the practice returns a view that says what to show. `runState` steers the rest: buttons and
 * commands of the host change it, the frame loop moves the countdown or the view along by it, and
 * `renderStatics` redraws the card after a change. `apply` updates the view in place or replaces
 * it, and `close` takes down listeners, frames, light and view together.
 */
export interface Overlay {
  apply(payload: SessionRendererPayload): void;
  control(wanted: SessionOverlayControl): void;
  /** The card may have another height, or another part of the window is seen. */
  place(): void;
  close(): void;
}

const idleTint: Tint = [0.45, 0.62, 0.98];
const idleCss = '#7ab3ff';
/**
 * For this last stretch of the countdown the view is told that it is settling, so the breath can
 * move to where the run begins.
 */
const settlingMs = 1600;
const leavingMs = 200;
const beatSeconds = 2.4;
/** An orb with which nobody breathes. Rain may be heard all day. */
const sleepsAfterSeconds = 60;
/** Who wants the one after the next clicks twice. */
const pressedOften = '.is-prev, .is-next, .session-sound-timer-btn';
const wantsRest = matchMedia('(prefers-reduced-motion: reduce)');
const energies: Record<SessionRunState, number> = {
  idle: 0.7,
  countdown: 0.8,
  active: 1,
  paused: 0.55,
  complete: 1,
};

/** `changed` hears when something else is seen, or takes clicks. */
export function openOverlay(host: PageHost, first: SessionRendererPayload, changed: () => void): Overlay {
  const root = document.documentElement;
  const closing = new AbortController();
  // Ends the listeners on the window and the document, and drops layout work that is still waiting
  // for its frame.
  const { signal } = closing;
  const card = createCard();
  const cues = createCues();
  const orb = createOrb(host);
  const overlay = make('div', 'burrowly-session-overlay', card.element);
  overlay.role = 'region';

  // These three belong to one payload, and `apply` replaces them together.
  let { opening, descriptor: session, chrome } = first;
  overlay.ariaLabel = chrome.practice;
  let view: SessionPracticeView | undefined;
  let runState: SessionRunState = 'idle';
  let countdownMs = 0;
  let breath = 0;
  let targetTint = idleTint;
  let phaseCss = idleCss;
  let tint = idleTint;
  // Unknown until the placing has reported it; until then the frame loop sends no light.
  let orbPlace: OrbPlace | undefined;
  let rippledAt = 0;
  let touchedAt = 0;
  /** Its sound tells what to do now. */
  let isCued = false;
  let told = '';

  // What practices get

  function chromeText(key: ChromeKey, values: Record<string, string | number> = {}): string {
    // `{name}` is replaced by `values.name`. A placeholder without a value stays as written.
    return chrome[key].replace(/\{(\w+)\}/g, (whole, name: string) => String(values[name] ?? whole));
  }

  const send = (event: SessionOverlayEvent) => host.notify(sessionOverlayEvent, event);
  const progress = () => view?.eventProgress() ?? { patternId: null, cycle: 0 };

  const ui: SessionPracticeContext = {
    card,
    runState: () => runState,
    chromeText,
    send,
    // A failed request becomes `null`, which `fetchSound` takes for a sound that can't be had.
    resolveMedia: url => host.request(sessionMediaGet, url).catch(() => null),
    completeRun,
    returnToIdle() {
      // Draws nothing itself; the caller has to follow with `renderStatics`, as `stopRun` does.
      runState = 'idle';
      resetClock();
    },
    resetClock,
    playPhaseCue(kind, patternId) {
      // Outside an active run no cue is played. `tellPhase` reads the result, so a cue has to come
      // before the phase text is drawn, or the words are told as well.
      isCued = runState === 'active' && cues.play(kind, patternId);
    },
    stopCuePlayback: cues.stop,
    triggerPulse() {
      rippledAt = Date.now();
    },
    setPhaseColor(tint, css) {
      // The light glides to the new tint over the coming frames, while the CSS colour changes at
      // once.
      targetTint = tint;
      phaseCss = css;
      setRootProperty('--session-phase-color', css);
    },
    setCountText: text => setText(card.header.countValue, text),
    appendStepSegment(seconds, text) {
      const bar = make('span', 'session-step-bar', make('span', 'session-step-fill'));
      const segment = make('div', 'session-step', bar, make('span', 'session-step-label', text));
      // Widths follow the seconds, so a step of 4 is given twice the growth of one of 2. Below 1
      // second a step still counts as 1, which keeps it visible.
      segment.style.flexGrow = String(Math.max(1, seconds));
      card.steps.append(segment);
    },
    renderStatics,
    renderPhaseText,
    renderProgressMeta,
    scheduleGeometry,
  };

  function resetClock(): void {
    view?.reset();
  }

  // The run

  function startRun(): void {
    // The restart button comes here too, so this may be called in the middle of a run. A view that
    // can't start leaves the present state as it is.
    if (!view?.canStart()) return;
    if (session.countdownSeconds > 0) {
      resetClock();
      runState = 'countdown';
      countdownMs = session.countdownSeconds * 1000;
      ui.setCountText(String(session.countdownSeconds));
      renderStatics();
    } else beginActiveRun();
  }

  function beginActiveRun(): void {
    if (!view) return;
    resetClock();
    // A run begins with the breath almost out: 0.8 drops to 0.05, while a smaller value stays.
    breath = Math.min(breath, 0.05);
    runState = 'active';
    // Left over from an earlier run, this would keep the first phase from being told.
    isCued = false;
    ui.triggerPulse();
    renderStatics();
    // The state has to be `active` by now, or cues that the view plays here would be refused. The
    // pattern for `started` is read only afterwards, when the view has begun.
    view.onBegin();
    send({ type: 'started', patternId: progress().patternId ?? '' });
  }

  function pauseRun(): void {
    if (!view || view.pausable === false) return;
    // The view hears of a pause while the run still counts as active, and of resuming once it is
    // active again, so in both hooks `runState()` answers `active`.
    view.onPause?.();
    runState = 'paused';
    cues.stop();
    tellProgress('paused');
    renderStatics();
  }

  function resumeRun(): void {
    runState = 'active';
    view?.onResume?.();
    tellProgress('resumed');
    renderStatics();
  }

  /** By the host. The countdown ends as well, of which nobody has heard yet. */
  function stopRun(): void {
    // `started` is sent only when the active run begins, so a countdown that is broken off has
    // nothing to report.
    if (runState !== 'countdown') {
      cues.stop();
      tellProgress('stopped');
    }
    ui.returnToIdle();
    renderStatics();
  }

  /** Sounds fade away to their end in a pause, too. */
  function completeRun(completion: SessionRunCompletion): void {
    if (!isUnderWay(runState)) return;
    runState = 'complete';
    cues.stop();
    send({ type: 'completed', ...completion });
    renderStatics();
  }

  function tellProgress(type: 'paused' | 'resumed' | 'stopped'): void {
    const { patternId, cycle } = progress();
    send({ type, patternId: patternId ?? '', cycle });
  }

  const dismiss = () => send({ type: 'dismissed' });

  // What the primary button does unless the view handles the click itself. During the countdown it
  // skips the rest of the wait.
  const onPrimary: Record<SessionRunState, () => void> = {
    idle: startRun,
    countdown: beginActiveRun,
    active: pauseRun,
    paused: resumeRun,
    complete: dismiss,
  };

  // Each command checks the state first, so one that comes late or twice, such as `pause` in a
  // pause, does nothing.
  const controls: Record<SessionOverlayControl, () => void> = {
    pause: () => runState === 'active' && pauseRun(),
    resume: () => runState === 'paused' && resumeRun(),
    stop: () => ['countdown', 'active', 'paused'].includes(runState) && stopRun(),
  };

  const stopFrames = startFrames((deltaMs, nowSeconds) => {
    if (!view) return;
    if (runState === 'active') {
      // The view reports the end of its run by returning a completion; until then the run goes on.
      const completion = view.advance(deltaMs, nowSeconds);
      if (completion) completeRun(completion);
    } else if (runState === 'countdown') {
      countdownMs -= deltaMs;
      // Rounded up, so a countdown of 3 seconds shows 3, 2, 1 and never 0: with 400 ms left it
      // still shows 1.
      if (countdownMs <= 0) beginActiveRun();
      else ui.setCountText(String(Math.ceil(countdownMs / 1000)));
    }
    view.renderFrame(breath, phaseCss);
    beat(nowSeconds);
    const breathesAlong = runState === 'countdown' || (runState === 'active' && !view.compact);
    // Compact views and runs that are idle, paused or complete come to rest 60 seconds after the
    // last touch. `breath` and `tint` then keep their values, and the light is marked as still. A
    // countdown, or an active view that isn't compact, keeps moving.
    const sleeps = !breathesAlong && nowSeconds > touchedAt + sleepsAfterSeconds;
    if (!sleeps) breathe(view, deltaMs, nowSeconds);
    const look = { breath, energy: energies[runState], tint: [...tint], rippledAt };
    if (orbPlace) orb.show({ ...orbPlace, ...look, still: sleeps || wantsRest.matches });
  });

  function breathe(shown: SessionPracticeView, deltaMs: number, nowSeconds: number): void {
    const isActive = runState === 'active';
    const settling = runState === 'countdown' && countdownMs < settlingMs;
    const target = shown.breathTarget(nowSeconds, settling);
    breath = approach(breath, target, isActive ? 0.16 : 0.05, deltaMs);
    // Outside an active run the light returns to the idle tint, whatever colour the last phase has
    // set.
    const wanted = isActive ? targetTint : idleTint;
    tint = tint.map((part, at) => approach(part, wanted[at] as number, 0.06, deltaMs)) as unknown as Tint;
  }

  const touch = () => {
    // In seconds, because the frame loop compares it with `nowSeconds`.
    touchedAt = performance.now() / 1000;
  };

  /** The dot of the present round swells a little. */
  function beat(nowSeconds: number): void {
    if (runState !== 'active' || wantsRest.matches) return;
    // Goes from 0 to 1 and back in 2.4 seconds, so the scale is 1 at the start, 1.35 after 1.2
    // seconds and 1 again at the end.
    const share = (1 - Math.cos((2 * Math.PI * nowSeconds) / beatSeconds)) / 2;
    setStyle(card.dots.box, '--beat', (1 + 0.35 * share).toFixed(2));
  }

  // The card

  const faces: Record<SessionRunState, () => ButtonFace> = {
    idle: () => ({ icon: icons.play, label: chromeText('start') }),
    countdown: () => ({ icon: icons.play, label: chromeText('startNow') }),
    active: () => ({ icon: icons.pause, label: chromeText('pause') }),
    paused: () => ({ icon: icons.play, label: chromeText('resume') }),
    complete: () => ({ icon: icons.done, label: chromeText('done') }),
  };

  function restartFace(): ButtonFace | null {
    const own = view?.secondaryContent?.(runState);
    // `undefined` asks for the usual face, while `null` hides the button, so `??` would not do
    // here.
    if (own !== undefined) return own;
    if (runState === 'idle' || runState === 'countdown') return null;
    return { icon: icons.restart, label: chromeText(runState === 'complete' ? 'again' : 'restart') };
  }

  function renderStatics(): void {
    if (!view) return;
    // A full redraw counts as a touch, so a change of state wakes a resting light.
    touch();
    view.renderStatics();
    renderAudioButton();
    label(card.closeButton, chromeText('close'), `${chromeText('close')} (Esc)`);
    label(card.infoButton, chromeText('about'));
    card.infoButton.hidden = !session.info;
    card.element.classList.toggle('is-complete', runState === 'complete');
    dress(card.primaryButton, view.primaryContent?.(runState) ?? faces[runState]());
    dress(card.restartButton, restartFace());
    setText(card.header.countUnit, view.countUnit ?? 's');
    card.pace.icon.innerHTML = view.paceIconSvg ?? icons.waveform;
    switcher.render();
    renderProgressMeta();
    renderPhaseText();
    // Draws the frame at once, so the card doesn't show the old state until the next one.
    view.renderFrame(breath, phaseCss);
    scheduleGeometry();
  }

  function renderAudioButton(): void {
    // `undefined` stands apart from `false`: it hides the button, while `false` shows it as muted.
    const enabled = cues.isEnabled();
    const { audioButton } = card;
    audioButton.hidden = enabled === undefined;
    audioButton.innerHTML = enabled ? icons.volumeOn : icons.volumeOff;
    audioButton.ariaPressed = String(!enabled);
    label(audioButton, chromeText(enabled ? 'mute' : 'unmute'));
  }

  function renderPhaseText(): void {
    if (!view) return;
    const text = view.headerText?.(runState) ?? headerText(view);
    // While active or paused, the view may have no phase to name yet. The card then keeps its
    // former text.
    if (!text) return;
    setText(card.header.title, text.title);
    setText(card.header.subtitle, text.subtitle ?? '');
    setText(card.header.source, session.from ?? '');
    tellPhase(view, text);
    const heading = card.header.practiceSwitch;
    if (heading.role)
      heading.ariaLabel = [text.title, text.subtitle, session.from].filter(Boolean).join('. ');
    const counts = runState === 'countdown' || (runState === 'active' && !view.hidesCount);
    // A view with a header of its own gets no count, not even in the countdown.
    card.header.count.hidden = !counts || view.headerText?.(runState) !== undefined;
    if (runState === 'idle') view.renderIdle?.();
    view.renderPhaseDetails();
  }

  /** For those who can't see it. What a practice plays speaks for itself. */
  function tellPhase({ headerText, isBrisk }: SessionPracticeView, { title, subtitle }: HeaderText): void {
    // Nothing is told when idle, when the view writes its own header, or when a cue has sounded
    // for the phase.
    const isTold = runState !== 'idle' && !headerText && !(runState === 'active' && isCued);
    const words = isBrisk && runState === 'active' ? [title] : [title, subtitle];
    const now = isTold ? words.filter(Boolean).join('. ') : '';
    if (now && now !== told) host.notify(sessionPhaseTold, now);
    // Set to empty when nothing is told, so the same words are told again after such a gap but not
    // on a mere redraw.
    told = now;
  }

  function headerText(shown: SessionPracticeView): HeaderText | undefined {
    // All entries of the table below are built on each call, so the phase is asked for only in the
    // states that have one.
    const phase = runState === 'active' || runState === 'paused' ? shown.runningPhase() : undefined;
    return {
      idle: { title: session.title, subtitle: session.subtitle ?? chromeText('idleGuidance') },
      countdown: { title: chromeText('getReady'), subtitle: chromeText('getReadyGuidance') },
      active: phase && { title: phase.name, subtitle: phase.guidance },
      paused: phase && { title: chromeText('paused'), subtitle: chromeText('pausedGuidance') },
      complete: { title: chromeText('complete'), subtitle: chromeText('completeGuidance') },
    }[runState];
  }

  function renderProgressMeta(): void {
    if (!view) return;
    view.renderProgressMeta();
    const name = root.dataset.petDisplayName?.trim() || 'your pet';
    const text = {
      idle: () => chromeText('footerReady'),
      countdown: () => chromeText('footerReady'),
      active: () => chromeText(shownFooter(), { name }),
      paused: () => chromeText(shownFooter(), { name }),
      complete: () => chromeText('footerComplete'),
    }[runState]();
    setText(card.footerText, text);
  }
  const shownFooter = () => view?.footerActiveKey ?? 'footerReady';

  const place = createPlacing(host, card, orb => {
    orbPlace = orb;
    changed();
  });

  /** Once the layout has settled. */
  function scheduleGeometry(): void {
    afterLayout(() => place());
  }
  // The second frame comes after the layout of the first, so sizes measured there include the
  // latest changes. If the practice has closed meanwhile, nothing is done.
  const afterLayout = (act: () => void) =>
    requestAnimationFrame(() => requestAnimationFrame(() => signal.aborted || act()));

  const switcher = createSwitcher({
    card,
    session: () => session,
    runState: () => runState,
    items: () => view?.headerMenuItems?.() ?? [],
    choosePractice: practiceId => send({ type: 'practiceSelected', practiceId }),
    name: () => chromeText('switchPractice'),
    changed,
    signal,
  });

  addEventListener('resize', scheduleGeometry, { signal });
  card.element.addEventListener('pointerenter', touch);
  // The second click of two would take back what the first has done, or hit what has come under the pointer.
  card.element.addEventListener(
    'click',
    event => {
      // `detail` counts clicks in quick succession. Capturing on the card stops the second one
      // before it reaches a button, except those that are meant to be pressed often.
      if (event.detail > 1 && !(event.target as Element).closest(pressedOften)) event.stopPropagation();
    },
    { capture: true },
  );
  // A view that returns something truthy has handled the click; otherwise the usual action for the
  // state follows.
  card.primaryButton.addEventListener('click', () => view?.onPrimary?.(runState) || onPrimary[runState]());
  card.restartButton.addEventListener('click', () => view?.onSecondary?.(runState) || startRun());
  card.closeButton.addEventListener('click', dismiss);
  card.infoButton.addEventListener('click', () => send({ type: 'infoOpened' }));
  card.audioButton.addEventListener('click', () => {
    const enabled = !cues.isEnabled();
    cues.setEnabled(enabled);
    renderAudioButton();
    send({ type: 'audioToggled', enabled });
  });
  document.addEventListener(
    'keydown',
    ({ key }) => {
      if (key !== 'Escape') return;
      // With the menu open, the first Escape closes only that and the second one the practice.
      if (switcher.isOpen()) switcher.close();
      else dismiss();
    },
    { signal },
  );

  function mount(next: SessionPracticeView): void {
    // The old view has to end and take its extra controls away before the new one puts its own in
    // place.
    unmount();
    view = next;
    card.element.classList.toggle('is-compact', next.compact === true);
    card.practiceRows.replaceChildren(...next.topRows);
    card.body.scrollTop = 0;
    for (const row of card.sharedRows) row.hidden = next.hidesSharedRows === true;
    if (next.extraControls) card.restartButton.before(next.extraControls);
  }

  function unmount(): void {
    view?.end?.();
    view?.extraControls?.remove();
    view = undefined;
  }

  function apply(payload: SessionRendererPayload): void {
    // Compared before the payload overwrites `session` and `opening`; afterwards both would look
    // unchanged.
    const isSame =
      payload.descriptor.kind === session.kind && payload.descriptor.practiceId === session.practiceId;
    // People who open it once more want to begin, unless they are in the middle of it.
    const beginsAnew = payload.opening !== opening && (runState === 'idle' || runState === 'complete');
    ({ opening, descriptor: session, chrome } = payload);
    cues.set(payload.audio);
    // The host has gone back to the height that it expects.
    afterLayout(() => place(true));
    // On the first call nothing has changed, but there is no view yet, so it goes on to build one.
    // A payload for a run under way ends here and leaves its clock alone.
    if (view && isSame && !beginsAnew) {
      view.update(session);
      return;
    }
    switcher.close();
    runState = 'idle';
    const create = practices[session.kind] as
      | ((ui: SessionPracticeContext, session: PracticeSession) => SessionPracticeView)
      | undefined;
    // Without a view for this kind there is nothing to show, so the host is asked to take the
    // overlay away.
    if (!create) {
      dismiss();
      return;
    }
    mount(create(ui, session));
    renderStatics();
    if (session.autoStart) startRun();
  }

  addStyles();
  document.body.append(overlay);
  apply(first);

  return {
    apply,
    control(wanted) {
      // A view that names no pattern yet, or no view at all, ignores commands of the host.
      if (progress().patternId) controls[wanted]();
    },
    place: scheduleGeometry,
    close() {
      closing.abort();
      // Frames stop before the light is closed, since another frame would show it again.
      stopFrames();
      orb.close();
      cues.set(null);
      unmount();
      changed();
      overlay.classList.add('is-leaving');
      // By the clock as well: where people want no motion, no animation ends.
      setTimeout(() => overlay.remove(), leavingMs);
    },
  };
}

function dress(button: HTMLElement, face: ButtonFace | null): void {
  button.hidden = !face;
  if (!face) return;
  const parts = [
    makeIcon('session-button-icon', face.icon),
    make('span', 'session-button-label', face.label),
  ];
  // Replaces the whole content, so nothing may keep a reference to the icon or label of a button
  // between redraws.
  button.replaceChildren(...(face.iconLast ? parts.reverse() : parts));
}
