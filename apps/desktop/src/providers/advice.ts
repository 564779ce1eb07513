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

/** For the form in which people set a model up. None where only the failure's own words say more. */
export function adviceOn(failure: unknown): string | undefined {
  const code = providerCodeOf(failure);
  if (code === 'provider.timeout') return t('providers.testTimedOut');
  if (code === 'provider.response.invalid') return t('providers.noModelThere');
  const tip = failure instanceof ProviderError && failure.status && tips[failure.status];
  return tip ? t(tip) : undefined;
}

const troubles: Record<number, MessageKey> = {
  401: 'model.keyRefused',
  402: 'model.noCredit',
  403: 'model.keyRefused',
  404: 'model.unknown',
  408: 'model.busy',
  429: 'model.busy',
};

/** Vendors have codes of their own, with all kinds of statuses. */
const codes: [RegExp, MessageKey][] = [
  [/\b(insufficient_(quota|balance|credits)|billing_\w+|credit balance)\b/i, 'model.noCredit'],
  [/\b(model_not_found|invalid_model|unknown model)\b|\bmodel\b.{0,80}\bdoes not exist\b/i, 'model.unknown'],
  [/\b(invalid_api_key|authentication_error)\b/i, 'model.keyRefused'],
  [/\b(rate_limit\w*|overloaded\w*)\b/i, 'model.busy'],
];

/** For whoever is talking with the pet: what is wrong with its model, and what to do. Nothing about other failures. */
export function explainModelFailure(failure: unknown): string | undefined {
  if (!(failure instanceof ProviderError)) return undefined;
  const { code, status = 0, message } = failure;
  switch (code) {
    case 'provider.cancelled':
      return undefined;
    case 'provider.credential.missing':
      return t('model.keyRefused');
    case 'provider.disabled':
    case 'provider.profile.incomplete':
    case 'provider.profile.invalid':
      return t('assistant.needsModel');
    case 'provider.timeout':
    case 'provider.response.invalid':
      return adviceOn(failure);
    default: {
      const known = codes.find(([words]) => words.test(message))?.[1] ?? troubles[status];
      return t(known ?? (status >= 500 ? 'model.busy' : 'model.failed'));
    }
  }
}
