/** What people can do where a model didn't answer as it should. */
import { type MessageKey, t } from '../i18n';
import { ProviderError, providerCodeOf } from './transport';

/** Each said in the form in which people set a model up, and by the pet that wanted to answer with it. */
const sentences = {
  key: { inForm: 'providers.checkKey', fromPet: 'model.keyRefused' },
  keyless: { inForm: 'providers.pasteKey', fromPet: 'model.keyRefused' },
  credit: { inForm: 'providers.topUp', fromPet: 'model.noCredit' },
  name: { inForm: 'providers.checkModel', fromPet: 'model.unknown' },
  busy: { inForm: 'providers.tryLater', fromPet: 'model.busy' },
  slow: { inForm: 'providers.testTimedOut', fromPet: 'model.slow' },
  nobody: { inForm: 'providers.nobodyThere', fromPet: 'model.unreachable' },
  unencrypted: { inForm: 'providers.tryHttp', fromPet: 'model.elsewhere' },
  stranger: { inForm: 'providers.noModelThere', fromPet: 'model.elsewhere' },
  odd: { inForm: 'providers.tryAnother', fromPet: 'model.failed' },
} satisfies Record<string, Record<'inForm' | 'fromPet', MessageKey>>;
type Cause = keyof typeof sentences;

const statuses: Record<number, Cause> = {
  401: 'key',
  402: 'credit',
  403: 'key',
  404: 'name',
  408: 'busy',
  429: 'busy',
};

/** Vendors have codes of their own, with all kinds of statuses. */
const words: [RegExp, Cause][] = [
  [/\b(insufficient_(quota|balance|credits)|billing_\w+|credit balance)\b/i, 'credit'],
  [/\b(model_not_found|invalid_model|unknown model)\b|\bmodel\b.{0,80}\bdoes not exist\b/i, 'name'],
  [/\b(invalid_api_key|authentication_error)\b/i, 'key'],
  [/\b(rate_limit\w*|overloaded\w*)\b/i, 'busy'],
];

function causeOf(failure: unknown): Cause | undefined {
  if (!(failure instanceof ProviderError)) return causeInNetwork(failure);
  const { code, status = 0, message } = failure;
  switch (code) {
    case 'provider.credential.missing':
      return 'keyless';
    case 'provider.timeout':
      return 'slow';
    case 'provider.response.foreign':
      return 'stranger';
    case 'provider.response.invalid':
    case 'provider.response.too_large':
    case 'provider.response.unusable':
      return 'odd';
    case 'provider.request.failed':
      return (
        words.find(([pattern]) => pattern.test(message))?.[1] ??
        statuses[status] ??
        (status >= 500 ? 'busy' : 'odd')
      );
    default:
      return undefined;
  }
}

function causeInNetwork(failure: unknown): Cause | undefined {
  if (!(failure instanceof Error && failure.cause instanceof TypeError)) return undefined;
  const code = String((failure.cause.cause as NodeJS.ErrnoException | undefined)?.code);
  // So reads an answer in plain HTTP to whoever expects an encrypted one.
  if (/SSL_(WRONG_VERSION_NUMBER|PACKET_LENGTH_TOO_LONG)/.test(code)) return 'unencrypted';
  // Whose certificate is refused, somebody was there.
  return /CERT|SIGNATURE|SSL/.test(code) ? undefined : 'nobody';
}

/** For whoever tries a model. A refusal in the vendor's own words stands before it. */
export function adviceOn(failure: unknown): string | undefined {
  const cause = causeOf(failure);
  return cause && t(sentences[cause].inForm);
}

/** For whoever is talking with the pet: what is wrong with its model, and what to do. Nothing about other failures. */
export function explainModelFailure(failure: unknown): string | undefined {
  const cause = causeOf(failure);
  if (cause) return t(sentences[cause].fromPet);
  const needsModel = ['provider.disabled', 'provider.profile.incomplete', 'provider.profile.invalid'];
  return needsModel.includes(providerCodeOf(failure) ?? '') ? t('assistant.needsModel') : undefined;
}
