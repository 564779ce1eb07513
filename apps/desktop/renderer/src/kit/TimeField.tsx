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

/** A day as `YYYY-MM-DD`, which is also how it stands there once it is understood. */
export function DateField(props: TypedFieldProps) {
  const { t, locale } = useI18n();
  return (
    <TypedField
      {...props}
      className="time-field date-field"
      placeholder={t('plugins.command.date')}
      maxLength={16}
      read={text => readDate(text, locale)}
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

const threeNumbers = /^(\d{1,4})\s*[-./年년\s]\s*(\d{1,2})\s*[-./月월\s]\s*(\d{1,4})\s*[.日일]?$/;

/** As people write it in `locale`: `3/1/2027` is a day of January in French, and of March in English. */
export function readDate(text: string, locale: string): string | undefined {
  const [, ...numbers] = threeNumbers.exec(text.normalize('NFKC').trim()) ?? [];
  const order = numbers[0]?.length === 4 ? ['year', 'month', 'day'] : orderOfDates(locale);
  const [year = '', month = '', day = ''] = ['year', 'month', 'day'].map(
    part => numbers[order.indexOf(part)],
  );
  const date = `${year.length === 2 ? `20${year}` : year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  // The 31st of February would be a day of March.
  const isDay = !Number.isNaN(Date.parse(date)) && new Date(date).toISOString().startsWith(date);
  return isDay ? date : undefined;
}

const orderOfDates = (locale: string): string[] =>
  new Intl.DateTimeFormat(locale)
    .formatToParts()
    .map(({ type }) => type)
    .filter(type => type !== 'literal');
