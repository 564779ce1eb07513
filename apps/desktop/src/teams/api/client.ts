/** Everything that this computer asks of the service at which organizations keep their pets and plugins. */
import { createHash } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Checked, filled, integer, oneOf, optional, record, text } from '../../../protocol/check';
import { isTeamIntentId } from '../enrollment-link';
import {
  isArtifactSize,
  isRevision,
  isSha256,
  isTeamVersionId,
  maxArtifactBytes,
  type TeamPack,
  type TeamPackItem,
  validateTeamPack,
} from '../team-pack';
import { createExchange, type ExchangeOptions, TeamApiError, TeamExchangeError } from './exchange';

export const teamDisplayNameMaxLength = 80;
const nextAttemptMs = 1000;
/** Who waits for longer than this wants to know why. */
const longestEnrollmentMs = 30_000;

const organization = record({ id: filled(160), name: filled(200) });

/**
 * The name may be missing from any status here; getEnrollmentPreview is stricter about it.
 */
const isPreview = record({
  intentId: text(),
  status: oneOf('started', 'accepted', 'completed'),
  organization,
  displayName: optional(filled(teamDisplayNameMaxLength)),
  expiresAt: text(),
});
export type EnrollmentPreview = Checked<typeof isPreview>;

const isEnrollment = record({
  deviceId: text(160),
  organization,
  // The pattern covers the whole string: 40 to 64 letters, digits, underscores or hyphens, so one
  // with a space or a line break is refused.
  deviceCredential: (value): value is string => typeof value === 'string' && /^[\w-]{40,64}$/.test(value),
  packRevision: integer,
});
export type EnrollmentResult = Checked<typeof isEnrollment>;

export interface EnrollmentRequest {
  intentId: string;
  /** Only who has it gets the same answer again. */
  desktopProof: string;
  installationId: string;
  displayName: string;
  /** The invitation's. */
  expiresAt: string;
}

export interface TeamPackAnswer {
  /** Nothing if it is still the one of the ETag. */
  pack?: TeamPack;
  /**
   * Missing when the pack is unchanged, and when the service sent none or one of more than 256
   * characters.
   */
  etag?: string;
}

export interface TeamApiClient {
  /** Also of an invitation that has expired, for its user to see. */
  getEnrollmentPreview(intentId: string, signal?: AbortSignal): Promise<EnrollmentPreview>;
  /** Tries for a while: an answer that was lost may have used the invitation up. */
  completeEnrollment(request: EnrollmentRequest, signal?: AbortSignal): Promise<EnrollmentResult>;
  getTeamPack(credential: string, etag: string | undefined, signal: AbortSignal): Promise<TeamPackAnswer>;
  /** Exactly what the pack promises, or a failure. */
  downloadArtifact(
    credential: string,
    artifact: Pick<TeamPackItem, 'versionId' | 'size' | 'sha256'>,
    signal: AbortSignal,
  ): Promise<Buffer>;
  reportDeployment(
    credential: string,
    revision: number,
    result: 'current' | 'out_of_date' | 'error',
  ): Promise<void>;
  /** A computer that the service doesn't know has left. */
  leaveOrganization(credential: string): Promise<void>;
}

export function createTeamApiClient(options: ExchangeOptions): TeamApiClient {
  const ask = createExchange(options);

  // One attempt. The body is built from the request alone, so each repetition carries the same
  // proof and the service can recognize it.
  async function complete(request: EnrollmentRequest, signal?: AbortSignal): Promise<EnrollmentResult> {
    const { intentId, desktopProof, installationId: deviceInstallationId, displayName } = request;
    const body = { desktopProof, deviceInstallationId, displayName };
    const answer = await ask(
      `/v1/enrollment/intents/${intentId}/complete`,
      { method: 'POST', body, signal },
      ({ readJson }) => readJson(),
    );
    // A plain Error, which mayPass turns down, so a malformed answer isn't asked for again.
    if (!isEnrollment(answer)) throw new Error('Teams enrollment response is invalid.');
    return answer;
  }

  return {
    async getEnrollmentPreview(intentId, signal) {
      if (!isTeamIntentId(intentId)) throw new Error('Teams enrollment intent is invalid.');
      const path = `/v1/enrollment/intents/${intentId}/preview`;
      return ask(path, { signal }, async ({ readJson, toOwnClock }) => {
        const preview = await readJson();
        // Beyond its shape, the answer must be about the invitation that was asked for, and must
        // name the computer once it has got past started. An accepted one without displayName is
        // refused, a started one without it passes.
        const isComplete =
          isPreview(preview) &&
          preview.intentId === intentId &&
          (preview.status === 'started' || preview.displayName !== undefined);
        if (!isComplete) throw new Error('Teams enrollment response is invalid.');
        // completeEnrollment compares the expiry with Date.now() of this computer, so the
        // service's time is converted before it leaves here.
        return { ...preview, expiresAt: toOwnClock(preview.expiresAt) };
      });
    },

    async completeEnrollment(request, signal) {
      refuseExpired(request.expiresAt);
      // Whichever comes first: an invitation with 10 seconds left gets 10 seconds, one with five
      // minutes left gets 30 seconds. This limits when attempts begin and doesn't cut off one that
      // is running.
      const end = Math.min(Date.parse(request.expiresAt), Date.now() + longestEnrollmentMs);
      for (;;)
        try {
          // The await is needed: without it a rejection would go straight to the caller, past the
          // catch and the next attempt.
          return await complete(request, signal);
        } catch (error) {
          // Gives up if the pause would reach the end. With 30 seconds, a failure after 28.5 is
          // followed by an attempt at 29.5, while one after 29.2 is the last.
          if (!mayPass(error) || Date.now() + nextAttemptMs >= end) throw inWords(error);
          // An abort ends the pause early. Its rejection is swallowed, and the next attempt gets
          // the aborted signal and settles the outcome.
          await sleep(nextAttemptMs, undefined, signal && { signal }).catch(() => {});
        }
    },

    async getTeamPack(credential, etag, signal) {
      // Without an ETag nothing is spread into the options, and the question is unconditional.
      const news = etag && { headers: { 'if-none-match': etag } };
      return ask('/v1/device/team-pack', { credential, signal, ...news }, async answer => {
        // Has to come before readJson, since a 304 has no body. The empty object tells the caller
        // to keep the pack and the ETag it has.
        if (answer.status === 304) return {};
        const pack = validateTeamPack(await answer.readJson());
        const newEtag = answer.headers.get('etag');
        return { pack, ...(newEtag && newEtag.length <= 256 && { etag: newEtag }) };
      });
    },

    async downloadArtifact(credential, { versionId, size, sha256 }, signal) {
      // Checked before anything is sent, because the id becomes part of the path and the size
      // decides how much is read.
      if (!isTeamVersionId(versionId) || !isArtifactSize(size) || !isSha256(sha256))
        throw new Error('Team artifact request is invalid.');
      const path = `/v1/device/artifacts/${versionId}`;
      // Two steps: a POST obtains a capability for this one version, and the request for the bytes
      // then carries it in its query, along with the credential.
      const permission = await ask(
        `${path}/capability`,
        { method: 'POST', credential, signal },
        ({ readJson }) => readJson(),
      );
      if (!record({ capability: filled(512) })(permission)) throw new Error('Teams API response is invalid.');
      const query = new URLSearchParams({ capability: permission.capability });
      // The limit follows the promised size, not what the answer claims: 1000 promised bytes are
      // read with a limit of 1001, and never more than maxArtifactBytes.
      const bytes = await ask(`${path}?${query}`, { credential, signal }, ({ readBytes }) =>
        readBytes(Math.min(maxArtifactBytes, size + 1)),
      );
      if (bytes.length !== size) throw new Error('Team artifact size does not match the Team Pack.');
      // The digest is in lowercase and compared exactly, so the pack's checksum has to be
      // lowercase too.
      if (createHash('sha256').update(bytes).digest('hex') !== sha256)
        throw new Error('Team artifact checksum does not match the Team Pack.');
      return bytes;
    },

    async reportDeployment(credential, revision, result) {
      if (!isRevision(revision)) throw new Error('Team deployment revision is invalid.');
      const body = { revision, result };
      // The answer's content is dropped, but a refusal or a failure still rejects.
      await ask('/v1/device/deployment', { method: 'POST', credential, body }, ({ readJson }) => readJson());
    },

    async leaveOrganization(credential) {
      try {
        await ask('/v1/device', { method: 'DELETE', credential }, async ({ status, readJson }) => {
          // A 204 has no body to parse. Other answers are read, so that one that isn't JSON
          // doesn't pass for success.
          if (status !== 204) await readJson();
        });
      } catch (error) {
        // A 401 or 404 counts as having left, so leaving can be repeated after an answer was lost.
        // Everything else reaches the caller, who must not take the computer for removed.
        if (!isUnknownToTeams(error)) throw error;
      }
    },
  };
}

/** Of an invitation or a computer. */
export const isUnknownToTeams = (error: unknown): boolean =>
  error instanceof TeamApiError && [401, 404].includes(error.status);

function refuseExpired(expiresAt: string): void {
  // Written as a negation so that a date that can't be parsed counts as expired: it gives NaN, for
  // which every comparison is false. The very moment of expiry is too late as well.
  if (!(Date.parse(expiresAt) > Date.now())) throw new Error('Teams enrollment window has expired.');
}

/** Refusals and a service that can't be reached speak for themselves. */
function inWords(cause: unknown): unknown {
  const isPlain =
    cause instanceof TeamApiError ||
    (cause instanceof TeamExchangeError && ['cancelled', 'unreachable'].includes(cause.reason));
  // The original error stays attached as the cause.
  return isPlain ? cause : new Error('Teams enrollment completion timed out.', { cause });
}

/** Whether the same question may get an answer in a moment. */
function mayPass(error: unknown): boolean {
  // Includes a service that can't be reached; only the caller's own cancellation is final.
  if (error instanceof TeamExchangeError) return error.reason !== 'cancelled';
  if (!(error instanceof TeamApiError)) return false;
  // A 503 is tried again and a 404 is not. The code stands for an earlier attempt that is still
  // being worked on, so it is worth another try whatever its status.
  return error.status >= 500 || error.code === 'enrollment_completion_in_progress';
}
