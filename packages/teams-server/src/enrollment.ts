/** How a computer joins: somebody opens a link, and the first computer that answers it is in. */
import { randomBytes, randomUUID } from 'node:crypto';
import { answer, type Routes, refuse } from './http';
import type { Organization } from './pack';
import type { Device, Invitation, Store } from './records';

/**
 * `invite` stores an invitation and answers its link, the preview shows how far it has come, and
 * `complete` exchanges it for a device with a credential. The store holds it all, so links outlast
 * a restart.
 */
export interface Enrollment {
  routes: Routes;
  /** Answers the link that brings one computer into the organization. */
  invite(terms?: Partial<Pick<Invitation, 'expiresAt' | 'displayName'>>): string;
  /** Nobody knows the link any more. */
  withdraw(link: string): void;
}

interface EnrollmentDeps {
  store: Store;
  readOrganization(): Promise<Organization>;
  onJoined?: ((displayName: string) => void) | undefined;
}

interface Application {
  desktopProof: string;
  deviceInstallationId: string;
  displayName: string;
}

/**
 * `withdraw` cuts off exactly this much to get the id back.
 */
const linkStart = 'burrowly://teams/enroll?intent=';
const dayMs = 24 * 60 * 60 * 1000;

export function createEnrollment({ store, readOrganization, onJoined }: EnrollmentDeps): Enrollment {
  const { records, save } = store;

  /** A computer that joins again takes the place of what it was. */
  function admit(invitation: Invitation, application: Application): Device {
    // The same installation gets a new id and a new credential, and its old entry goes, so the
    // list holds one device for each installation.
    const { desktopProof, deviceInstallationId, displayName } = application;
    const device: Device = {
      id: randomUUID(),
      installationId: deviceInstallationId,
      credential: randomBytes(32).toString('base64url'),
      displayName,
    };
    records.devices = records.devices.filter(({ installationId }) => installationId !== deviceInstallationId);
    records.devices.push(device);
    // Changes the stored invitation itself, so `save` includes it. From now on its `proof` marks
    // the link as used.
    Object.assign(invitation, { proof: desktopProof, deviceId: device.id, displayName });
    save();
    // Called after saving, when the device is already in the records.
    onJoined?.(displayName);
    return device;
  }

  return {
    routes: {
      async 'GET /v1/enrollment/intents/ID/preview'({ id }) {
        const invitation = records.invitations[id];
        if (!invitation) return refuse(404, 'enrollment_not_found');
        const { displayName, expiresAt, proof } = invitation;
        // A proof means that a computer has joined. A name without one, such as an invitation made
        // with a `displayName`, counts as accepted.
        return answer({
          intentId: id,
          status: proof ? 'completed' : displayName ? 'accepted' : 'started',
          organization: await readOrganization(),
          displayName,
          expiresAt,
        });
      },

      async 'POST /v1/enrollment/intents/ID/complete'({ id, body }) {
        const invitation = records.invitations[id];
        if (!invitation) return refuse(404, 'enrollment_not_found');
        if (!isApplication(body)) return refuse(400, 'invalid_request');
        // Awaited before the proof is looked at. From there to the end of `admit` nothing waits,
        // so two computers that answer at once can't both get in by one link.
        const organization = await readOrganization();
        // Only an unused link expires. A computer that has joined may still repeat its request
        // later.
        if (!invitation.proof && Date.parse(invitation.expiresAt) <= Date.now())
          return refuse(410, 'enrollment_expired');
        // If the reply got lost, the same computer asks again and gets the same device and
        // credential instead of a second entry.
        const device = invitation.proof
          ? records.devices.find(({ id }) => id === invitation.deviceId)
          : admit(invitation, body);
        // Right after `admit` the proofs are equal. A used link is refused to another proof, and
        // also when its device has left or been replaced.
        if (!device || invitation.proof !== body.desktopProof) return refuse(409, 'enrollment_completed');
        return answer({
          deviceId: device.id,
          organization,
          deviceCredential: device.credential,
          packRevision: records.revision,
        });
      },
    },

    invite(terms) {
      const id = randomBytes(9).toString('base64url');
      // The terms come last, so a given `expiresAt` replaces the usual one day.
      records.invitations[id] = { expiresAt: new Date(Date.now() + dayMs).toISOString(), ...terms };
      save();
      return linkStart + id;
    },

    withdraw(link) {
      // A link that is no longer known changes nothing. A computer that joined by it stays, as
      // devices are kept apart from invitations.
      delete records.invitations[link.slice(linkStart.length)];
      save();
    },
  };
}

function isApplication(body: unknown): body is Application {
  // Accepts any JSON, even `null`. A name has 1 to 80 characters, 1 + 78 + 1 at most, with no
  // space at either end; a proof has exactly 43.
  const { desktopProof, deviceInstallationId, displayName } = Object(body);
  return (
    /^[\w-]{43}$/.test(desktopProof) &&
    /^[\w.:-]{1,160}$/.test(deviceInstallationId) &&
    typeof displayName === 'string' &&
    /^\S(.{0,78}\S)?$/.test(displayName)
  );
}
