/** Breathing: in, hold and out, round after round. The orb breathes along. */
import type { BreathingSession, SessionBreathingPattern, SessionPhase } from '../../../protocol/practice';
import { make, setStyle, setText } from './elements';
import { icons } from './icons';
import { easeInOutSine, formatClock, formatNumber, formatSeconds } from './time';
import type { SessionPracticeContext, SessionPracticeView, Tint } from './view';

/**
 * Leads through a breathing pattern and draws it on the shared card. The position is three
 * variables: the phase, the rounds done and the time spent in the phase. advance() alone moves
 * them forward, reset() sets them back, and the render methods and breathTarget() only read them.
 * A new pattern, by a chip or from the host, goes through choose(), which restarts the clock and
 * tells the host.
 */
const phaseStyles = {
  in: { name: 'inhale', guidance: 'inhaleGuidance', tint: [0.42, 0.68, 1], css: '#7ab3ff' },
  hold: { name: 'hold', guidance: 'holdGuidance', tint: [0.72, 0.62, 1], css: '#b7a4ff' },
  out: { name: 'exhale', guidance: 'exhaleGuidance', tint: [0.3, 0.86, 0.78], css: '#4fdcc5' },
} as const satisfies Record<SessionPhase['kind'], { tint: Tint; [name: string]: unknown }>;

/** More rounds than these, or endless ones, are shown as a bar. */
const mostDots = 16;
/**
 * Ends the loop in advance() even where phases last 0 seconds, which would otherwise go round
 * forever in an endless pattern.
 */
const mostPhasesAtOnce = 16;

export function createBreathingPractice(
  ui: SessionPracticeContext,
  session: BreathingSession,
): SessionPracticeView<BreathingSession> {
  const { card, chromeText } = ui;
  const chips = make('div', 'session-pattern-chips');
  chips.role = 'group';
  let shown = session;
  // Kept apart from the session's own patternId, since a click changes it first. update() compares
  // against it, so a session that merely repeats the choice doesn't restart the round.
  let chosenId = session.patternId;
  let phaseIndex = 0;
  let roundsDone = 0;
  let phaseMs = 0;

  // A pause counts as running, so the card keeps its place in the round.
  const isRunning = () => ui.runState() === 'active' || ui.runState() === 'paused';
  // An id that isn't in the list falls back to the first pattern, so the list must not be empty.
  const pattern = () =>
    (shown.patterns.find(({ id }) => id === chosenId) ?? shown.patterns[0]) as SessionBreathingPattern;
  const phase = () => pattern().phases[phaseIndex] as SessionPhase;
  const progress = () => Math.min(1, phaseMs / (phase().seconds * 1000));

  // The id is set first, because the cue, the drawing and the message below all read it through
  // pattern(). A cue sounds only in an active run; otherwise onBegin() plays the first one.
  function choose(id: string): void {
    chosenId = id;
    ui.resetClock();
    if (ui.runState() === 'active') {
      ui.triggerPulse();
      ui.stopCuePlayback();
      ui.playPhaseCue(phase().kind, pattern().id);
    }
    ui.renderStatics();
    ui.send({ type: 'patternChanged', patternId: pattern().id });
  }

  function renderChips(): void {
    const { patterns } = shown;
    chips.hidden = patterns.length < 2;
    // Buttons are kept while their number stays the same. update() empties the row beforehand,
    // which makes the numbers differ and so brings in changed names and timings.
    if (chips.childElementCount !== patterns.length) chips.replaceChildren(...patterns.map(createChip));
    for (const [at, chip] of chips.querySelectorAll<HTMLElement>('button').entries()) {
      const isChosen = chip.dataset.patternId === pattern().id;
      // Under a pointer that rests it would hide the rounds all the while.
      chip.title = isRunning() ? '' : (patterns[at]?.hint ?? '');
      chip.classList.toggle('is-selected', isChosen);
      chip.ariaPressed = String(isChosen);
    }
  }

  function createChip({ id, name, phases }: SessionBreathingPattern): HTMLElement {
    const timing = phases.map(({ seconds }) => formatNumber(seconds)).join('-');
    const chip = make(
      'button',
      'session-pattern-chip',
      make('span', 'session-chip-name', name),
      make('span', 'session-chip-timing', timing),
    );
    chip.dataset.patternId = id;
    chip.addEventListener('click', () => {
      // After the end even the chosen pattern can be clicked to get back to the start. Before
      // that, a click on it must not restart a running round.
      if (ui.runState() === 'complete') ui.returnToIdle();
      else if (id === pattern().id) return;
      choose(id);
    });
    return chip;
  }

  // One segment for each phase, in the same order: renderPhaseDetails() and renderFrame() find
  // them by place.
  function renderSteps(): void {
    card.steps.replaceChildren();
    for (const { kind, seconds } of pattern().phases)
      ui.appendStepSegment(seconds, `${chromeText(phaseStyles[kind].name)} · ${formatSeconds(seconds)}`);
  }

  function renderDots(): void {
    const { cycles } = pattern();
    // A null means endless. With 16 rounds there are 16 dots, with 17 a bar.
    const hasDots = cycles !== null && cycles <= mostDots;
    const { box, bar } = card.dots;
    box.hidden = !hasDots;
    bar.hidden = hasDots;
    if (hasDots) box.replaceChildren(...Array.from({ length: cycles }, () => make('span', 'session-dot')));
  }

  function renderCount(): void {
    const { cycles } = pattern();
    const { count } = card.dots;
    const hasBegun = isRunning() || ui.runState() === 'complete';
    // The round under way is one more than those done. After the last of 5 that would be 6, hence
    // the cap below, which shows 5 / 5.
    const round = roundsDone + 1;
    if (cycles === null)
      setText(count, hasBegun ? chromeText('cycleN', { n: round }) : chromeText('untilStopped'));
    else if (!hasBegun) setText(count, chromeText('cyclesCount', { count: cycles }));
    else count.replaceChildren(make('span', 'count-current', `${Math.min(round, cycles)}`), ` / ${cycles}`);
  }

  return {
    topRows: [chips],
    footerActiveKey: 'footerBreathing',
    isBrisk: true,

    update(next) {
      shown = next;
      chips.replaceChildren();
      // The new pattern may have fewer phases than the old one, and phase() must not reach past
      // its end. Rounds and time are left alone, so a run goes on through an update.
      phaseIndex = Math.min(phaseIndex, pattern().phases.length - 1);
      if (next.patternId !== chosenId) choose(next.patternId);
      else ui.renderStatics();
    },
    reset() {
      phaseIndex = 0;
      roundsDone = 0;
      phaseMs = 0;
    },
    canStart: () => true,
    eventProgress: () => ({ patternId: pattern().id, cycle: roundsDone + 1 }),
    onBegin: () => ui.playPhaseCue(phase().kind, pattern().id),

    advance(deltaMs) {
      const { id, phases, cycles } = pattern();
      // Time beyond a phase's end is carried over, so the rhythm doesn't drift. At 3900 ms of a 4
      // s phase, a step of 200 ms gives 4100: the next phase begins with 100 ms already spent.
      phaseMs += deltaMs;
      for (let passed = 0; passed < mostPhasesAtOnce; passed++) {
        const lengthMs = phase().seconds * 1000;
        if (phaseMs < lengthMs) break;
        phaseMs -= lengthMs;
        phaseIndex += 1;
        ui.triggerPulse();
        if (phaseIndex === phases.length) {
          phaseIndex = 0;
          roundsDone += 1;
          // Never true for endless patterns, as null equals no number. The last round returns
          // before a cue can sound, and the answer tells the caller that the run is over.
          if (roundsDone === cycles) {
            phaseMs = 0;
            return { patternId: id, cycles };
          }
          ui.renderProgressMeta();
        }
        // Only after the index has wrapped, so that phase() is already the new one.
        ui.playPhaseCue(phase().kind, id);
        ui.renderPhaseText();
      }
      return undefined;
    },

    breathTarget(nowSeconds, settling) {
      if (ui.runState() === 'complete') return 0.3;
      if (settling) return 0.02;
      // At rest it sways between 0.16 and 0.28, once in nearly 8 seconds.
      if (!isRunning()) return 0.22 + 0.06 * Math.sin(0.8 * nowSeconds);
      // Breathing in goes up from 0 to 1 and breathing out comes back down. A hold looks at the
      // phase before it; for a hold in first place, at(-1) gives the last phase of the round.
      const { kind } = phase();
      if (kind === 'in') return easeInOutSine(progress());
      if (kind === 'out') return 1 - easeInOutSine(progress());
      // It rests as the breath before has left it.
      return pattern().phases.at(phaseIndex - 1)?.kind === 'out' ? 0.06 : 1;
    },

    renderStatics() {
      card.header.icon.innerHTML = icons.leaf;
      card.middle.phaseWord.hidden = true;
      renderChips();
      renderSteps();
      renderDots();
      // Phases of 4, 7 and 8 seconds make 19, and 60 / 19 is shown as 3.2 / min. Number() drops a
      // bare zero, so 10 seconds read 6 and not 6.0.
      const length = secondsOf(pattern().phases);
      setText(card.pace.value, `${Number((60 / length).toFixed(1))} / min`);
      setText(card.pace.label, chromeText('breathPace'));
    },

    renderProgressMeta() {
      renderCount();
      const isOver = ui.runState() === 'complete';
      for (const [at, dot] of [...card.dots.box.children].entries()) {
        dot.classList.toggle('is-done', isOver || (isRunning() && at < roundsDone));
        dot.classList.toggle('is-current', isRunning() && at === roundsDone);
      }
    },

    // Also sets the colour, so asking for the text has an effect on the card. A phase's own label
    // goes before the general guidance.
    runningPhase() {
      const { kind, label } = phase();
      const { name, guidance, tint, css } = phaseStyles[kind];
      ui.setPhaseColor(tint, css);
      return { name: chromeText(name), guidance: label ?? chromeText(guidance) };
    },

    renderPhaseDetails() {
      const isOver = ui.runState() === 'complete';
      for (const [at, step] of [...card.steps.children].entries()) {
        step.classList.toggle('is-active', isRunning() && at === phaseIndex);
        step.classList.toggle('is-done', isOver || (isRunning() && at < phaseIndex));
      }
    },

    renderFrame(breath, phaseCss) {
      const { phases, cycles } = pattern();
      const isActive = ui.runState() === 'active';
      const share = isRunning() ? progress() : 0;
      const length = secondsOf(phases);
      // Seconds into this round. Halfway through the second phase of 4-7-8 that is 4 + 3.5 = 7.5.
      const inRound = isRunning() ? secondsOf(phases.slice(0, phaseIndex)) + phase().seconds * share : 0;
      // Rounded up, so 4 seconds count 4, 3, 2, 1 and don't show 0 while the phase lasts.
      if (isActive) ui.setCountText(String(Math.ceil(phase().seconds - phaseMs / 1000)));

      const elapsed = roundsDone * length + inRound;
      // With 5 rounds of 19 seconds, 2 of them done and 7.5 seconds into the third, 95 - 45.5
      // leaves 49.5. Before the start it is the full length.
      const left = ui.runState() === 'complete' ? 0 : (cycles ?? 0) * length - elapsed;
      setText(card.timer.value, formatClock(cycles === null ? elapsed : left));
      setText(card.timer.label, chromeText(cycles === null ? 'elapsed' : 'remaining'));
      // The bar fills anew with each round and doesn't show the whole session: 7.5 of 19 seconds
      // are 39.5%.
      if (!card.dots.bar.hidden)
        setStyle(card.dots.barFill, 'width', `${((100 * inRound) / length).toFixed(1)}%`);

      // The lungs grow from 0.88 to 1.12 of their size as the breath goes from 0 to 1.
      setStyle(card.middle.lungs, 'scale', (0.88 + 0.24 * breath).toFixed(3));
      setStyle(card.middle.lungs, 'color', isActive ? phaseCss : '');
      for (const [at, fill] of [
        ...card.steps.querySelectorAll<HTMLElement>('.session-step-fill'),
      ].entries()) {
        const filled = isRunning() ? (at < phaseIndex ? 1 : at === phaseIndex ? share : 0) : 0;
        setStyle(fill, 'width', `${(100 * filled).toFixed(1)}%`);
      }
    },
  };
}

/**
 * An empty list gives 0, which renderFrame() relies on in the first phase.
 */
const secondsOf = (phases: readonly SessionPhase[]): number =>
  phases.reduce((sum, { seconds }) => sum + seconds, 0);
