/*
 * Edits one schedule rule: which outfit to wear, and optional conditions on time, weekdays and
 * dates. It holds no state. Each input sends a complete new draft to the parent, which passes it
 * back as a prop, and each render validates that draft. The validation yields either the reason
 * shown beside the buttons or the finished rule that onSave receives.
 */
import type { KeyboardEvent, ReactNode } from 'react';
import type { OutfitScheduleRule, OutfitWeekday } from '../../../../protocol/wardrobe';
import { weekdayName, weekIn } from '../../app/dates';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { TimeField } from '../../kit/TimeField';
import { MonthDayPicker } from './MonthDayPicker';
import { type ScheduleRuleForm, validateScheduleRuleForm } from './schedule-form';

export function ScheduleRuleEditor(props: {
  draft: ScheduleRuleForm;
  outfitIds: readonly string[];
  outfitName(id: string): string;
  saving: boolean;
  onChange(draft: ScheduleRuleForm): void;
  onCancel(): void;
  /**
   * Receives the rule that validation made, not the draft.
   */
  onSave(rule: OutfitScheduleRule): void;
}) {
  const { draft, saving } = props;
  const { t, locale } = useI18n();
  // Worked out anew in each render, so the message and the save button match the fields. `reason`
  // is a translation key and exists just when `ok` is false.
  const checked = validateScheduleRuleForm(draft);
  // Merges the changed fields into the whole draft. The parent stores what it gets, so a part sent
  // alone would lose the other fields.
  const change = (part: Partial<ScheduleRuleForm>) => props.onChange({ ...draft, ...part });
  // Removes the day if it is there and otherwise appends it. The days thus stand in the order of
  // the clicks, not of the week, and none comes twice. A new array is made each time, because the
  // draft belongs to the parent.
  const toggleDay = (day: OutfitWeekday) =>
    change({ days: draft.days.includes(day) ? draft.days.filter(one => one !== day) : [...draft.days, day] });

  /** Closes the editor alone, not the dialog around it. */
  function onKeyDown(event: KeyboardEvent): void {
    // Other keys pass through untouched. Escape is stopped even during a save, when cancelling is
    // refused: otherwise it would reach the dialog and could close it with the save still running.
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    if (!saving) props.onCancel();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: listens to the keys of the fields inside.
    <div className="rule-editor" onKeyDown={onKeyDown}>
      <label className="rule-wear">
        {t('pets.wardrobe.wear')}
        <select
          aria-label={t('pets.wardrobe.wear')}
          value={draft.outfit}
          onChange={event => change({ outfit: event.target.value })}
        >
          {props.outfitIds.map(id => (
            <option key={id} value={id}>
              {props.outfitName(id)}
            </option>
          ))}
        </select>
      </label>
      <Condition
        label={t('pets.wardrobe.condition.time')}
        isOn={draft.useTime}
        onSwitch={useTime => change({ useTime })}
      >
        <TimeField
          value={draft.timeFrom}
          label={t('pets.wardrobe.from')}
          onChange={timeFrom => change({ timeFrom })}
        />
        –
        <TimeField
          value={draft.timeTo}
          label={t('pets.wardrobe.to')}
          onChange={timeTo => change({ timeTo })}
        />
      </Condition>
      <Condition
        label={t('pets.wardrobe.condition.days')}
        isOn={draft.useDays}
        onSwitch={useDays => change({ useDays })}
      >
        {weekIn(locale).map(day => (
          <button
            key={day}
            type="button"
            className="chip"
            aria-pressed={draft.days.includes(day)}
            onClick={() => toggleDay(day)}
          >
            {weekdayName(day, locale)}
          </button>
        ))}
      </Condition>
      <Condition
        label={t('pets.wardrobe.condition.dates')}
        isOn={draft.useDates}
        onSwitch={useDates => change({ useDates })}
      >
        <MonthDayPicker
          value={draft.dateFrom}
          label={t('pets.wardrobe.from')}
          onChange={dateFrom => change({ dateFrom })}
        />
        –
        <MonthDayPicker
          value={draft.dateTo}
          label={t('pets.wardrobe.to')}
          onChange={dateTo => change({ dateTo })}
        />
      </Condition>
      <div className="rule-editor-end">
        {!checked.ok && <p role="status">{t(checked.reason)}</p>}
        <Button variant="secondary" size="compact" disabled={saving} onClick={props.onCancel}>
          {t('common.cancel')}
        </Button>
        <Button
          size="compact"
          disabled={saving || !checked.ok}
          onClick={() => checked.ok && props.onSave(checked.rule)}
        >
          {t('pets.wardrobe.saveRule')}
        </Button>
      </div>
    </div>
  );
}

/**
 * A checkbox that reveals its fields while it is on. Switching it off removes the fields from the
 * page but changes just the flag in the draft: a time range entered before is still there when the
 * condition is switched on again.
 */
function Condition(props: {
  label: string;
  isOn: boolean;
  onSwitch(on: boolean): void;
  /**
   * Fields for the condition's values. They are rendered just while isOn is true, so a disabled
   * condition offers nothing to focus.
   */
  children: ReactNode;
}) {
  return (
    <div className="condition">
      <label>
        <input
          type="checkbox"
          checked={props.isOn}
          onChange={event => props.onSwitch(event.target.checked)}
        />
        {props.label}
      </label>
      {props.isOn && (
        <fieldset className="condition-values" aria-label={props.label}>
          {props.children}
        </fieldset>
      )}
    </div>
  );
}
