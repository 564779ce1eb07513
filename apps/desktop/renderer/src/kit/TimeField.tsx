/** Times and dates, typed as people type them. The engine's own fields lose digits when they are drawn anew. */
import { type MouseEvent, useState } from 'react';
import { useI18n } from '../app/i18n';

interface TypedFieldProps {
  value: string;
  label: string;
  /** Gets the empty text as long as nothing can be made of what is typed. */
  onChange(value: string): void;
  onLeave?(): void;
}

/** A time of day as `HH:MM`. */
export const TimeField = ({
  mayBeEmpty,
  ...props
}: TypedFieldProps & { mayBeEmpty?: boolean | undefined }) => (
  <TypedField
    {...props}
    className="time-field"
    placeholder="00:00"
    maxLength={5}
    read={readTime}
    isMissing={props.value === '' && !mayBeEmpty}
  />
);

/** A day as `YYYY-MM-DD`. */
export function DateField(props: TypedFieldProps) {
  const { t } = useI18n();
  return (
    <TypedField
      {...props}
      className="time-field date-field"
      placeholder={t('plugins.command.date')}
      maxLength={10}
      read={readDate}
    />
  );
}

function TypedField(
  props: TypedFieldProps & {
    className: string;
    placeholder: string;
    maxLength: number;
    read(text: string): string | undefined;
    isMissing?: boolean;
  },
) {
  const { value, onChange } = props;
  const [typed, setTyped] = useState<string>();
  return (
    <input
      className={props.className}
      inputMode="numeric"
      maxLength={props.maxLength}
      placeholder={props.placeholder}
      aria-label={props.label}
      aria-invalid={props.isMissing}
      value={typed ?? value}
      onMouseDown={focusWhole}
      onFocus={event => event.currentTarget.select()}
      onBlur={() => {
        setTyped(undefined);
        props.onLeave?.();
      }}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(props.read(target.value) ?? '');
      }}
    />
  );
}

/** The engine would put the cursor where the pointer is, and a full field takes no further digit. */
function focusWhole(event: MouseEvent<HTMLInputElement>): void {
  if (event.currentTarget === document.activeElement) return;
  event.preventDefault();
  event.currentTarget.focus();
}

/** Also without the colon or the leading zero. */
export function readTime(text: string): string | undefined {
  const [, hours = '', minutes = '00'] = /^(\d{1,2})(?:[:.]?(\d\d))?$/.exec(text.trim()) ?? [];
  if (!hours || Number(hours) > 23 || Number(minutes) > 59) return undefined;
  return `${hours.padStart(2, '0')}:${minutes}`;
}

/** Also with dots or slashes, or without leading zeros. */
export function readDate(text: string): string | undefined {
  const [, year, month = '', day = ''] = /^(\d{4})[-./](\d{1,2})[-./](\d{1,2})$/.exec(text.trim()) ?? [];
  const date = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  // The 31st of February would be a day of March.
  const isDay = !Number.isNaN(Date.parse(date)) && new Date(date).toISOString().startsWith(date);
  return isDay ? date : undefined;
}
