/** What the pet says to whoever talks with it or has written to it. */
import { t } from '../i18n';
import { type ActiveBubble, createPetBubbleArbiter, type PetBubbleArbiter } from '../pet-window';

export interface AnswerOptions {
  /** What was said ends with it, unless something else has taken its place by then. */
  signal?: AbortSignal;
  durationMs?: number;
  /** After its time it only makes room for other words, until somebody has read it. */
  stays?: true | undefined;
  /** People can mend it where they choose their models. */
  isOfModel?: true | undefined;
}

export interface Answers extends Pick<PetBubbleArbiter, 'handleAction' | 'handleDismissed' | 'endAll'> {
  say(text: string, options: AnswerOptions): void;
  /** Also one that makes room for others now. */
  current(): ActiveBubble | undefined;
  /** The one that is to be seen. */
  shown(): ActiveBubble | undefined;
}

/** From the keyboard, the button is some steps away. */
const buttonMs = 10_000;

interface AnswersDeps {
  isTypedInto(): boolean;
  /** Without a time of its own, as long as it takes to read. */
  timeToRead(text: string): number;
  /** Whether there are words that want its place. */
  doOthersWait(): boolean;
  changed(): void;
  openProviders?: (() => void) | undefined;
}

export function createAnswers(deps: AnswersDeps): Answers {
  const { isTypedInto, timeToRead, doOthersWait, changed, openProviders } = deps;
  let current: ActiveBubble | undefined;
  let hasHadItsTime = false;
  let timer: NodeJS.Timeout | undefined;
  const { show, handleAction, handleDismissed, endAll } = createPetBubbleArbiter((_, bubble) => {
    current = bubble;
    clearTimeout(timer);
    hasHadItsTime = false;
    changed();
  }, isTypedInto);

  function letOthersSpeak(): void {
    hasHadItsTime = true;
    changed();
  }

  return {
    handleAction,
    handleDismissed,
    endAll,
    current: () => current,
    shown: () => (hasHadItsTime && doOthersWait() ? undefined : current),
    say(text, options) {
      const { signal, isOfModel, stays } = options;
      const { durationMs = timeToRead(text) + (isOfModel ? buttonMs : 0) } = options;
      const mend = { id: 'providers', label: t('settings.nav.providers'), style: 'primary' } as const;
      const { dismiss } = show(
        'burrowly.assistant',
        {
          text,
          isAnswer: true,
          priority: 'urgent',
          ...(stays ? { sticky: true } : { durationMs }),
          dismissOn: ['click'],
          ...(isOfModel && { actions: [mend] }),
        },
        {
          onPresent() {
            if (stays) timer = setTimeout(letOthersSpeak, durationMs).unref();
          },
          onAction: () => openProviders?.(),
          onSubmit() {},
          onDismiss: () => signal?.removeEventListener('abort', dismiss),
        },
      );
      signal?.addEventListener('abort', dismiss);
    },
  };
}
