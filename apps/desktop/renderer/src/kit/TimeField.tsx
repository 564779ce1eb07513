/** Times and dates, typed as people type them. The engine's own fields lose digits when they are drawn anew. */
import { type FocusEvent, type MouseEvent, useState } from 'react';
import { useI18n } from '../app/i18n';

interface TypedFieldProps {
  value: string;
  label: string;
  /** Gets what is typed as it stands, as long as nothing can be made of it. */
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
    maxLength={12}
    read={readTime}
    mustBeFilled={!mayBeEmpty}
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
    mustBeFilled?: boolean;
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
      aria-invalid={value === '' ? props.mustBeFilled : !props.read(value)}
      value={typed ?? value}
      onMouseDown={focusWhole}
      onFocus={selectWhole}
      onBlur={() => {
        setTyped(undefined);
        props.onLeave?.();
      }}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(props.read(target.value) ?? target.value.trim());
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

/** A selection of ours keeps the engine from scrolling to the field that the keyboard has reached. */
function selectWhole({ currentTarget }: FocusEvent<HTMLInputElement>): void {
  currentTarget.select();
  currentTarget.scrollIntoView({ block: 'nearest' });
}

const timeOfDay = /^(\d{1,2})\s*[:.h時时点點시]?\s*(?:(\d\d)[分분]?)?\s*(?:([ap])\.?\s?m\.?)?$/i;

/** As people write it in any of our languages: `7`, `1930`, `19h30`, `7:30 pm`. */
export function readTime(text: string): string | undefined {
  // Asian keyboards may type wide digits and colons.
  const [, hours, minutes = '00', half] = timeOfDay.exec(text.normalize('NFKC').trim()) ?? [];
  if (!hours || Number(minutes) > 59) return undefined;
  if (half ? hours === '0' || Number(hours) > 12 : Number(hours) > 23) return undefined;
  const hour = half ? (Number(hours) % 12) + (/p/i.test(half) ? 12 : 0) : Number(hours);
  return `${String(hour).padStart(2, '0')}:${minutes}`;
}

/** Also with dots or slashes, or without leading zeros. */
export function readDate(text: string): string | undefined {
  const [, year, month = '', day = ''] = /^(\d{4})[-./](\d{1,2})[-./](\d{1,2})$/.exec(text.trim()) ?? [];
  const date = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  // The 31st of February would be a day of March.
  const isDay = !Number.isNaN(Date.parse(date)) && new Date(date).toISOString().startsWith(date);
  return isDay ? date : undefined;
}
