/** What players have in common: small buttons on a small card, and what is chosen in its header. */
import { label, make } from './elements';
import { icons } from './icons';
import {
  type ButtonFace,
  type ChromeKey,
  isUnderWay,
  type SessionPracticeContext,
  type SessionRunState,
} from './view';

/** Previous, next and mute. The card puts its own buttons between them. */
export function createTransport(
  { chromeText }: Pick<SessionPracticeContext, 'chromeText'>,
  actions: { previous(): void; next(): void; mute(): void },
) {
  const createButton = (classes: string, icon: string, act: () => void) => {
    const button = make('button', `session-player-btn ${classes}`);
    button.innerHTML = icon;
    button.addEventListener('click', act);
    return button;
  };
  const previous = createButton('is-prev', icons.previousPart, actions.previous);
  const next = createButton('is-next', icons.nextPart, actions.next);
  const mute = createButton('is-mute', icons.heard, actions.mute);

  return {
    element: make('div', 'session-player-controls', previous, next, mute),
    render({ canSkip, muted, silent = muted }: { canSkip: boolean; muted: boolean; silent?: boolean }) {
      previous.disabled = !canSkip;
      next.disabled = !canSkip;
      mute.innerHTML = silent ? icons.muted : icons.heard;
      const names: [HTMLElement, ChromeKey][] = [
        [previous, 'previousPart'],
        [next, 'nextPart'],
        [mute, muted ? 'unmuteAudio' : 'muteAudio'],
      ];
      for (const [button, name] of names) label(button, chromeText(name));
    },
  };
}

/** A track or a scene. */
interface Entry {
  id: string;
  title: string;
  coverUrl?: string | undefined;
}

export interface ChoiceDeps<Chosen extends Entry> {
  first: string;
  entries(): readonly Chosen[];
  /** Stands in where an entry has no picture. */
  icon: string;
  /** Another one is chosen, and a run goes on with it. */
  changed(): void;
}

/** The entry that is played. The card's header shows it, and has the menu of all. */
export function createChoice<Chosen extends Entry>(
  ui: SessionPracticeContext,
  { first, entries, icon, changed }: ChoiceDeps<Chosen>,
) {
  const { chromeText } = ui;
  const picture = ui.card.header.icon;
  let chosenId = first;
  const chosen = () => (entries().find(({ id }) => id === chosenId) ?? entries()[0]) as Chosen;

  function choose(id: string): void {
    const isOver = ui.runState() === 'complete';
    if (id === chosen().id && !isOver) return;
    chosenId = id;
    if (isOver) ui.returnToIdle();
    ui.send({ type: 'patternChanged', patternId: chosen().id });
    changed();
    ui.renderStatics();
  }

  return {
    chosen,
    choose,
    /** The plugin has changed something, and perhaps what is chosen. */
    update(id: string) {
      if (id === chosen().id) ui.renderStatics();
      else choose(id);
    },
    renderCover: () => renderCover(picture, chosen().coverUrl, icon),
    end: () => picture.classList.remove('has-cover'),

    /** What players have in common on the card. */
    face: {
      footerActiveKey: 'footerListening',
      compact: true,
      hidesSharedRows: true,
      hidesCount: true,
      canStart: () => true,
      // Its buttons show icons alone.
      primaryContent(state: SessionRunState): ButtonFace {
        if (state === 'active') return { icon: icons.pause, label: chromeText('pause') };
        if (state === 'complete') return { icon: icons.done, label: chromeText('done') };
        return { icon: icons.play, label: chromeText(state === 'paused' ? 'resume' : 'start') };
      },
      /** Players need no restart on the way. */
      secondaryContent: (state: SessionRunState): null | undefined => (isUnderWay(state) ? null : undefined),
      headerMenuItems: () =>
        entries().map(({ id, title, coverUrl }) => ({
          label: title,
          imageUrl: coverUrl,
          iconSvg: icon,
          current: id === chosen().id,
          select: () => choose(id),
        })),
      renderProgressMeta() {},
      runningPhase: () => undefined,
    },
  } as const;
}

function renderCover(box: HTMLElement, url: string | undefined, icon: string): void {
  const showIcon = () => {
    box.classList.remove('has-cover');
    box.innerHTML = icon;
  };
  if (!url) {
    showIcon();
    return;
  }
  if (box.querySelector('img')?.src === url) return;
  const cover = Object.assign(new Image(), { src: url, alt: '' });
  cover.addEventListener('error', () => cover.isConnected && showIcon());
  box.classList.add('has-cover');
  box.replaceChildren(cover);
}
