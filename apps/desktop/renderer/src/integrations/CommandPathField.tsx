/*
 * Edits a path as a local draft and hands it to the parent only on a click on Save. The button
 * stays disabled while the draft equals the stored value.
 */
import { useEffect, useState } from 'react';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { SaveIcon } from '../kit/icons';

/** Where an agent's program lies, if not where the host looks for it. */
export function CommandPathField(props: {
  label: string;
  value: string;
  placeholder: string;
  onSave(path: string): void;
  disabled: boolean;
}) {
  const { label, value, disabled } = props;
  const { t } = useI18n();
  const [edited, setEdited] = useState(value);
  // `useState` reads `value` only on the first render, so a value that changes later has to be
  // copied in here. That also replaces a draft that wasn't saved. An emptied field can be saved
  // too: it is passed on as an empty string.
  useEffect(() => setEdited(value), [value]);
  return (
    <div className="command-path">
      <label>
        <span className="eyebrow">{label}</span>
        <input
          value={edited}
          placeholder={props.placeholder}
          spellCheck={false}
          disabled={disabled}
          onChange={event => setEdited(event.target.value)}
        />
      </label>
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
