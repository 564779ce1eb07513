/** Listening: somebody tells a track part by part, and the card shows the words. */
import type { PlayerSession } from '../../../protocol/practice';
import { make, setStyle, setText } from './elements';
import { icons } from './icons';
import { fetchSound, loadSound, releaseSound } from './media';
import { createPlayerRun } from './player-run';
import { formatClock } from './time';
import { createChoice, createTransport } from './transport';
import { isUnderWay, type SessionPracticeContext, type SessionPracticeView } from './view';

/**
 * In pixels, and the same as the line-height of .session-player-caption in the styles. If they
 * differ, the caption stops between lines.
 */
const lineHeight = 17;

/** People who want it quiet want it quiet next time as well. */
let muted = false;

/**
 * The run decides which part is on and reports changes through renderPart, while renderFrame asks
 * it for whatever moves steadily: the bar, the clock and the scrolling caption. Session and track
 * are read anew through functions, so an update or another choice takes effect without building
 * the run again.
 */
export function createPlayerPractice(
  ui: SessionPracticeContext,
  session: PlayerSession,
): SessionPracticeView<PlayerSession> {
  const { chromeText } = ui;
  const words = make('span', 'session-player-words');
  const caption = make('div', 'session-player-caption', words);
  caption.ariaLive = 'polite';
  const partLabel = make('span', 'session-player-part');
  const barFill = make('span', 'session-player-bar-fill');
  const time = make('span', 'session-player-time');
  const bar = make('span', 'session-player-bar', barFill);
  const progress = make('div', 'session-player-progress', partLabel, bar, time);
  let shown = session;
  /** The line of the caption that is being told. */
  let followed = 0;

  const isOver = () => ui.runState() === 'complete';
  const isRunning = () => isUnderWay(ui.runState());
  const choice = createChoice(ui, {
    first: session.trackId,
    entries: () => shown.tracks,
    icon: icons.headphones,
    // A new track makes the noted lengths worthless, so the run is reset first. While paused it
    // stays idle at the first part, and resume starts it from there.
    changed() {
      run.reset();
      if (ui.runState() === 'active') run.skipTo(0);
    },
  });
  const track = choice.chosen;
  const count = () => track().segments.length;

  // One element serves all parts, so the muted setting outlasts a change of part.
  const sound = new Audio();
  sound.muted = muted;
  const run = createPlayerRun({
    sound,
    parts: () => track().segments.map(({ audioUrl }) => audioUrl),
    gapSeconds: () => shown.segmentGapSeconds,
    // At 70 ms a letter, a caption of 200 gets 14 seconds to be read; up to 128 letters the
    // minimum of 9 seconds holds.
    lettersOf: part => track().segments[part]?.caption?.length ?? 0,
    // Answering false makes the run show the part as text. The signal doesn't reach the fetch, so
    // that may finish after a skip; the run then ignores the answer.
    async load(url, signal) {
      const blob = await fetchSound(ui, url);
      return blob !== undefined && loadSound(sound, blob, signal);
    },
    release: () => releaseSound(sound),
    prepare: url => void ui.resolveMedia(url),
    isActive: () => ui.runState() === 'active',
    changed: renderPart,
    finished: () => ui.completeRun({ patternId: track().id, cycles: count() }),
  });
  const transport = createTransport(ui, {
    previous: run.previous,
    next: run.next,
    mute() {
      muted = !muted;
      sound.muted = muted;
      renderControls();
    },
  });

  function renderPart(): void {
    const { segments } = track();
    const state = run.state();
    // Before the start the first caption serves as a preview. After the end the run still stands
    // at its last part, so those words remain.
    setText(words, segments[isRunning() || isOver() ? run.part() : 0]?.caption ?? '');
    caption.classList.toggle('is-loading', state === 'loading');
    caption.classList.toggle('is-read', state === 'text-only');
    const telling = { loading: 'mediaLoading', 'text-only': 'mediaUnavailable' } as const;
    // Written in either case rather than removed, since the :not selector in the styles would
    // match a caption without the attribute too.
    caption.dataset.status = state === 'loading' || state === 'text-only' ? chromeText(telling[state]) : '';
    const n = isOver() ? count() : run.part() + 1;
    setText(partLabel, `${n}/${count()}`);
    partLabel.title = chromeText('partOf', { n, total: count() });
  }

  /** Where a part has more words than the card has room for. In between, people may look elsewhere. */
  function followWords(): void {
    const line = Math.floor((run.told() * words.offsetHeight) / lineHeight);
    // Who has paused reads at their own pace.
    if (line === followed || (ui.runState() === 'paused' && run.state() === 'text-only')) return;
    // Remembering the line means scrolling once per line, not in each frame, which would undo
    // people's own scrolling. When a new part loads, told() falls to 0 and the caption returns to
    // its top.
    followed = line;
    caption.scrollTop = line * lineHeight;
  }

  const renderControls = () => transport.render({ canSkip: isRunning(), muted });

  return {
    topRows: [caption, progress],
    extraControls: transport.element,
    ...choice.face,

    update(next) {
      // Comes first, because the choice and count() read the tracks from it.
      shown = next;
      choice.update(next.trackId);
      // It may have fewer parts now.
      if (run.part() >= count()) run.skipTo(count() - 1);
    },
    reset: run.reset,
    eventProgress: () => ({ patternId: track().id, cycle: run.part() + 1 }),
    onBegin: () => run.skipTo(0),
    onPause: run.pause,
    onResume: run.resume,
    // Nothing to do by the clock here: the sound's events and the run's own timers move it from
    // part to part.
    advance: () => undefined,
    end() {
      run.reset();
      choice.end();
    },

    headerText(state) {
      const { title, subtitle } = track();
      // Missing pieces are dropped, so no separator is left standing alone.
      const about = [shown.title, subtitle, shown.narrationNote].filter(Boolean).join(' · ');
      const told = { countdown: 'getReady', paused: 'paused', complete: 'complete' } as const;
      return {
        title,
        subtitle: state === 'idle' || state === 'active' ? about : chromeText(told[state]),
      };
    },

    renderStatics() {
      // The same colour twice, as fractions and as hex: 0.55 of 255 is 8c, 0.62 is 9e. Change both
      // together.
      ui.setPhaseColor([0.55, 0.62, 1], '#8c9eff');
      choice.renderCover();
      renderPart();
      renderControls();
    },
    renderPhaseDetails() {},
    // Swings between 0.20 and 0.44 about every 11.4 seconds while active, and more faintly,
    // between 0.17 and 0.27, about every 7.9 seconds otherwise. Once complete it rests at 0.3.
    breathTarget(nowSeconds) {
      if (isOver()) return 0.3;
      if (ui.runState() === 'active') return 0.32 + 0.12 * Math.sin(0.55 * nowSeconds);
      return 0.22 + 0.05 * Math.sin(0.8 * nowSeconds);
    },
    renderFrame() {
      // Parts count equally, however long they are: halfway through the second of four gives (1 +
      // 0.5) / 4, or 37.5%.
      const passed = isOver() ? 1 : isRunning() ? (run.part() + run.share()) / count() : 0;
      setStyle(barFill, 'width', `${(100 * passed).toFixed(1)}%`);
      // Unlike the bar, the clock leaves out parts that were only read.
      setText(time, formatClock(run.heardSeconds()));
      followWords();
    },
  };
}
