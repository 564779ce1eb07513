/*
 * Keeps a draft of `value` and hands it to `onSave` only on Enter or by the button. Both do
 * nothing while the draft equals the stored value.
 */
import { useEffect, useState } from 'react';
import { useI18n } from '../app/i18n';
import { Button } from './Button';
import { SaveIcon } from './icons';
import { Field } from './sections';

/** A line for programs, such as a path, which is saved by a button of its own. */
export function SavedTextField(props: {
  label: string;
  value: string;
  placeholder: string;
  onSave(value: string): void;
  disabled: boolean;
}) {
  const { label, value, disabled } = props;
  const { t } = useI18n();
  const [edited, setEdited] = useState(value);
  // A newly stored value replaces the draft, even one that isn't saved yet. As long as `value`
  // stays the same, the draft stays too.
  useEffect(() => setEdited(value), [value]);
  return (
    <div className="saved-field">
      <Field caption={label}>
        <input
          className="text-field code-field"
          value={edited}
          placeholder={props.placeholder}
          spellCheck={false}
          disabled={disabled}
          onChange={event => setEdited(event.target.value)}
          onKeyDown={event => {
            // With nothing to save or take back, Escape goes on to the dialog around the field.
            if (edited === value) return;
            // An Enter that ends a composition, as in Japanese input, only accepts the word.
            if (event.key === 'Enter' && !event.nativeEvent.isComposing) props.onSave(edited);
            if (event.key !== 'Escape') return;
            // Takes back what was typed, and leaves the dialog around it open.
            event.stopPropagation();
            setEdited(value);
          }}
        />
      </Field>
      <Button
        variant="secondary"
        size="compact"
        icon={<SaveIcon />}
        ariaLabel={`${t('common.save')}: ${label}`}
        disabled={disabled || edited === value}
        onClick={() => props.onSave(edited)}
      >
        {t('common.save')}
      </Button>
    </div>
  );
}
