/** Tells whoever starts the program why another one, which doesn't answer, keeps it from running. */
import { platform } from './ground';
import { setLocaleFromPreference, t } from './i18n';
import type { OtherInstance } from './platform';

type WhereOther = (OtherInstance & { answers: false })['where'];

/** In a window: two logins often share one bus, and its notifications would come up on the other's screen. */
export async function tellOfOther(where: WhereOther): Promise<void> {
  const { app, dialogs } = platform;
  setLocaleFromPreference('system', app.locale);
  const message = explainOther(where);
  console.error(message);
  try {
    await app.whenReady();
    await dialogs.showMessage({ type: 'info', title: app.name, message, buttons: [t('start.close')] });
  } finally {
    app.exit(1);
  }
}

function explainOther(where: WhereOther): string {
  if (typeof where === 'object') return t('start.onOtherComputer', where);
  return t(where === 'here' ? 'start.silent' : 'start.onOtherDesktop');
}
