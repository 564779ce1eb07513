/** Grounding: what can be seen, heard, felt, one sense after the other, ticked off at one's own pace. */
import type { GroundingSession, SessionGroundingStep } from '../../../protocol/practice';
import { strokeIcon } from '../../../protocol/stroke-icon';
import { make, makeIcon, setStyle, setText } from './elements';
import { icons } from './icons';
import { formatClock } from './time';
import type { SessionPracticeContext, SessionPracticeView, Tint } from './view';

/**
 * Leads through the steps of a grounding session, whose items people tick off. The place of the
 * current step and one set of ticks for each step are the whole progress; time is counted only to
 * be shown. The primary and secondary buttons move between steps, and the primary one ends the run
 * on the last. A move redraws the card through renderStatics(), while a tick only refreshes marks
 * and counts, so the list stays as it is.
 */
const senseStyles: readonly { tint: Tint; css: string }[] = [
  { tint: [0.42, 0.68, 1], css: '#7ab3ff' },
  { tint: [0.3, 0.86, 0.78], css: '#4fdcc5' },
  { tint: [0.72, 0.62, 1], css: '#b7a4ff' },
  { tint: [0.94, 0.72, 0.42], css: '#f0b86b' },
  { tint: [0.95, 0.56, 0.69], css: '#f28fb0' },
];

export function createGroundingPractice(
  ui: SessionPracticeContext,
  session: GroundingSession,
): SessionPracticeView<GroundingSession> {
  const { card, chromeText } = ui;
  const list = make('ul', 'session-grounding-list');
  let { steps } = session;
  let at = 0;
  /** The ticked items of each step, by their places. */
  let ticked = steps.map(() => new Set<number>());
  let elapsedMs = 0;
  /** What the list holds. */
  let listOf: SessionGroundingStep | 'summary' | undefined;

  const isActive = () => ui.runState() === 'active';
  const isOver = () => ui.runState() === 'complete';
  const step = () => steps[at] as SessionGroundingStep;
  const isLast = () => at === steps.length - 1;
  // Colours start over after the fifth: the step at place 5 gets the first one again.
  const styleOf = (place: number) => senseStyles[place % senseStyles.length] as { tint: Tint; css: string };
  const tickedIn = (place: number) => ticked[place]?.size ?? 0;
  const found = () => ticked.reduce((sum, { size }) => sum + size, 0);
  const total = () => steps.reduce((sum, { items }) => sum + items.length, 0);
  const iconOf = ({ iconPaths }: SessionGroundingStep) => (iconPaths ? strokeIcon(iconPaths) : icons.anchor);
  /** How much of a step is done, from 0 to 1. */
  function shareOf(place: number): number {
    // The order matters. After the end all steps are full, also those with items left open;
    // outside a run all are empty. In a run the steps behind count as done whatever was ticked,
    // and the current one with 2 of 5 ticks gives 0.4.
    if (isOver()) return 1;
    if (!isActive() || place > at) return 0;
    return place < at ? 1 : tickedIn(at) / step().items.length;
  }

  function toggle(item: number): void {
    if (!isActive()) return;
    const ofStep = ticked[at];
    // delete() answers whether the item was there, so one that wasn't is added.
    if (!ofStep?.delete(item)) ofStep?.add(item);
    ui.triggerPulse();
    renderTicks();
    renderShares();
    ui.renderProgressMeta();
  }

  // Ticks stay where they are, so going back shows them again. The callers make sure that the
  // place exists.
  function moveTo(place: number): void {
    at = place;
    ui.triggerPulse();
    ui.renderStatics();
  }

  function renderList(): void {
    const wanted = isOver() ? 'summary' : step();
    // Compared by identity: the same step keeps its buttons, and with them the keyboard's place.
    // Steps that come with an update are new objects, and reset() clears the memory, so both get a
    // new list.
    if (listOf !== wanted) {
      listOf = wanted;
      list.classList.toggle('is-summary', isOver());
      list.replaceChildren(...(isOver() ? steps.map(createSummary) : step().items.map(createItem)));
      card.body.scrollTop = 0;
      // Another list can have another height.
      ui.scheduleGeometry();
    }
    renderTicks();
  }

  function renderTicks(): void {
    list.classList.toggle('is-inert', !isActive() && !isOver());
    for (const [item, button] of list.querySelectorAll('button').entries()) {
      const isTicked = ticked[at]?.has(item) === true;
      button.classList.toggle('is-checked', isTicked);
      button.ariaPressed = String(isTicked);
      // Outside a run toggle() ignores clicks, so the keyboard passes the items by as well.
      button.tabIndex = isActive() ? 0 : -1;
    }
  }

  function createItem({ text, guidance }: SessionGroundingStep['items'][number], place: number): HTMLElement {
    const texts = make('span', 'session-grounding-texts', make('span', 'session-grounding-text', text));
    if (guidance) texts.append(make('span', 'session-grounding-guidance', guidance));
    const button = make(
      'button',
      'session-grounding-item',
      makeIcon('session-grounding-check', icons.tick),
      texts,
    );
    // Only the item's place is remembered. That is enough because the list holds the items of the
    // current step, and toggle() looks up the ticks of that one.
    button.addEventListener('click', () => toggle(place));
    return make('li', '', button);
  }

  function createSummary(of: SessionGroundingStep, place: number): HTMLElement {
    const row = make(
      'li',
      'session-grounding-summary',
      makeIcon('session-grounding-summary-icon', iconOf(of)),
      make('span', 'session-grounding-summary-label', of.prompt),
      make('span', 'session-grounding-summary-count', `${tickedIn(place)} / ${of.items.length}`),
    );
    row.style.setProperty('--sense-color', styleOf(place).css);
    return row;
  }

  function renderTrack(): void {
    card.steps.replaceChildren();
    // Each counts 1, where breathing hands in seconds: these steps have no length of their own.
    for (const { label, items } of steps) ui.appendStepSegment(1, `${items.length} · ${label}`);
  }

  function renderShares(): void {
    for (const [place, segment] of [...card.steps.children].entries()) {
      const fill = segment.querySelector<HTMLElement>('.session-step-fill');
      if (!fill) continue;
      const share = shareOf(place);
      setStyle(fill, 'width', `${(100 * share).toFixed(1)}%`);
      setStyle(fill, 'background', styleOf(place).css);
      segment.classList.toggle('is-active', isActive() && place === at);
      // Also true for the current step as soon as its last item is ticked.
      segment.classList.toggle('is-sense-done', share === 1);
    }
  }

  return {
    topRows: [list],
    footerActiveKey: 'footerGrounding',
    pausable: false,
    countUnit: '',
    paceIconSvg: icons.noticed,

    update(next) {
      ({ steps } = next);
      // Ticks are kept by place, and those past the end of a shorter step are dropped: of 0, 3 and
      // 4, a step with 4 items keeps 0 and 3. A step that is new begins without any.
      ticked = steps.map(
        ({ items }, place) => new Set([...(ticked[place] ?? [])].filter(item => item < items.length)),
      );
      // Fewer steps must not leave the current place beyond the last one.
      at = Math.min(at, steps.length - 1);
      ui.renderStatics();
    },
    reset() {
      at = 0;
      ticked = steps.map(() => new Set());
      elapsedMs = 0;
      listOf = undefined;
    },
    canStart: () => true,
    eventProgress: () => ({ patternId: 'grounding', cycle: at + 1 }),
    onBegin() {},
    // The card's middle tile is shared, and breathing never shows the lungs again by itself.
    // Without this they would stay hidden for it.
    end() {
      const { lungs, phaseWord } = card.middle;
      lungs.hidden = false;
      phaseWord.classList.remove('is-icon');
      phaseWord.style.color = '';
      phaseWord.replaceChildren();
    },
    // People end it, not time.
    advance(deltaMs) {
      elapsedMs += deltaMs;
      return undefined;
    },

    primaryContent() {
      if (!isActive()) return undefined;
      return isLast()
        ? { icon: icons.done, label: chromeText('finish') }
        : { icon: icons.next, label: chromeText('next'), iconLast: true };
    },
    onPrimary() {
      // False leaves the click to the caller, true says that it was dealt with here.
      // primaryContent() makes the same distinction with undefined.
      if (!isActive()) return false;
      // What is handed on as cycles is the number of ticked items over all steps, not a number of
      // rounds.
      if (isLast()) ui.completeRun({ patternId: 'grounding', cycles: found() });
      else moveTo(at + 1);
      return true;
    },
    secondaryContent() {
      if (!isActive()) return undefined;
      // On the first step there is nothing to go back to, which is null; undefined stands for no
      // active run.
      return at === 0 ? null : { icon: icons.back, label: chromeText('back') };
    },
    onSecondary() {
      if (!isActive()) return false;
      // On the first step nothing moves, but the answer is still true, so the click goes no
      // further.
      if (at > 0) moveTo(at - 1);
      return true;
    },

    breathTarget(nowSeconds) {
      if (isOver()) return 0.82;
      if (!isActive()) return 0.22 + 0.06 * Math.sin(0.8 * nowSeconds);
      // Ticks move it within a step, but by 0.9 at most, so that moving on still adds a little. In
      // the third of 5 steps with half the items ticked, (2 + 0.45) / 5 is 0.49, which gives about
      // 0.45 below. Even a finished last step stays under the 0.82 shown at the end.
      const journey = (at + 0.9 * shareOf(at)) / steps.length;
      return 0.16 + 0.6 * journey + 0.03 * Math.sin(0.9 * nowSeconds);
    },

    renderStatics() {
      const icon = isActive() ? iconOf(step()) : icons.anchor;
      card.header.icon.innerHTML = icon;
      const { lungs, phaseWord } = card.middle;
      lungs.hidden = true;
      phaseWord.hidden = false;
      phaseWord.classList.add('is-icon');
      phaseWord.innerHTML = icon;
      phaseWord.style.color = isActive() ? styleOf(at).css : '';
      setText(card.pace.label, chromeText('noticed'));
      card.dots.box.hidden = false;
      card.dots.bar.hidden = true;
      // One dot for each item of the step. The summary has none, as its rows carry the counts.
      const dots = isOver() ? [] : step().items;
      card.dots.box.replaceChildren(...dots.map(() => make('span', 'session-dot')));
      renderList();
      renderTrack();
    },
    renderProgressMeta() {
      // During a step it counts that step's items, such as 2 / 5; after the end, those of all
      // steps.
      const [now, of] = isOver() ? [found(), total()] : [tickedIn(at), step().items.length];
      card.dots.count.replaceChildren(make('span', 'count-current', String(now)), ` / ${of}`);
      for (const [item, dot] of [...card.dots.box.children].entries())
        dot.classList.toggle('is-done', ticked[at]?.has(item) === true);
      setText(card.pace.value, `${found()} / ${total()}`);
    },
    runningPhase() {
      const { tint, css } = styleOf(at);
      ui.setPhaseColor(tint, css);
      // The number of items to look for. It doesn't go down as they are ticked.
      ui.setCountText(String(step().items.length));
      return { name: step().title, guidance: step().prompt };
    },
    renderPhaseDetails() {
      renderTicks();
      renderShares();
    },
    renderFrame() {
      setText(card.timer.value, formatClock(elapsedMs / 1000));
      setText(card.timer.label, chromeText('elapsed'));
    },
  };
}
