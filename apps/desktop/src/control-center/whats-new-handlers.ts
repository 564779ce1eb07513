/** Tells the page what an update brought, until it has been seen. */
import {
  type AppStateStore,
  findWhatsNewLink,
  isWhatsNewPreviewEnabled,
  type Shell,
  selectPendingWhatsNew,
  whatsNewEntries,
} from '../app';
import type { Log } from '../log';
import type { Handlers } from './handlers';

export interface WhatsNewDeps {
  log: Log;
  environment: NodeJS.ProcessEnv;
  state: Pick<AppStateStore, 'getLastSeenWhatsNewVersion' | 'markWhatsNewSeen'>;
  shell: Pick<Shell, 'releases' | 'openExternalUrl'>;
}

export function createWhatsNewHandlers(deps: WhatsNewDeps) {
  const { log, environment, state } = deps;
  const { releases, openExternalUrl } = deps.shell;
  return {
    // Reading marks nothing as seen: until `markWhatsNewSeen` runs, the same versions and
    // environment go into the choice again. With nothing pending, the page gets the empty result
    // as it is, and the log an empty list.
    getWhatsNew() {
      const currentVersion = releases.getCurrentAppVersion();
      const lastSeenVersion = state.getLastSeenWhatsNewVersion();
      const preview = isWhatsNewPreviewEnabled(environment);
      const pending = selectPendingWhatsNew(whatsNewEntries, currentVersion, lastSeenVersion, preview);
      log.debug('ui', "what's new resolved", {
        currentVersion,
        lastSeenVersion: lastSeenVersion ?? null,
        preview,
        pendingVersions: pending?.entries.map(({ version }) => version) ?? [],
      });
      return pending;
    },
    markWhatsNewSeen() {
      const currentVersion = releases.getCurrentAppVersion();
      // The running version is what gets stored; the page has no say in which one counts as seen.
      state.markWhatsNewSeen(currentVersion);
      log.debug('ui', "what's new marked seen", { currentVersion });
    },
    /** The page names a link; its address is ours. */
    async openWhatsNewLink(version, linkId) {
      if (typeof version !== 'string' || typeof linkId !== 'string')
        throw new Error("Invalid what's new link request.");
      // Version and link must both match an entry that ships with the program. A pair that isn't
      // found throws before anything is logged or opened.
      const link = findWhatsNewLink(whatsNewEntries, version, linkId);
      if (!link) throw new Error("Unknown what's new link.");
      // Written before the address opens, so the line is there even if opening fails.
      log.debug('ui', "what's new link opened", { version, linkId });
      await openExternalUrl(link.url);
    },
  } satisfies Partial<Handlers>;
}
