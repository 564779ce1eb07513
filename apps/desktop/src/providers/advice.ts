/** What people can do where a model didn't answer as it should. */
import { type MessageKey, t } from '../i18n';
import { ProviderError, providerCodeOf } from './transport';

const tips: Record<number, MessageKey> = {
  401: 'providers.checkKey',
  403: 'providers.checkKey',
  404: 'providers.checkModel',
  429: 'providers.tryLater',
  500: 'providers.tryLater',
  502: 'providers.tryLater',
  503: 'providers.tryLater',
  504: 'providers.tryLater',
};

/** None where only the failure's own words say more. */
export function adviceOn(failure: unknown): string | undefined {
  const code = providerCodeOf(failure);
  if (code === 'provider.timeout') return t('providers.testTimedOut');
  if (code === 'provider.response.invalid') return t('providers.noModelThere');
  const tip = failure instanceof ProviderError && failure.status && tips[failure.status];
  return tip ? t(tip) : undefined;
}
