import type { ComponentProps, ReactNode } from 'react';
import { Button } from './Button';
import { ClearIcon } from './icons';
import { ModalDialog } from './ModalDialog';

/** One thing, close up. Its head and its actions stay in sight, and what lies between them scrolls. */
export function DetailDialog(
  props: {
    picture: ReactNode;
    eyebrow: ReactNode;
    title: string;
    /** Beside the title. */
    status?: ReactNode;
    /** What the button in the corner says. */
    closeText: string;
    onClose(): void;
    /** What Escape and a click beside it do, where that isn't the same. */
    onDismiss?(): void;
    /** Buttons. */
    actions?: ReactNode;
  } & Omit<ComponentProps<typeof ModalDialog>, 'isOpen' | 'onClose'>,
) {
  const { picture, eyebrow, title, status, closeText, actions, children, className = '', ...dialog } = props;
  const { onDismiss = props.onClose } = props;
  return (
    <ModalDialog isOpen {...dialog} onClose={onDismiss} className={`detail ${className}`.trim()}>
      <header className="detail-head">
        {picture}
        <div className="detail-name">
          <p className="eyebrow">{eyebrow}</p>
          <h2 id={props.titleId} title={title}>
            {title}
          </h2>
        </div>
        {status}
        <Button variant="secondary" size="compact" icon={<ClearIcon />} onClick={props.onClose}>
          {closeText}
        </Button>
      </header>
      <div className="detail-body">{children}</div>
      {actions && <footer className="detail-actions">{actions}</footer>}
    </ModalDialog>
  );
}
