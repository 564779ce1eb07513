/** A list of things with settings of their own. */
import { type ComponentType, useRef, useState } from 'react';
import { isRecord } from '../../../../protocol/check';
import type { PluginConfig } from '../../../../protocol/plugins';
import type { MessageKey, Translate } from '../../../../src/i18n';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { PlusIcon, RemoveIcon } from '../../kit/icons';
import { normalizeConfigValues, ownValue } from '../config-values';
import type { ConfigFieldProps, ControlProps } from './field-props';

/** `Field` shows a setting of any type, lists included. */
export function ListEditor(props: ControlProps & { Field: ComponentType<ConfigFieldProps> }) {
  // Keeps no items itself: adding, removing or changing one hands a whole new list to `onChange`,
  // and the next `value` brings it back.
  const { fieldKey, field, label, value, onChange, spritePreviews, Field } = props;
  const { t } = useI18n();
  const { itemSchema = {}, maxItems } = field;
  // Every place used below, `at` included, counts within this filtered list. Entries that aren't
  // records are gone from the next change on.
  const items = Array.isArray(value) ? value.filter(isRecord) : [];
  const keys = useItemKeys(items.length);
  const list = useRef<HTMLFieldSetElement>(null);
  // The field's key alone decides whether items get the titles, groups and button texts of
  // reminders.
  const isReminders = fieldKey === 'reminders';

  function remove(at: number): void {
    keys.splice(at, 1);
    // `toSpliced` makes a copy, so the parent's array isn't changed behind its back.
    onChange(items.toSpliced(at, 1));
    // The button goes with its item, and the keyboard shall stay here.
    list.current?.focus({ preventScroll: true });
  }

  return (
    <fieldset ref={list} className="item-list" aria-label={label} tabIndex={-1}>
      {items.map((item, at) => (
        <div key={keys[at]} className="well item">
          <header>
            <h4>{isReminders ? reminderTitle(item, at, t) : t('plugins.config.item', { index: at + 1 })}</h4>
            <span className="quiet">
              <Button variant="danger" size="compact" icon={<RemoveIcon />} onClick={() => remove(at)}>
                {t(isReminders ? 'plugins.config.removeReminder' : 'plugins.config.remove')}
              </Button>
            </span>
          </header>
          {(isReminders ? reminderGroups(item) : [ungrouped]).map(({ labelKey, has }) => {
            // Within a group the fields keep the order of the schema, not that of `reminderKeys`.
            // A group without fields is left out, heading included.
            const fields = Object.entries(itemSchema).filter(([key]) => has(key));
            if (fields.length === 0) return null;
            return (
              <section key={labelKey ?? ''}>
                {labelKey && <h5 className="eyebrow">{t(labelKey)}</h5>}
                {fields.map(([key, inner]) => (
                  <Field
                    key={key}
                    fieldKey={key}
                    field={inner}
                    value={ownValue(item, key)}
                    onChange={changed => onChange(items.with(at, { ...item, [key]: changed }))}
                    spritePreviews={spritePreviews}
                  />
                ))}
              </section>
            );
          })}
        </div>
      ))}
      <Button
        variant="secondary"
        size="compact"
        icon={<PlusIcon />}
        disabled={maxItems !== undefined && items.length >= maxItems}
        onClick={() => onChange([...items, normalizeConfigValues(itemSchema)])}
      >
        {t(isReminders ? 'plugins.config.addReminder' : 'plugins.config.addItem')}
      </Button>
    </fieldset>
  );
}

/** Items have no names, and with its place as its key, the next one would take over a removed one's buttons and focus. */
function useItemKeys(count: number): number[] {
  // The same array through all renders, changed in place and without a setter, since `remove` and
  // the render that follows must see the same keys.
  const [keys] = useState<number[]>([]);
  // Only counts up, so a removed item's number never comes back for a new one.
  const next = useRef(0);
  while (keys.length < count) keys.push(next.current++);
  // Makes the array as long as the list when items went without `remove`, for instance because
  // another value came from outside.
  keys.length = count;
  return keys;
}

// Reminders, which many plugins have, are told by what they do.

interface Group {
  labelKey?: MessageKey;
  has(key: string): boolean;
}

const ungrouped: Group = { has: () => true };

/**
 * The order here is the order of the groups on the screen.
 */
const reminderKeys = {
  'plugins.config.group.identity': ['id', 'enabled', 'reaction'],
  'plugins.config.group.message': ['message'],
  'plugins.config.group.schedule': ['scheduleType', 'time', 'days', 'intervalMinutes'],
} as const satisfies Partial<Record<MessageKey, readonly string[]>>;

/**
 * Sorts a reminder's fields into groups and leaves out what its schedule has no use for: daily
 * hides the minutes, interval hides time and days, and any other value shows them all. Hidden
 * values stay in the item, so switching back brings them up again.
 */
function reminderGroups({ scheduleType }: PluginConfig): Group[] {
  const hidden =
    scheduleType === 'daily' ? ['intervalMinutes'] : scheduleType === 'interval' ? ['time', 'days'] : [];
  const groups = Object.entries(reminderKeys).map(([labelKey, keys]: [string, readonly string[]]) => ({
    labelKey: labelKey as MessageKey,
    has: (key: string) => keys.includes(key) && !hidden.includes(key),
  }));
  const grouped = Object.values<readonly string[]>(reminderKeys).flat();
  // The last group, without a heading, takes every field that no other group names. It checks
  // against `grouped` rather than what is visible, or the hidden fields would turn up here.
  return [...groups, { has: key => !grouped.includes(key) }];
}

export function reminderTitle(item: PluginConfig, at: number, t: Translate): string {
  const name = typeof item.id === 'string' ? item.id.trim() : '';
  const id = name || t('plugins.config.reminder');
  if (item.scheduleType === 'daily')
    return t('plugins.config.dailyAt', { id, time: String(item.time || '09:00') });
  if (item.scheduleType === 'interval')
    return t('plugins.config.everyMin', { id, mins: Number(item.intervalMinutes) || 60 });
  // Without a known schedule the name alone will do, and without a name its place, counted from 1.
  return name || t('plugins.config.item', { index: at + 1 });
}
