/**
 * What went wrong stays until it is closed or something else is begun; what runs or went well is told beside the logo, where
 * it covers nothing that can be pressed. Dialogs hide neither.
 */
import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useI18n } from '../app/i18n';
import { ClearIcon } from './icons';

const place = (id: 'notices' | 'passing') => document.getElementById(id) as HTMLElement;

export function Banners(props: { error: string; success?: string; busy?: string; action?: ReactNode }) {
  const { error, success = '', busy = '', action } = props;
  const { t } = useI18n();
  const [isClosed, setClosed] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new failure is told whatever became of the last one.
  useEffect(() => setClosed(false), [error, busy]);
  // With the message itself: the next Escape is for what lies below it.
  useLayoutEffect(() => {
    if (!error || isClosed) return;
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      // A dialog below it listens at the window, and stays.
      event.stopPropagation();
      setClosed(true);
    };
    document.addEventListener('keydown', onKey);
    return () => document.removeEventListener('keydown', onKey);
  }, [error, isClosed]);
  // Both are there before their texts, or these wouldn't be read out.
  return (
    <>
      {createPortal(
        <div role="alert">
          {error && !isClosed && (
            <div className="banner banner-error">
              <p>{error}</p>
              {action}
              <button
                type="button"
                className="icon-button"
                aria-label={t('problem.dismiss')}
                onClick={() => setClosed(true)}
              >
                <ClearIcon />
              </button>
            </div>
          )}
        </div>,
        place('notices'),
      )}
      {createPortal(
        <div role="status">
          {success && <p className="banner banner-success">{success}</p>}
          {busy && <p className="banner banner-busy">{busy}…</p>}
        </div>,
        place('passing'),
      )}
    </>
  );
}
