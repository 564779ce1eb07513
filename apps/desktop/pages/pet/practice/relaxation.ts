/** Muscle relaxation: tense one group of muscles, let go, and on to the next. The orb closes and opens along. */
import type { PmrSession, SessionPmrStep } from '../../../protocol/practice';
import { make, setStyle, setText } from './elements';
import { icons } from './icons';
import { easeInOutSine, formatClock, formatSeconds } from './time';
import { isUnderWay, type SessionPracticeContext, type SessionPracticeView, type Tint } from './view';

/**
 * Each colour is given twice, as channels from 0 to 1 and as CSS: e6 is 230, and 230 / 255 is
 * about 0.9.
 */
const phaseStyles = {
  tense: { tint: [0.9, 0.64, 0.42], css: '#e6a36b' },
  release: { tint: [0.3, 0.86, 0.78], css: '#4fdcc5' },
} as const satisfies Record<string, { tint: Tint; css: string }>;
type Phase = keyof typeof phaseStyles;

/**
 * The place in the run is held by at, phase and phaseMs. advance moves it on, reset and update set
 * it right, and the render functions only read it. Whether the run is active, paused or over is
 * known to ui alone.
 */
export function createRelaxationPractice(
  ui: SessionPracticeContext,
  session: PmrSession,
): SessionPracticeView<PmrSession> {
  const { card, chromeText } = ui;
  const picture = make('img', 'session-illustration-img');
  const well = make('div', 'session-illustration', picture);
  const columns = { tense: createColumn('tense'), release: createColumn('release') };
  const cues = make('div', 'session-pmr-cues', columns.tense.element, columns.release.element);
  let { steps } = session;
  let at = 0;
  let phase: Phase = 'tense';
  let phaseMs = 0;
  /** Whose cues the columns hold. */
  let cuesOf: SessionPmrStep | undefined;

  const isRunning = () => isUnderWay(ui.runState());
  const isOver = () => ui.runState() === 'complete';
  // The cast holds while there is at least one step: advance stops at the last one, and update
  // pulls at back into a shorter list.
  const step = () => steps[at] as SessionPmrStep;
  /** Before the run it is the first, afterwards the last. */
  const shownAt = () => (isOver() ? steps.length - 1 : isRunning() ? at : 0);
  const shown = () => steps[shownAt()] as SessionPmrStep;
  const lengthMs = () => 1000 * (phase === 'tense' ? step().tenseSeconds : step().releaseSeconds);
  // Capped, since an update can make the phase shorter than the time already spent in it.
  const progress = () => Math.min(1, phaseMs / lengthMs());
  // Without a second argument it takes the phase at the moment of the call.
  const wordOf = ({ tenseLabel, releaseLabel }: SessionPmrStep, of = phase) =>
    of === 'tense' ? tenseLabel : releaseLabel;

  /** A row that comes or goes changes the card's height. */
  function setShown(row: HTMLElement, isShown: boolean): void {
    // True when the row is already as wanted; then no new geometry is asked for.
    if (row.hidden !== isShown) return;
    row.hidden = !isShown;
    ui.scheduleGeometry();
  }

  function renderPicture(): void {
    const { name, tenseImageUrl, releaseImageUrl } = shown();
    // The tensed picture also stands for the time before the run. Release and the end show the
    // released one, or the tensed one where there is no other.
    const tenses = !isOver() && (!isRunning() || phase === 'tense');
    const url = tenses ? tenseImageUrl : (releaseImageUrl ?? tenseImageUrl);
    setShown(well, url !== undefined);
    if (!url || picture.src === url) return;
    picture.src = url;
    picture.alt = name;
  }

  function renderCues(): void {
    const { tenseCues, releaseCues } = shown();
    setShown(cues, tenseCues !== undefined);
    if (!tenseCues || !releaseCues) return;
    // Compared by identity, so the lists are rebuilt only for another step, or for the new objects
    // that an update brings.
    if (cuesOf !== shown()) {
      cuesOf = shown();
      columns.tense.fill(wordOf(shown(), 'tense'), tenseCues);
      columns.release.fill(wordOf(shown(), 'release'), releaseCues);
    }
    // Before the run neither column is active; afterwards release stays so.
    const active = isOver() ? 'release' : isRunning() ? phase : undefined;
    cues.classList.toggle('has-active', active !== undefined);
    for (const name of ['tense', 'release'] as const)
      columns[name].element.classList.toggle('is-active', name === active);
  }

  // Tense is added first and release second. renderPhaseDetails and renderFrame find the two by
  // that order.
  function renderTrack(): void {
    const { tenseSeconds, releaseSeconds } = shown();
    card.steps.replaceChildren();
    ui.appendStepSegment(tenseSeconds, `${wordOf(shown(), 'tense')} · ${formatSeconds(tenseSeconds)}`);
    ui.appendStepSegment(releaseSeconds, `${wordOf(shown(), 'release')} · ${formatSeconds(releaseSeconds)}`);
  }

  // Must not be called in the release of the last step, as at would leave the list; advance
  // returns before that.
  function beginNextPhase(): void {
    if (phase === 'tense') {
      phase = 'release';
      return;
    }
    phase = 'tense';
    at += 1;
    renderTrack();
    ui.renderProgressMeta();
  }

  // A picture that can't be loaded takes its whole row away.
  picture.addEventListener('error', () => setShown(well, false));

  return {
    topRows: [well, cues],
    footerActiveKey: 'footerRelaxing',

    update(next) {
      ({ steps } = next);
      // With at 4 and a new list of three steps, it goes on at 2, from the beginning of the
      // current phase. Otherwise the time already spent is kept.
      if (at >= steps.length) {
        at = steps.length - 1;
        phaseMs = 0;
      }
      ui.renderStatics();
    },
    reset() {
      at = 0;
      phase = 'tense';
      phaseMs = 0;
    },
    canStart: () => true,
    eventProgress: () => ({ patternId: 'pmr', cycle: 1 }),
    onBegin() {},
    // Gives back the tile, the lungs and the pace that renderStatics changed on the card.
    end() {
      card.middle.tile.classList.add('is-middle');
      card.middle.lungs.hidden = false;
      card.pace.tile.hidden = false;
    },

    advance(deltaMs) {
      phaseMs += deltaMs;
      // A loop, because one long delta can span several phases, and lengthMs changes with each.
      // What is left over is carried on: 4900 ms of a 5-second phase plus 200 ms begin the next
      // one at 100 ms.
      while (phaseMs >= lengthMs()) {
        phaseMs -= lengthMs();
        ui.triggerPulse();
        // Returned before at moves on, so the last step stays the current one. All steps together
        // are one cycle.
        if (phase === 'release' && at === steps.length - 1) return { patternId: 'pmr', cycles: 1 };
        beginNextPhase();
        ui.renderPhaseText();
      }
      return undefined;
    },

    breathTarget(nowSeconds, settling) {
      if (isOver()) return 0.3;
      if (settling) return 0.35;
      if (!isRunning()) return 0.22 + 0.06 * Math.sin(0.8 * nowSeconds);
      const eased = easeInOutSine(progress());
      // Tensing closes the orb from 0.45 to 0.08, and letting go opens it from there to 0.62.
      return phase === 'tense' ? 0.45 - 0.37 * eased : 0.08 + 0.54 * eased;
    },

    renderStatics() {
      card.header.icon.innerHTML = icons.person;
      card.middle.tile.classList.remove('is-middle');
      card.middle.lungs.hidden = true;
      card.middle.phaseWord.hidden = false;
      card.pace.tile.hidden = true;
      card.dots.box.hidden = true;
      card.dots.bar.hidden = false;
      renderTrack();
    },
    renderProgressMeta() {
      const { count } = card.dots;
      const total = steps.length;
      const hasBegun = isRunning() || isOver();
      // During and after the run the number gets an element of its own, apart from the total.
      if (!hasBegun) setText(count, chromeText('groupProgress', { n: 1, total }));
      else count.replaceChildren(make('span', 'count-current', String(shownAt() + 1)), ` / ${total}`);
    },
    renderIdle: () => setText(card.middle.phaseWord, wordOf(shown(), 'tense')),
    runningPhase() {
      const { tint, css } = phaseStyles[phase];
      ui.setPhaseColor(tint, css);
      const { name, tenseCues, tenseCue, releaseCue } = step();
      setText(card.middle.phaseWord, wordOf(step()));
      // The columns tell what to do, where there are any.
      const guidance = tenseCues ? wordOf(step()) : phase === 'tense' ? tenseCue : releaseCue;
      return { name, guidance };
    },
    renderPhaseDetails() {
      for (const [count, segment] of [...card.steps.children].entries()) {
        const isNow = isRunning() && count === (phase === 'tense' ? 0 : 1);
        segment.classList.toggle('is-active', isNow);
        // Tense is done as soon as release runs; both are done at the end.
        segment.classList.toggle('is-done', isOver() || (isRunning() && phase === 'release' && count === 0));
      }
      renderPicture();
      renderCues();
    },

    renderFrame() {
      // Rounded up, so a phase of 5 seconds begins at 5 and shows 1 in its last second. While
      // paused, the text is left alone.
      if (ui.runState() === 'active') ui.setCountText(String(Math.ceil((lengthMs() - phaseMs) / 1000)));
      const length = secondsOf(steps);
      const inStep = (phase === 'tense' ? 0 : step().tenseSeconds) + phaseMs / 1000;
      // Three steps of 5 + 10 seconds last 45. Two seconds into the release of the second one, 15
      // + 5 + 2 = 22 have passed, which leaves 23 and fills the bar to 48.9%.
      const elapsed = isOver() ? length : isRunning() ? secondsOf(steps.slice(0, at)) + inStep : 0;
      setText(card.timer.value, formatClock(length - elapsed));
      setText(card.timer.label, chromeText('remaining'));
      setStyle(card.dots.barFill, 'width', `${((100 * elapsed) / length).toFixed(1)}%`);

      // Once release has begun, the part for tensing stays full.
      const tensed = phase === 'tense' ? progress() : 1;
      const released = phase === 'tense' ? 0 : progress();
      const filled = isOver() ? [1, 1] : isRunning() ? [tensed, released] : [0, 0];
      for (const [count, fill] of card.steps.querySelectorAll<HTMLElement>('.session-step-fill').entries())
        setStyle(fill, 'width', `${(100 * (filled[count] ?? 0)).toFixed(1)}%`);
    },
  };
}

const secondsOf = (steps: readonly SessionPmrStep[]): number =>
  steps.reduce((sum, { tenseSeconds, releaseSeconds }) => sum + tenseSeconds + releaseSeconds, 0);

/** What to do, point by point. */
function createColumn(phase: Phase) {
  const title = make('div', 'session-cues-title');
  const list = make('ol', 'session-cues-list');
  const element = make(
    'div',
    `session-cues-col is-${phase}`,
    make('div', 'session-cues-header', title),
    list,
  );
  return {
    element,
    // Replaces all points at once and numbers them from 1.
    fill(name: string, cues: readonly string[]) {
      setText(title, name);
      list.replaceChildren(
        ...cues.map((cue, at) =>
          make(
            'li',
            'session-cue-item',
            make('span', 'session-cue-badge', String(at + 1)),
            make('span', 'session-cue-text', cue),
          ),
        ),
      );
    },
  };
}
