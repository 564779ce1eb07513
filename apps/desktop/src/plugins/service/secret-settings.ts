/** Keeps secret settings of plugins off the disk, but for what the desktop's secret store makes of them. */
import { isRecord } from '../../../protocol/check';
import type { PluginConfig, PluginConfigField, PluginConfigSchema } from '../../../protocol/plugins';
import type { Secrets } from '../../platform';
import { secretsUnavailable } from '../../secrets';

/** What stands in a secret's place, in Base64. */
interface Sealed {
  sealedSecret: string;
}

const isSealed = (value: unknown): value is Sealed =>
  isRecord(value) && typeof value.sealedSecret === 'string' && Object.keys(value).length === 1;

export interface SecretSettings {
  /**
   * Fails without a secret store, unless there is nothing to hide. A secret of `earlier` that can't be read now was
   * shown as empty, and saving what was shown doesn't take it away.
   */
  seal(schema: PluginConfigSchema | undefined, config: PluginConfig, earlier?: PluginConfig): PluginConfig;
  /** A secret that can't be read any more counts as empty. */
  open(config: PluginConfig): PluginConfig;
}

export function createSecretSettings(secrets: Secrets): SecretSettings {
  function encrypt(value: unknown, earlier: unknown): unknown {
    if (value === '' && isSealed(earlier) && decrypt(earlier) === '') return earlier;
    if (value === '' || isSealed(value)) return value;
    if (!secrets.isAvailable()) throw new Error(secretsUnavailable);
    return { sealedSecret: Buffer.from(secrets.encrypt(JSON.stringify(value))).toString('base64') };
  }

  function decrypt({ sealedSecret }: Sealed): unknown {
    try {
      return JSON.parse(secrets.decrypt(Buffer.from(sealedSecret, 'base64')));
    } catch {
      return '';
    }
  }

  function sealField(field: PluginConfigField | undefined, value: unknown, earlier: unknown): unknown {
    if (field?.type === 'secret') return encrypt(value, earlier);
    if (field?.type !== 'list' || !Array.isArray(value)) return value;
    return value.map(item => (isRecord(item) ? seal(field.itemSchema, item) : item));
  }

  const seal: SecretSettings['seal'] = (schema = {}, config, earlier = {}) =>
    eachMember(config, (value, key) =>
      sealField(Object.hasOwn(schema, key) ? schema[key] : undefined, value, earlier[key]),
    );

  /** Wherever it stands: a newer version of the plugin may have other fields. */
  function openValue(value: unknown): unknown {
    if (isSealed(value)) return decrypt(value);
    if (Array.isArray(value)) return value.map(openValue);
    return isRecord(value) ? eachMember(value, openValue) : value;
  }

  return { seal, open: config => eachMember(config, openValue) };
}

const eachMember = (config: PluginConfig, change: (value: unknown, key: string) => unknown): PluginConfig =>
  Object.fromEntries(Object.entries(config).map(([key, value]) => [key, change(value, key)]));
