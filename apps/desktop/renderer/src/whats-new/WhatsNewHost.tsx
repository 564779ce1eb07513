/** Shows, once after an update, what the user hasn't read yet. */
import { useEffect, useState } from 'react';
import type { ControlCenterApi } from '../../../protocol/control-center';
import type { PendingWhatsNew } from '../../../protocol/whats-new';
import type { MessageKey } from '../../../src/i18n';
import { messageOf } from '../app/api';
import { WhatsNewModal } from './WhatsNewModal';

/** The dialog waits until the screen behind it has settled. */
export const whatsNewOpenDelayMs = 350;

type Api = Pick<ControlCenterApi, 'getWhatsNew' | 'markWhatsNewSeen' | 'openWhatsNewLink'>;

export function WhatsNewHost({ api }: { api: Api }) {
  const [pending, setPending] = useState<PendingWhatsNew<MessageKey>>();
  const [isOpen, setOpen] = useState(false);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    // Clearing the timer isn't enough: when the component goes before the answer has come, there
    // is no timer yet, and the late answer would start one.
    let isGone = false;
    api.getWhatsNew().then(answer => {
      if (isGone || !answer || answer.entries.length === 0) return;
      timer = setTimeout(() => {
        logWhatsNew('shown', { versions: answer.entries.map(({ version }) => version) });
        setPending(answer as PendingWhatsNew<MessageKey>);
        setOpen(true);
      }, whatsNewOpenDelayMs);
    }, logFailure('load'));
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
  }, [api]);

  // Every way out of the dialog ends here. The pending entries stay set, so the modal remains
  // mounted and is only told that it is closed.
  function close(reason: string): void {
    setOpen(false);
    logWhatsNew('dismissed', { reason });
    // Marked only on closing, so a window that goes while the dialog is still open leaves the
    // entries unread.
    api.markWhatsNewSeen().catch(logFailure('mark seen'));
  }

  if (!pending) return null;
  return (
    <WhatsNewModal
      isOpen={isOpen}
      pending={pending}
      onClose={() => close('close')}
      onOpenLink={(version, linkId) => {
        api.openWhatsNewLink(version, linkId).catch(logFailure('open link'));
        close(`link:${linkId}`);
      }}
    />
  );
}

const tag = '[ControlCenterWhatsNew]';
const logWhatsNew = (event: string, fields: object) =>
  console.info(`${tag} ${JSON.stringify({ event, ...fields })}`);
/**
 * Takes the step's name first and returns the handler, so it can be passed straight to a rejected
 * promise.
 */
const logFailure = (what: string) => (failure: unknown) =>
  console.error(`${tag} ${what} failed: ${messageOf(failure)}`);
