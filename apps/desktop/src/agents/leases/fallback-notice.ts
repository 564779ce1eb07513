/** Tells the user, once for each pet, that an agent asked for one that isn't there. */
import type { LeaseFallbackReason } from '@burrowly/client';
import { t } from '../../i18n';
import { type Log, messageOf } from '../../log';
import type { Notifications } from '../../platform';

/**
 * The type admits undefined so that `includes` accepts a missing reason. That one isn't in the
 * list, so it never warns.
 */
const warningReasons: readonly (LeaseFallbackReason | undefined)[] = [
  'pet_not_installed',
  'invalid_pet_id',
  'pet_broken',
];

export function createFallbackNotice(notifications: Notifications, log: Log) {
  const warned = new Set<string>();

  return function warnPetFallback(requestedPetId?: string, fallbackReason?: LeaseFallbackReason): void {
    if (!requestedPetId || !warningReasons.includes(fallbackReason) || warned.has(requestedPetId)) return;
    // Noted before the notification is shown, so one that fails or isn't supported is not tried
    // again. A later call for the same pet with another reason stays silent too.
    warned.add(requestedPetId);
    log.warn('ipc', 'requested pet unavailable, using default', { requestedPetId, fallbackReason });
    const title = t('pet.fallback.unavailableTitle', { petId: requestedPetId });
    const body = t('pet.fallback.unavailableBody', { petId: requestedPetId });
    // Nobody waits for this. Both outcomes are handled here, so a failure ends up in the log and
    // not as an unhandled rejection.
    notifications.show({ title, body }).then(
      shown => {
        if (!shown) log.debug('ipc', 'pet fallback notification skipped', { reason: 'unsupported' });
      },
      error => log.debug('ipc', 'pet fallback notification failed', { error: messageOf(error) }),
    );
  };
}
