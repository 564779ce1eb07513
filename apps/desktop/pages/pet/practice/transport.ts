/** What players have in common: small buttons on a small card, and a picture in its header. */
import { label, make } from './elements';
import { icons } from './icons';
import type { ButtonFace, ChromeKey, SessionPracticeContext, SessionRunState } from './view';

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

/** The buttons of a small card show icons alone. */
export const playerFaces = ({ chromeText }: Pick<SessionPracticeContext, 'chromeText'>) => ({
  primaryContent(state: SessionRunState): ButtonFace {
    if (state === 'active') return { icon: icons.pause, label: chromeText('pause') };
    if (state === 'complete') return { icon: icons.done, label: chromeText('done') };
    return { icon: icons.play, label: chromeText(state === 'paused' ? 'resume' : 'start') };
  },
  /** Players need no restart on the way. */
  secondaryContent: (state: SessionRunState): null | undefined =>
    state === 'active' || state === 'paused' ? null : undefined,
});

/** `icon` stands in where there is no picture. */
export function renderCover(box: HTMLElement, url: string | undefined, icon: string): void {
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
