/** The field in which people write to the pet, with the button that sends and the one that ends an answer. */
export interface MessageField {
  /** What stands there already stays, and so does its cursor. */
  show(draft: string): void;
  /** With what its button does about the answer that is under way, or about what is being said; nothing while there is neither. */
  setAnswering(cancel: { label: string; sends: boolean } | undefined): void;
  /** With the cursor behind the last word. */
  focus(): void;
  /** Or the cursor would go on blinking where nobody sees it, and be out of sight when the field comes back. */
  blur(): void;
}

export interface MessageFieldActions {
  typed(draft: string): void;
  send(): void;
  cancel(): void;
}

export function createMessageField(
  form: HTMLFormElement,
  { typed, send, cancel }: MessageFieldActions,
): MessageField {
  const field = form.querySelector('textarea') as HTMLTextAreaElement;
  const [sendButton, cancelButton] = form.querySelectorAll('button') as unknown as [
    HTMLButtonElement,
    HTMLButtonElement,
  ];

  field.addEventListener('input', () => typed(field.value));
  field.addEventListener('keydown', event => {
    // An input method uses Enter for its own suggestions.
    if (event.key !== 'Enter' || event.shiftKey || event.isComposing) return;
    event.preventDefault();
    send();
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    send();
  });
  cancelButton.addEventListener('click', cancel);
  // Who stops an answer by a double click finds this button under the second one.
  sendButton.addEventListener('click', event => {
    if (event.detail > 1) event.preventDefault();
  });

  /** As high as its words, between the limits of its style. */
  function fit(): void {
    // A scroll bar would take its room from the words.
    Object.assign(field.style, { height: '', overflow: 'hidden' });
    Object.assign(field.style, { height: `${field.scrollHeight}px`, overflow: '' });
  }

  return {
    show(draft) {
      if (field.value !== draft) field.value = draft;
      sendButton.disabled = draft.trim() === '';
      fit();
    },
    setAnswering(cancel) {
      const hadFocus = [sendButton, cancelButton].includes(document.activeElement as HTMLButtonElement);
      sendButton.hidden = cancel !== undefined;
      cancelButton.hidden = cancel === undefined;
      if (cancel) cancelButton.title = cancelButton.ariaLabel = cancel.label;
      cancelButton.classList.toggle('is-sending', cancel?.sends);
      // A button that goes would take the keyboard along.
      if (hadFocus) field.focus();
    },
    blur: () => field.blur(),
    focus() {
      field.focus();
      field.setSelectionRange(field.value.length, field.value.length);
    },
  };
}
