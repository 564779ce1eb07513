/*
 * Splits an `MM-DD` value into two selects and joins it again on each change, keeping no state of
 * its own. The locale decides which of the two comes first.
 */
import { daysInMonth, isDayBeforeMonth, monthName } from '../../app/dates';
import { useI18n } from '../../app/i18n';

const twoDigits = (value: number) => String(value).padStart(2, '0');
/**
 * upTo(3) gives `01`, `02`, `03`: padded like the parts of the value, so that they match as option
 * values.
 */
const upTo = (last: number) => Array.from({ length: last }, (_, at) => twoDigits(at + 1));
const months = upTo(12);

/** A day of any year, as `MM-DD`. */
export function MonthDayPicker(props: { value: string; label: string; onChange(value: string): void }) {
  const { value, label, onChange } = props;
  const { t, locale } = useI18n();
  const [month = '01', day = '01'] = value.split('-');
  // The day is cut to the length of the new month: `01-31` changed to April becomes `04-30`.
  // Otherwise the day select would hold a value that it has no option for.
  const changeMonth = (next: string) =>
    onChange(`${next}-${twoDigits(Math.min(Number(day), daysInMonth(next)))}`);
  const fields = [
    <select
      key="month"
      value={month}
      aria-label={`${label}: ${t('pets.wardrobe.month')}`}
      onChange={event => changeMonth(event.target.value)}
    >
      {months.map(one => (
        <option key={one} value={one}>
          {monthName(one, locale)}
        </option>
      ))}
    </select>,
    <select
      key="day"
      value={day}
      aria-label={`${label}: ${t('pets.wardrobe.day')}`}
      onChange={event => onChange(`${month}-${event.target.value}`)}
    >
      {upTo(daysInMonth(month)).map(one => (
        <option key={one} value={one}>
          {Number(one)}
        </option>
      ))}
    </select>,
  ];
  return (
    <fieldset className="month-day">
      <legend className="visually-hidden">{label}</legend>
      {isDayBeforeMonth(locale) ? fields.toReversed() : fields}
    </fieldset>
  );
}
