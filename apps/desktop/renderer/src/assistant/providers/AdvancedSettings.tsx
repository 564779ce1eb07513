/** What only some endpoints want: another place for the key, headers of their own. */
import { useState } from 'react';
import { defaultProviderAuth, type ProviderAuth } from '../../../../protocol/providers';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { PlusIcon, RemoveIcon } from '../../kit/icons';
import { Disclosure, Field } from '../../kit/sections';
import { type Draft, type DraftHeader, newHeader } from './draft';

/**
 * At 15 rows one more can be added, at 16 the button rests. This limits adding only; rows that are
 * already in the draft are all shown.
 */
const mostHeaders = 16;

/**
 * Holds none of the typed values: each input shows the draft and sends a patch of just the keys
 * that changed. The caller merges the patch and draws again.
 */
export function AdvancedSettings(props: {
  draft: Draft;
  /**
   * The id can be typed only while the profile is new; afterwards its field is disabled.
   */
  isNew: boolean;
  /** Not where they would go to another server. */
  keepsValues: boolean;
  /**
   * Disables the fieldset with all that is in it; the add button takes it into account as well.
   */
  isLocked: boolean;
  /**
   * Keys absent from the patch stay as they are. A key that is present replaces the old value
   * whole, so headers are sent as a full list and auth as a full object.
   */
  onChange(patch: Partial<Draft>): void;
}) {
  const { draft, onChange } = props;
  const { adapter, auth, headers } = draft;
  const { t } = useI18n();
  // Decided once, when the editor appears: open if there is a custom auth or a header to see.
  // There is no setter on purpose of a fixed start, so removing the last header later doesn't
  // change the value and fold the section up under the user.
  const [isOpen] = useState(auth !== undefined || headers.length > 0);
  // What the adapter uses while auth is undefined. It is named in the default option, and it is
  // also what "custom" starts from, so choosing that alone changes nothing until a field is
  // edited. Going back to the default sets auth to undefined and drops what was typed.
  const standard = defaultProviderAuth(adapter);
  // Rows are matched by key, not by name, because names may be empty or equal while they are being
  // typed. The same key identifies the row for React, so an input keeps its place when a row above
  // it is removed.
  const changeHeader = (changed: DraftHeader) =>
    onChange({ headers: headers.map(header => (header.key === changed.key ? changed : header)) });

  return (
    <Disclosure title={t('settings.providers.modal.advanced')} isOpen={isOpen}>
      <div>
        <fieldset className="editor-fields" disabled={props.isLocked}>
          <Field caption={t('settings.providers.modal.advanced.slug')}>
            <input
              className="text-field code-field"
              maxLength={64}
              spellCheck={false}
              placeholder={t('providers.idExample')}
              value={draft.id}
              disabled={!props.isNew}
              onChange={event => onChange({ id: event.target.value })}
            />
          </Field>
          <Field caption={t('settings.providers.modal.advanced.authScheme')}>
            <select
              value={auth ? 'custom' : 'default'}
              onChange={event => onChange({ auth: event.target.value === 'custom' ? standard : undefined })}
            >
              <option value="default">
                {t('settings.providers.modal.advanced.authDefault', {
                  header: standard.headerName,
                  strategy: standard.strategy,
                })}
              </option>
              <option value="custom">{t('settings.providers.modal.advanced.authCustom')}</option>
            </select>
          </Field>
          {auth && (
            <>
              <Field caption={t('providers.authHeader')}>
                <input
                  className="text-field code-field"
                  spellCheck={false}
                  value={auth.headerName}
                  onChange={event => onChange({ auth: { ...auth, headerName: event.target.value } })}
                />
              </Field>
              <Field caption={t('providers.authForm')}>
                <select
                  value={auth.strategy}
                  onChange={event =>
                    onChange({ auth: { ...auth, strategy: event.target.value as ProviderAuth['strategy'] } })
                  }
                >
                  <option value="bearer">{'Bearer <token>'}</option>
                  <option value="raw">{'<token>'}</option>
                </select>
              </Field>
            </>
          )}
          <div className="header-list">
            <header>
              <span className="eyebrow">
                {t('settings.providers.modal.advanced.headers', { count: headers.length })}
              </span>
              <Button
                variant="secondary"
                size="compact"
                icon={<PlusIcon />}
                disabled={props.isLocked || headers.length >= mostHeaders}
                onClick={() => onChange({ headers: [...headers, newHeader()] })}
              >
                {t('settings.providers.modal.advanced.addHeader')}
              </Button>
            </header>
            {headers.map((header, at) => (
              <div key={header.key} className="header-row">
                <input
                  className="text-field code-field"
                  spellCheck={false}
                  aria-label={`${t('settings.providers.modal.advanced.headerName')} ${at + 1}`}
                  placeholder={t('settings.providers.modal.advanced.headerName')}
                  value={header.name}
                  onChange={event => changeHeader({ ...header, name: event.target.value })}
                />
                <input
                  className="text-field code-field"
                  spellCheck={false}
                  aria-label={`${t('settings.providers.modal.advanced.headerValue')}: ${header.name}`}
                  placeholder={t(
                    header.storedName && props.keepsValues
                      ? 'settings.providers.modal.advanced.headerKeep'
                      : 'settings.providers.modal.advanced.headerValue',
                  )}
                  value={header.value}
                  onChange={event => changeHeader({ ...header, value: event.target.value })}
                />
                <button
                  type="button"
                  className="icon-button"
                  aria-label={`${t('providers.removeHeader')}: ${header.name}`}
                  onClick={() => onChange({ headers: headers.filter(({ key }) => key !== header.key) })}
                >
                  <RemoveIcon />
                </button>
              </div>
            ))}
          </div>
        </fieldset>
      </div>
    </Disclosure>
  );
}
