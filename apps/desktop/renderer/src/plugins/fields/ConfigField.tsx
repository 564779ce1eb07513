/** One setting of a plugin: its words, and the control that its type asks for. */
import { type ReactNode, useState } from 'react';
import { namedSounds } from '../../../../protocol/pet-page';
import type { PluginConfigType, UserSoundRef } from '../../../../protocol/plugins';
import type { Translate } from '../../../../src/i18n';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { SelectRow, SettingRow, ToggleRow } from '../../kit/rows';
import { DateField, readDate, readTime, TimeField } from '../../kit/TimeField';
import type { ConfigFieldProps, ControlProps } from './field-props';
import { ListEditor } from './ListEditor';
import { SpriteGridSelect } from './SpriteGridSelect';
import './fields.css';

/**
 * Booleans and ordinary selects return a whole row of their own. Every other type gets a control
 * from `controls` inside a `SettingRow`, which also shows what is wrong with the value. The value
 * itself stays with the parent; only whether the field has been left is kept here.
 */
export function PluginConfigFieldInput(props: ConfigFieldProps) {
  const { fieldKey, field, value, onChange } = props;
  const { t, locale } = useI18n();
  /** Half a time isn't wrong as long as somebody types. */
  const [isLeft, setLeft] = useState(false);
  const { type, options = [] } = field;
  // An empty label falls back to the field's key as well, so there is always a title unless the
  // key itself is empty.
  const words = { title: field.label || fieldKey, description: field.description ?? '' };

  if (type === 'boolean')
    return <ToggleRow {...words} checked={Boolean(value)} disabled={false} onChange={onChange} />;

  // A select shown as a sprite grid goes on to `controls` below.
  if (type === 'select' && field.presentation !== 'sprite-grid') {
    const isChosen = options.some(option => option.value === value);
    return (
      <SelectRow
        {...words}
        value={textOf(value)}
        // Otherwise the list would show its first option as if somebody had chosen it.
        options={isChosen ? options : [{ value: '', label: t('plugins.config.choose') }, ...options]}
        disabled={false}
        isDraft
        onChange={onChange}
      />
    );
  }

  const Control = controls[type];
  return (
    <SettingRow
      {...words}
      problem={
        missedRange(field, value, t) ?? (isLeft ? missedMoment(props, words.title, t, locale) : undefined)
      }
    >
      <Control
        {...props}
        label={words.title}
        onChange={changed => {
          // Typing takes back the complaint about a time or date until the field is left again. A
          // number out of range is told of at once, without waiting for that.
          setLeft(false);
          onChange(changed);
        }}
        onLeave={() => setLeft(true)}
      />
    </SettingRow>
  );
}

/**
 * This stands outside the component so that each control stays the same component from one render
 * to the next; made anew each time, it would be mounted again and lose its focus. A text with a
 * `maxLength` of 200 gets the box; without one, Number gives NaN, which isn't above 80, and it
 * gets the line.
 */
const controls: Record<Exclude<PluginConfigType, 'boolean'>, (props: ControlProps) => ReactNode> = {
  // A line shows some thirty letters.
  text: props =>
    Number(props.field.maxLength) > 80 ? <TextBox {...props} isOneLine /> : <TextLine {...props} />,
  secret: props => <TextLine {...props} isSecret />,
  textarea: TextBox,
  number: NumberField,
  time: ({ value, ...props }) => <TimeField {...props} value={textOf(value)} />,
  date: ({ value, ...props }) => <DateField {...props} value={textOf(value)} />,
  select: SpriteGridSelect,
  multiSelect: MultiSelect,
  // Handed over as a prop, so that `ListEditor` can show fields of any type without importing this
  // module, which imports it.
  list: props => <ListEditor {...props} Field={PluginConfigFieldInput} />,
  sound: SoundField,
};

/**
 * Anything but a string shows as empty, so a text control never gets a number or an object.
 */
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/**
 * With `isOneLine` it only looks like a box: Enter sends the form, and line breaks, as from
 * pasting, become single spaces, so that "a \n b" is passed on as "a b".
 */
function TextBox({ label, field, value, onChange, isOneLine }: ControlProps & { isOneLine?: boolean }) {
  return (
    <textarea
      className="text-field"
      rows={isOneLine ? 2 : 3}
      aria-label={label}
      maxLength={field.maxLength}
      value={textOf(value)}
      onKeyDown={event => {
        // While somebody composes a character, Enter confirms it and mustn't send the form.
        if (!isOneLine || event.key !== 'Enter' || event.nativeEvent.isComposing) return;
        event.preventDefault();
        // `requestSubmit` checks the form and fires its submit event, which `submit` would skip.
        event.currentTarget.form?.requestSubmit();
      }}
      onChange={({ target }) => onChange(isOneLine ? target.value.replace(/\s*\n\s*/g, ' ') : target.value)}
    />
  );
}

const TextLine = ({ label, field, value, onChange, isSecret }: ControlProps & { isSecret?: boolean }) => (
  <input
    className="text-field"
    type={isSecret ? 'password' : 'text'}
    autoComplete="off"
    aria-label={label}
    maxLength={field.maxLength}
    value={textOf(value)}
    onChange={event => onChange(event.target.value)}
  />
);

/**
 * Both bounds belong to the range, and a missing one never excludes anything. What isn't a number
 * compares as false both ways, so it doesn't count as out of range.
 */
const isOutOfRange = ({ min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY }, value: unknown) =>
  Number(value) < min || Number(value) > max;

/** What a number must be, as long as it isn't. */
function missedRange(field: ConfigFieldProps['field'], value: unknown, t: Translate): string | undefined {
  const { type, min, max } = field;
  if (type !== 'number' || !isOutOfRange(field, value)) return undefined;
  // Without a `min`, only a `max` can have put the value out of range, so the cast holds.
  if (min === undefined) return t('plugins.config.atMost', { max: max as number });
  return max === undefined ? t('plugins.config.atLeast', { min }) : t('plugins.config.between', { min, max });
}

/** What a time or a date must be, as long as it isn't. */
function missedMoment(
  { field, value, mayBeEmpty }: ConfigFieldProps,
  name: string,
  t: Translate,
  locale: string,
): string | undefined {
  const text = textOf(value);
  // An empty time is wrong unless `mayBeEmpty` is set, whereas an empty date below is never
  // complained about.
  if (field.type === 'time' && (text ? !readTime(text) : !mayBeEmpty))
    return t('plugins.answer.noTime', { field: name });
  if (field.type === 'date' && text && !readDate(text, locale))
    return t('plugins.answer.noDate', { field: name });
  return undefined;
}

/**
 * While somebody types, the box shows their own text and the parent gets its number: an emptied
 * box stays empty although the value is already 0. On leaving, the text is dropped and the box
 * shows the value, here "0".
 */
function NumberField({ label, field, value, onChange }: ControlProps) {
  // An empty box counts as 0, which shouldn't appear before whatever is typed next.
  const [typed, setTyped] = useState<string>();
  return (
    <input
      className="text-field number-field"
      type="number"
      aria-label={label}
      aria-invalid={isOutOfRange(field, value)}
      min={field.min}
      max={field.max}
      step={field.step ?? 'any'}
      value={typed ?? String(value)}
      onBlur={() => setTyped(undefined)}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(Number(target.value));
      }}
    />
  );
}

function MultiSelect({ label, field, value, onChange }: ControlProps) {
  const chosen = Array.isArray(value) ? value.filter(entry => typeof entry === 'string') : [];
  // Gives a new array and adds at the end, so the order is that of choosing: from a and b, taking
  // a away and adding it again gives b, a.
  const toggled = (option: string) =>
    chosen.includes(option) ? chosen.filter(entry => entry !== option) : [...chosen, option];
  return (
    <fieldset className="chips" aria-label={label}>
      {field.options?.map(option => (
        <button
          key={option.value}
          type="button"
          className="chip"
          aria-pressed={chosen.includes(option.value)}
          onClick={() => onChange(toggled(option.value))}
        >
          {option.label || option.value}
        </button>
      ))}
    </fieldset>
  );
}

/**
 * The value is either a string or a reference to a sound with a `name`, never null, which reading
 * the name wouldn't survive. Without `importSound`, as within a `ListEditor`, browsing is
 * disabled.
 */
function SoundField({ label, field, value, onChange, importSound }: ControlProps) {
  const { t } = useI18n();
  // What an empty value means depends on this. If the field declares a default, empty is shown as
  // no sound; if it doesn't, as the default sound. The button for the default picks the declared
  // one, or else "alert".
  const preset = textOf(field.default);
  const ours = namedSounds.find(sound => sound === value);
  const file = typeof value === 'string' ? value : (value as UserSoundRef).name;
  const name = ours ? t(`plugins.config.sound.${ours}`) : file;
  return (
    <fieldset className="sound" aria-label={label}>
      <output title={name}>
        {name || t(preset ? 'plugins.config.noSound' : 'plugins.config.defaultSound')}
      </output>
      <Button variant="secondary" size="compact" disabled={!importSound} onClick={() => importSound?.()}>
        {t('plugins.config.browseSound')}
      </Button>
      <Button variant="secondary" size="compact" onClick={() => onChange(preset || 'alert')}>
        {t('plugins.config.useDefaultSound')}
      </Button>
      <Button variant="secondary" size="compact" onClick={() => onChange('')}>
        {t('plugins.config.clearSound')}
      </Button>
    </fieldset>
  );
}
