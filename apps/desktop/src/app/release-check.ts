/** Tells whether a newer release exists. It never downloads one. */
import type { UpdateStatus } from '../../protocol/control-center';
import { nameCause, readBody } from '../network';
import {
  areReleasesPublished,
  githubApiUrl,
  githubRepository,
  githubWebUrl,
  releasesPageUrl,
} from './addresses';
import type { OpenExternalUrl } from './external-url';
import { isVersionNewer, normalizeVersion } from './version';

/**
 * Milliseconds of silence, not of the whole check: the timer starts again with the headers and
 * with each call of `received`.
 */
const releaseCheckTimeoutMs = 6000;
const mostResponseBytes = 128 * 1024;
/**
 * One shared object, because `check` knows it by identity. A new error with the same words would
 * not set `isNothingPublished`.
 */
const nothingPublished = new Error('No public Burrowly releases found yet.');

export interface ReleaseCheck {
  getUpdateStatus(): UpdateStatus;
  /** Never fails; a failed check is a status. Callers during a check share its answer. */
  checkForGitHubReleaseUpdate(): Promise<UpdateStatus>;
  /**
   * Opens the page of the last release found, or the general releases page before any check and
   * after a failed one.
   */
  openUpdateReleasePage(): Promise<void>;
  getCurrentAppVersion(): string;
}

export interface ReleaseCheckDeps {
  appVersion: string;
  openExternalUrl: OpenExternalUrl;
  apiUrl?: string;
  timeoutMs?: number;
  isPublished?: boolean;
}

export function createReleaseCheck(deps: ReleaseCheckDeps): ReleaseCheck {
  const { appVersion, openExternalUrl, apiUrl = githubApiUrl, timeoutMs = releaseCheckTimeoutMs } = deps;
  const { isPublished = areReleasesPublished } = deps;
  // A version that cannot be read counts as 0.0.0, so an ordinary release then appears as newer.
  const currentVersion = normalizeVersion(appVersion) ?? '0.0.0';
  const latestReleaseUrl = `${apiUrl}/repos/${githubRepository}/releases/latest`;

  // Replaced as a whole and never changed in place; callers get copies, so they cannot alter it.
  let status: UpdateStatus = { state: 'idle', currentVersion };
  let running: Promise<UpdateStatus> | undefined;

  return {
    getUpdateStatus: () => ({ ...status }),
    checkForGitHubReleaseUpdate() {
      // Clearing the promise when it settles lets a later call ask again; otherwise the first
      // answer would be repeated for good.
      running ??= check().finally(() => {
        running = undefined;
      });
      return running;
    },
    openUpdateReleasePage: () =>
      openExternalUrl(isReleaseUrl(status.releaseUrl) ? status.releaseUrl : releasesPageUrl),
    getCurrentAppVersion: () => currentVersion,
  };

  async function check(): Promise<UpdateStatus> {
    // Keeps what the last check found, so its page can still be opened while a new one runs.
    status = { ...status, state: 'checking' };
    try {
      if (!isPublished) throw nothingPublished;
      const release = await fetchLatestRelease(latestReleaseUrl, `Burrowly/${currentVersion}`, timeoutMs);
      status = createParsedUpdateStatus(currentVersion, release, Date.now());
    } catch (error) {
      // Built without the old status, so version and page of an earlier success do not outlive a
      // failure.
      status = {
        state: 'error',
        currentVersion,
        checkedAt: Date.now(),
        error: error instanceof Error ? error.message : 'Update check failed.',
        ...(error === nothingPublished && { isNothingPublished: true }),
      };
    }
    return { ...status };
  }
}

export function createParsedUpdateStatus(
  currentVersion: string,
  release: unknown,
  checkedAt: number,
): UpdateStatus {
  // `Object(null)` is an empty object, so an answer of `null` or a list ends at the missing
  // version below and not in a `TypeError`.
  const { tag_name, name, html_url } = Object(release);
  // The tag goes first: only where it holds no version, as `nightly`, is a name like `v4.2.0`
  // used.
  const latestVersion = normalizeVersion(tag_name) ?? normalizeVersion(name);
  if (!latestVersion) throw new Error('Latest GitHub release did not include a valid version tag.');
  return {
    state: isVersionNewer(latestVersion, currentVersion) ? 'available' : 'current',
    currentVersion,
    latestVersion,
    releaseUrl: isReleaseUrl(html_url) ? new URL(html_url).href : releasesPageUrl,
    checkedAt,
  };
}

/** The answer comes from outside, so only a page of our own repository's releases is ever opened. */
function isReleaseUrl(value: unknown): value is string {
  // `new URL` throws on text it cannot parse, so that is asked first.
  if (typeof value !== 'string' || !URL.canParse(value)) return false;
  const { origin, pathname } = new URL(value);
  // Compares the parsed origin, so a host that merely contains the right name fails. The last
  // slash demands a page below the releases: `/releases/tag/v9` fits, `/releases` alone does not.
  return origin === githubWebUrl && pathname.startsWith(`/${githubRepository}/releases/`);
}

async function fetchLatestRelease(url: string, userAgent: string, timeoutMs: number): Promise<unknown> {
  const silence = new AbortController();
  const timer = setTimeout(() => silence.abort(new Error('GitHub release check timed out.')), timeoutMs);
  try {
    // With `manual` a redirect is not followed; a 301 comes back as it is and becomes an error
    // below.
    const response = await fetch(url, {
      headers: { accept: 'application/vnd.github+json', 'user-agent': userAgent },
      redirect: 'manual',
      signal: silence.signal,
    }).catch(error => {
      throw nameCause(error);
    });
    timer.refresh();
    const body =
      response.body &&
      (await readBody(response.body, {
        signal: silence.signal,
        maxBytes: mostResponseBytes,
        tooLarge: 'GitHub release response is too large.',
        received: () => timer.refresh(),
      }));
    // Judged only after the body is read, so an error page above the size limit is reported as too
    // large and not by its HTTP status.
    if (response.status === 404) throw nothingPublished;
    if (!response.ok) throw new Error(`GitHub release check failed with HTTP ${response.status}.`);
    // An answer without a body gives the text `null`, which parses and then fails for want of a
    // version.
    return parseJson(String(body));
  } finally {
    // Also runs after a failure; a timer left behind would abort a request that is long over.
    clearTimeout(timer);
  }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error('GitHub release response was not valid JSON.');
  }
}
