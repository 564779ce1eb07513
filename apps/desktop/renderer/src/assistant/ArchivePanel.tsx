/** What people and their pet have said, as the disk keeps it. */
import { type RefObject, useCallback, useEffect, useId, useRef, useState } from 'react';
import type { ConversationHistoryMessage } from '../../../protocol/conversation';
import { controlCenterApi } from '../app/api';
import { writeTime } from '../app/dates';
import { useI18n } from '../app/i18n';
import { useAction } from '../app/use-action';
import { useLatest } from '../app/use-latest';
import { Banners } from '../kit/Banners';
import { Boundary } from '../kit/Boundary';
import { Button } from '../kit/Button';
import { GlassCard } from '../kit/GlassCard';
import { RefreshArrowsIcon, RemoveIcon } from '../kit/icons';
import { ModalDialog } from '../kit/ModalDialog';
import { NothingYet } from '../kit/NothingYet';
import { Pill } from '../kit/Pill';

export function ArchivePanel() {
  const { t } = useI18n();
  const { busyLabel, error, success, run, showError, forgetError } = useAction();
  // Undefined until the first answer, which is not the same as an empty list: the one shows the
  // loading hint, the other that there is nothing yet.
  const [messages, setMessages] = useState<ConversationHistoryMessage[]>();
  const [filter, setFilter] = useState('');
  const [isConfirming, setConfirming] = useState(false);
  /** The last one that was deleted here. */
  const [deleted, setDeleted] = useState<{ message: ConversationHistoryMessage; at: number }>();
  const latest = useLatest();
  const list = useRef<HTMLOListElement>(null);
  useLaidOutInSteps(list);
  const isLocked = busyLabel !== '';
  // An empty search finds everything, since every text includes the empty string.
  const sought = filter.trim().toLowerCase();
  const found = messages?.filter(message => holds(message, sought)) ?? [];
  // The deleted message is no longer in `messages`, so it is put back for display alone, where its
  // button can restore it. With a, b, c and b deleted, `messages` is a, c and `deleted.at` is 1,
  // which shows a, b, c again. It stays in sight whatever the search says, but `found` and the
  // counts made from it leave it out. `toSpliced` copies, so the state isn't changed in place, and
  // an index past the end appends.
  const shown = deleted
    ? messages
        ?.toSpliced(deleted.at, 0, deleted.message)
        .filter(message => message === deleted.message || found.includes(message))
    : found;

  // Goes through `latest`, so that of two quick refreshes only the newer answer counts. It doesn't
  // use `run`, so nothing is locked meanwhile. All it depends on keeps its identity, and so the
  // effect below loads once on mounting and not after each render.
  const load = useCallback(() => {
    forgetError();
    return latest(controlCenterApi.getConversationHistory(), setMessages, showError);
  }, [latest, showError, forgetError]);
  useEffect(() => void load(), [load]);

  // `run` locks the buttons meanwhile and turns whatever is thrown in here into the error banner.
  const forget = (message: ConversationHistoryMessage) =>
    run(t('settings.archive.delete'), async () => {
      const { deleted } = await controlCenterApi.deleteConversationHistoryMessage(message.id);
      // The list is fetched before the answer is judged, so that it is up to date even when the
      // host deleted nothing.
      setMessages(await controlCenterApi.getConversationHistory());
      if (!deleted) throw new Error(t('assistant.archive.notDeleted'));
      // `messages` is still the list of the render in which the button was clicked, because
      // setting the state doesn't change it within this call. That is why the old position can
      // still be found. Only one message is remembered: deleting another replaces it, and the
      // earlier one can't be brought back from here any more.
      setDeleted({ message, at: messages?.indexOf(message) ?? 0 });
      return t('assistant.archive.deleted');
    });
  const bringBack = (message: ConversationHistoryMessage) =>
    run(t('assistant.archive.bringBack'), async () => {
      // The host answers with the whole list, the restored message included. The placeholder has
      // to go along with it, or the message would be listed twice. If the call fails, neither line
      // runs and the button stays for another try.
      setMessages(await controlCenterApi.restoreConversationHistoryMessage(message));
      setDeleted(undefined);
      // Nothing to say: the message standing in its place again is enough, and no success banner
      // appears.
      return undefined;
    });
  // The dialog closes only after the host has cleared the archive. On a failure everything after
  // the call is skipped, so the question stays open and the list stays as it was. Forgetting
  // `deleted` also takes away the offer to bring that message back.
  const clear = () =>
    run(t('settings.archive.clear'), async () => {
      await controlCenterApi.clearConversationHistory();
      setMessages([]);
      setDeleted(undefined);
      setConfirming(false);
      return t('settings.archive.toast.cleared');
    });

  return (
    <>
      <Banners error={error} success={success} />
      <GlassCard className="settings-card archive-head">
        <p className="eyebrow">{t('settings.archive.eyebrow')}</p>
        <div className="settings-head">
          <h2>{t('settings.archive.title')}</h2>
          <div className="archive-actions quiet">
            <Button
              variant="secondary"
              size="compact"
              icon={<RefreshArrowsIcon />}
              disabled={isLocked}
              onClick={load}
            >
              {t('settings.archive.refresh')}
            </Button>
            <Button
              variant="danger"
              size="compact"
              icon={<RemoveIcon />}
              disabled={isLocked || !messages?.length}
              onClick={() => setConfirming(true)}
            >
              {t('settings.archive.clear')}
            </Button>
          </div>
        </div>
        <p className="settings-intro">{t('settings.archive.description')}</p>
        <Boundary
          title={t('settings.archive.boundary.title')}
          text={t('settings.archive.boundary.description')}
        />
      </GlassCard>
      {messages && messages.length > 0 && (
        <div className="archive-tools">
          <input
            type="search"
            className="search"
            placeholder={t('settings.archive.searchPlaceholder')}
            aria-label={t('settings.archive.searchPlaceholder')}
            value={filter}
            onChange={event => setFilter(event.target.value)}
          />
          <p className="hint" role="status">
            {found.length === messages.length
              ? t(messages.length === 1 ? 'assistant.archive.one' : 'assistant.archive.count', {
                  count: messages.length,
                })
              : t('assistant.archive.found', { count: found.length, total: messages.length })}
          </p>
        </div>
      )}
      {!messages && !error && (
        <p className="hint archive-empty" role="status">
          {t('assistant.archive.loading')}
        </p>
      )}
      {messages?.length === 0 && (
        <NothingYet
          title={t('settings.archive.empty.title')}
          text={t('settings.archive.empty.description')}
        />
      )}
      {messages && messages.length > 0 && found.length === 0 && (
        <div className="archive-empty">
          <h3>{t('assistant.archive.noMatch')}</h3>
          <p>{t('assistant.archive.searchOther')}</p>
        </div>
      )}
      <ol ref={list} className="archive">
        {turnsOf(shown ?? []).map(turn => (
          <li key={turn[0]?.turnId} className="glass">
            {turn.map(message => (
              <article key={message.id} data-archive-message-id={message.id}>
                {message === deleted?.message ? (
                  <div className="archive-deleted">
                    <p className="hint">{t('settings.archive.toast.deleted')}</p>
                    <Button
                      variant="secondary"
                      size="compact"
                      disabled={isLocked}
                      onClick={() => bringBack(message)}
                    >
                      {t('assistant.archive.bringBack')}
                    </Button>
                  </div>
                ) : (
                  <ArchivedMessage message={message} isLocked={isLocked} onDelete={forget} />
                )}
              </article>
            ))}
          </li>
        ))}
      </ol>
      <ClearDialog
        isOpen={isConfirming}
        isBusy={isLocked}
        onClose={() => setConfirming(false)}
        onClear={clear}
      />
    </>
  );
}

/**
 * Twelve turns take three frames: five, five and two.
 */
const turnsAFrame = 5;

/**
 * Screen readers hear nothing of what the engine hasn't laid out. All words at once would hold up the page for half a
 * second, so those out of sight follow bit by bit.
 */
function useLaidOutInSteps(list: RefObject<HTMLElement | null>): void {
  // There is no dependency list on purpose: the effect runs after every render, so turns that a
  // search or a reload adds are marked too. Each run first cancels the frame that the one before
  // still had pending, so there is never more than one chain of frames.
  useEffect(() => {
    let frame = requestAnimationFrame(goOn);
    function goOn(): void {
      // The attribute is set on the element itself and React doesn't know of it, so it outlasts
      // renders and a marked turn isn't done again.
      const left = [...(list.current?.children ?? [])].filter(turn => !turn.hasAttribute('data-laid-out'));
      for (const turn of left.slice(0, turnsAFrame)) turn.setAttribute('data-laid-out', '');
      if (left.length > turnsAFrame) frame = requestAnimationFrame(goOn);
    }
    return () => cancelAnimationFrame(frame);
  });
}

/**
 * `sought` has to be in lower case already, as only the message's side is converted here. The role
 * is compared as it is stored, not as the translated name on the pill.
 */
const holds = ({ text, role, turnId }: ConversationHistoryMessage, sought: string): boolean =>
  [text, role, turnId].some(words => words.toLowerCase().includes(sought));

/** A question and its answer belong together. */
function turnsOf(messages: readonly ConversationHistoryMessage[]): ConversationHistoryMessage[][] {
  // A map keeps the order in which its keys came, so a turn stands where its first message was,
  // and messages of one turn needn't be neighbours: turn ids 1, 2, 1 give the first and third
  // message together, then the second. No turn is ever empty.
  const turns = new Map<string, ConversationHistoryMessage[]>();
  for (const message of messages) turns.set(message.turnId, [...(turns.get(message.turnId) ?? []), message]);
  return [...turns.values()];
}

/** Whatever is longer would push the others out of sight. */
const longText = 1200;
/** Tells which message a button is for. */
const beginningLength = 120;

function ArchivedMessage(props: {
  message: ConversationHistoryMessage;
  isLocked: boolean;
  onDelete(message: ConversationHistoryMessage): void;
}) {
  const { message, isLocked, onDelete } = props;
  const { t } = useI18n();
  // `createdAt` must make a valid date, since `toISOString` throws a RangeError on any other.
  const { role, turnId, text, createdAt } = message;
  // Decided once, when the message first appears: 1199 characters are open at once, 1200 are
  // clamped. There is a button to open it, but none to clamp it again.
  const [isOpen, setOpen] = useState(text.length < longText);
  // Ties the delete button to the hidden beginning of the text. A hidden element can still serve
  // as a description.
  const beginning = useId();
  const time = writeTime(createdAt, undefined, 'second');
  const author = t(role === 'user' ? 'settings.archive.user' : 'settings.archive.assistant');
  return (
    <>
      <header>
        <Pill tone={role === 'user' ? 'blue' : 'purple'}>{author}</Pill>
        <time dateTime={new Date(createdAt).toISOString()}>{time}</time>
        <code>turn:{turnId.slice(0, 8)}</code>
        <button
          type="button"
          className="icon-button"
          // A question and its answer may be of the same second.
          aria-label={`${t('assistant.archive.deleteFrom', { time })}: ${author}`}
          aria-describedby={beginning}
          title={t('settings.archive.delete')}
          disabled={isLocked}
          onClick={() => onDelete(message)}
        >
          <RemoveIcon />
        </button>
      </header>
      <span id={beginning} hidden>
        {text.slice(0, beginningLength)}
      </span>
      <p dir="auto" data-clamped={!isOpen}>
        {text}
      </p>
      {!isOpen && (
        <button type="button" className="text-button" onClick={() => setOpen(true)}>
          {t('assistant.archive.showAll')}
        </button>
      )}
    </>
  );
}

/**
 * Only asks and reports the choice; the panel decides when it closes. `isBusy` is true while any
 * action of the panel runs, and then both buttons are disabled.
 */
function ClearDialog(props: { isOpen: boolean; isBusy: boolean; onClose(): void; onClear(): void }) {
  const { isOpen, isBusy, onClose, onClear } = props;
  const { t } = useI18n();
  const [title, description] = [useId(), useId()];
  return (
    <ModalDialog
      isOpen={isOpen}
      onClose={onClose}
      isBusy={isBusy}
      role="alertdialog"
      titleId={title}
      descriptionId={description}
      className="modal-default archive-question"
    >
      <h2 id={title}>{t('settings.archive.clearConfirm.title')}</h2>
      <p id={description}>{t('settings.archive.clearConfirm.description')}</p>
      <footer>
        <Button variant="secondary" disabled={isBusy} onClick={onClose}>
          {t('common.cancel')}
        </Button>
        <Button variant="danger" disabled={isBusy} onClick={onClear}>
          {t(isBusy ? 'assistant.archive.clearing' : 'settings.archive.clear')}
        </Button>
      </footer>
    </ModalDialog>
  );
}
