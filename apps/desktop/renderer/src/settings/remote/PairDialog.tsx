/*
 * Asks for the name and the rights of a new client and hands both to onPair. It does not close
 * itself after submitting: the parent does that once the pairing has worked, so the entries
 * outlast a failure. The name and the one optional right are local state and start afresh whenever
 * the dialog is mounted.
 */
import type { RemoteScope } from '@burrowly/client/protocol';
import { useId, useState } from 'react';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { ModalDialog } from '../../kit/ModalDialog';
import { Field } from '../../kit/sections';

export function PairDialog(props: {
  isBusy: boolean;
  onPair(client: { name: string; scopes: RemoteScope[] }): void;
  onClose(): void;
}) {
  const { isBusy, onPair, onClose } = props;
  const { t } = useI18n();
  const titleId = useId();
  const [typed, setTyped] = useState('');
  // Off at first, so speech is granted only by a deliberate tick.
  const [maySpeak, setMaySpeak] = useState(false);
  // Both the check and the request use the trimmed name: ' Laptop' is sent as 'Laptop', and blanks
  // alone leave the submit button disabled.
  const name = typed.trim();
  return (
    <ModalDialog isOpen titleId={titleId} isBusy={isBusy} onClose={onClose}>
      <form
        className="confirm remote-pairing"
        onSubmit={event => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          // Holds to the same two conditions as the submit button. 'status' and 'react' are always
          // sent, which is why their boxes are ticked and locked; 'say' is appended when chosen,
          // giving ['status', 'react', 'say'].
          if (name && !isBusy)
            onPair({ name, scopes: ['status', 'react', ...(maySpeak ? ['say' as const] : [])] });
        }}
      >
        <h2 id={titleId}>{t('settings.remote.pairModal.title')}</h2>
        <Field caption={t('settings.remote.pairModal.nameLabel')}>
          <input
            className="text-field"
            aria-required
            maxLength={80}
            placeholder={t('settings.remote.pairModal.namePlaceholder')}
            value={typed}
            onChange={event => setTyped(event.target.value)}
          />
        </Field>
        <fieldset>
          <legend className="eyebrow">{t('settings.remote.pairModal.scopesLabel')}</legend>
          {(['scopeStatus', 'scopeReact'] as const).map(scope => (
            <label key={scope} className="remote-choice">
              <input type="checkbox" checked disabled />
              {t(`settings.remote.pairModal.${scope}`)}
            </label>
          ))}
          <label className="remote-choice">
            <input type="checkbox" checked={maySpeak} onChange={event => setMaySpeak(event.target.checked)} />
            {t('settings.remote.pairModal.scopeSay')}
          </label>
        </fieldset>
        <footer>
          <Button variant="secondary" disabled={isBusy} onClick={onClose}>
            {t('settings.remote.warning.cancel')}
          </Button>
          <Button type="submit" disabled={isBusy || !name}>
            {t('settings.remote.pairModal.submit')}
          </Button>
        </footer>
      </form>
    </ModalDialog>
  );
}
