/** What a plugin's command asks before it runs. */
import type {
  PluginCommandForm,
  PluginCommandFormField,
  PluginConfig,
  PluginConfigField,
} from '../../../protocol/plugins';
import type { Translate } from '../../../src/i18n';
import { useI18n } from '../app/i18n';
import { defaultFieldValue, ownValue } from './config-values';
import { PluginConfigFieldInput } from './fields/ConfigField';

export function CommandFields(props: {
  form: PluginCommandForm;
  values: PluginConfig;
  onChange(values: PluginConfig): void;
}) {
  const { form, values, onChange } = props;
  const { t } = useI18n();
  return (
    <div className="plugin-fields">
      {form.fields.map(field => (
        <PluginConfigFieldInput
          key={field.id}
          fieldKey={field.id}
          field={asConfigField(field, t)}
          value={ownValue(values, field.id)}
          mayBeEmpty={!field.required}
          onChange={value => onChange({ ...values, [field.id]: value })}
        />
      ))}
    </div>
  );
}

/** A list of texts is typed as lines, which is how the host takes it, too. */
function asConfigField(field: PluginCommandFormField, t: Translate): PluginConfigField {
  const { type, label, options, min, max, maxLength } = field;
  if (type === 'list') return { type: 'textarea', label, description: t('plugins.command.onePerLine') };
  return { type, label, options, min, max, maxLength };
}

/** With what was entered before, the form goes on from there. */
export const initialCommandFormValues = (
  { fields }: PluginCommandForm,
  entered: PluginConfig = {},
): PluginConfig =>
  Object.fromEntries(fields.map(field => [field.id, ownValue(entered, field.id) ?? startValue(field)]));

function startValue(field: PluginCommandFormField): unknown {
  const { type, options, default: preset } = field;
  if (type === 'list') return ((preset ?? []) as string[]).join('\n');
  return type === 'select' ? (preset ?? options?.[0]?.value) : defaultFieldValue(field);
}

/** It may be far above the words that name it. `shown` holds the form's fields. */
export function showFieldAtFault(shown: Element, form: PluginCommandForm, values: PluginConfig): void {
  const isMissing = ({ id, required }: PluginCommandFormField) =>
    required && ['', undefined].includes(values[id]?.toString());
  const atFault = [...shown.querySelectorAll('.plugin-fields > *')].find(
    (field, at) =>
      field.querySelector('[aria-invalid="true"]') || isMissing(form.fields[at] as PluginCommandFormField),
  );
  atFault?.querySelector<HTMLElement>('input, select, textarea')?.focus();
}
