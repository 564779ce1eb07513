/** A dialog over the page. Whoever opened it decides in `onClose` whether it closes. */
import { type ReactNode, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useDialogFocus } from './dialog-focus';

export function ModalDialog(props: {
  isOpen: boolean;
  onClose?(): void;
  titleId?: string;
  descriptionId?: string;
  ariaLabel?: string;
  /** Names the backdrop, for those who can't see that a click beside the dialog closes it. */
  closeLabel?: string;
  closeOnBackdropClick?: boolean;
  preventEscapeClose?: boolean;
  isBusy?: boolean;
  children: ReactNode;
  /** Sets the size. */
  className?: string;
  role?: 'dialog' | 'alertdialog';
}) {
  const { isOpen, onClose, closeOnBackdropClick = true, preventEscapeClose = false, isBusy = false } = props;
  const box = useRef<HTMLDivElement>(null);
  const onEscape = preventEscapeClose || isBusy ? undefined : onClose;
  useDialogFocus(box, isOpen, onEscape, `${isBusy} ${preventEscapeClose}`);
  if (!isOpen) return null;
  // Beside the page, which rests meanwhile. It isn't blurred: the engine leaves seams where something moves above it.
  return createPortal(
    <div className="modal-overlay">
      {/* The keyboard closes the dialog with Escape instead. */}
      <button
        type="button"
        className="modal-backdrop"
        tabIndex={-1}
        aria-label={props.closeLabel}
        aria-hidden={!props.closeLabel}
        // The keyboard stays in a dialog that doesn't close: a second click may land here.
        onMouseDown={event => event.preventDefault()}
        onClick={closeOnBackdropClick && !isBusy ? onClose : undefined}
      />
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: it is always one of the two dialog roles. */}
      <div
        ref={box}
        role={props.role ?? 'dialog'}
        aria-modal="true"
        aria-labelledby={props.titleId}
        aria-describedby={props.descriptionId}
        aria-label={props.ariaLabel}
        className={`modal-box ${props.className ?? 'modal-default'}`}
        tabIndex={-1}
      >
        {props.children}
      </div>
    </div>,
    document.body,
  );
}
