/** The Control Center's bridge script: the page gets one object, with a method for each message and nothing else. */
import type { Push, Request } from '../../protocol/bridge';
import {
  type ControlCenterApi,
  controlCenterPushes,
  controlCenterRequests,
  type SentAsOneRecord,
} from '../../protocol/control-center';
import { connectHost } from '../host';
import { publish } from '../publish';

/**
 * Turns the protocol's two lists of messages into functions, requests that ask the host and
 * subscriptions that listen to it, and publishes them as one object under the names in those
 * lists. A failed request names its channel in the error.
 */
const host = connectHost({ failures: 'named' });

const requests = Object.fromEntries(
  Object.entries<Request<readonly unknown[], unknown>>(controlCenterRequests).map(([name, message]) => [
    name,
    (...params: unknown[]) => host.request(message, ...params),
  ]),
);

/**
 * Here the page passes two arguments but the host gets one record: `setPetPinned('a', true)` sends
 * `{ petId: 'a', pinned: true }`. Spread last below, these replace the generated functions of the
 * same names.
 */
const sentAsOneRecord: Pick<ControlCenterApi, SentAsOneRecord> = {
  setPetPinned: (petId, pinned) => host.request(controlCenterRequests.setPetPinned, { petId, pinned }),
  updatePetWardrobe: (petId, patch) =>
    host.request(controlCenterRequests.updatePetWardrobe, { petId, patch }),
};

const subscriptions = Object.fromEntries(
  Object.entries<Push<readonly unknown[]>>(controlCenterPushes).map(([name, message]) => [
    name,
    (listener: (...params: never[]) => void) => host.on<readonly unknown[]>(message, listener as never),
  ]),
);

publish('burrowlyControlCenter', { requests: { ...requests, ...sentAsOneRecord }, subscriptions });
