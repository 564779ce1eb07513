import type { ReactNode } from 'react';
import { useI18n } from '../app/i18n';
import { Button } from './Button';
import { ModalDialog } from './ModalDialog';

/** Asks before something that can't be taken back. */
export function ConfirmDialog(props: {
  question: string;
  /** What goes with it. */
  text: string;
  /** What the button says that does it. */
  action: string;
  icon: ReactNode;
  onConfirm(): void;
  onClose(): void;
}) {
  const { t } = useI18n();
  return (
    <ModalDialog
      isOpen
      role="alertdialog"
      titleId="question"
      descriptionId="what-goes"
      onClose={props.onClose}
    >
      <div className="confirm">
        <h2 id="question">{props.question}</h2>
        <p id="what-goes">{props.text}</p>
        <footer>
          <Button variant="secondary" onClick={props.onClose}>
            {t('common.cancel')}
          </Button>
          <Button variant="danger" icon={props.icon} onClick={props.onConfirm}>
            {props.action}
          </Button>
        </footer>
      </div>
    </ModalDialog>
  );
}
