import type { PluginConfigField, PluginSpritePreview } from '../../../../protocol/plugins';

export interface ConfigFieldProps {
  fieldKey: string;
  field: PluginConfigField;
  value: unknown;
  onChange(value: unknown): void;
  /** Nobody has to fill it in. */
  mayBeEmpty?: boolean;
  /** Absent where no sound can be chosen now. */
  importSound?: (() => void) | undefined;
  spritePreviews?: Record<string, PluginSpritePreview> | undefined;
}

/** What changes the value, beside its words. */
export type ControlProps = ConfigFieldProps & { label: string; onLeave?(): void };
