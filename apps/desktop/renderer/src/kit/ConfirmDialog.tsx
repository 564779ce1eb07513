import type { ReactNode } from 'react';
import { useI18n } from '../app/i18n';
import { Button, type ButtonVariant } from './Button';
import { ModalDialog } from './ModalDialog';

/** Asks before something that can't be taken back, or that has to be understood. */
export function ConfirmDialog(props: {
  question: string;
  /** What goes with it. */
  text: string;
  /** What the button says that does it. */
  action: string;
  icon?: ReactNode;
  variant?: ButtonVariant;
  isBlocked?: boolean;
  /** Above the question. */
  sign?: ReactNode;
  /** What has to be decided first. */
  children?: ReactNode;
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
        {props.sign}
        <h2 id="question">{props.question}</h2>
        <p id="what-goes">{props.text}</p>
        {props.children}
        <footer>
          <Button variant="secondary" onClick={props.onClose}>
            {t('common.cancel')}
          </Button>
          <Button
            variant={props.variant ?? 'danger'}
            icon={props.icon}
            disabled={props.isBlocked ?? false}
            onClick={props.onConfirm}
          >
            {props.action}
          </Button>
        </footer>
      </div>
    </ModalDialog>
  );
}
