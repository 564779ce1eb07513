/** Says in a sentence what the system says in codes. Sentences of our own only change their language. */
import { inActiveLanguage, t } from '../i18n';
import { messageOf } from '../log';

const sentences = {
  // Computers whose clock is wrong take every certificate for one of another time.
  'problem.insecure':
    /\b(certificate has expired|not yet valid|self-signed|verify the first|issuer certificate|altnames|SSL routines)\b/,
  'problem.offline':
    /\b(ENOTFOUND|EAI_AGAIN|ENETUNREACH|EHOSTUNREACH|ENETDOWN|ECONNREFUSED|ECONNRESET|ETIMEDOUT|UND_ERR_\w+|other side closed|unexpected redirect|socket disconnected|not match the HTTP)\b|^Zip download (timed out|failed with HTTP 5)|^Realtime voice (RTC|data channel)\b/,
  'problem.portInUse': /\bEADDRINUSE\b/,
  'problem.addressNotHere': /\bEADDRNOTAVAIL\b/,
  'problem.portForbidden': /^listen EACCES\b/,
  // Where a folder is made with all that lead to it, Node.js says of a read-only disk that something is missing.
  'problem.readOnly': /\bEROFS\b|\bENOENT\b.*, mkdir /,
  'pets.zip.redirected': /^Zip download was redirected/,
  'pets.zip.intruder': /^Unexpected zip file: (?<file>.+)/,
  'pets.zip.mixed': /^Zip contains mixed/,
  'pets.noneThere':
    /^(Unexpected zip file|Zip (must contain|directory layout|entry is damaged|download failed with HTTP 4)|End of central directory|Downloaded file has an unsupported zip|Pet package (has no|must not contain)|ENOENT: .*\/pet\.json')/,
  'problem.missing': /\b(ENOENT|ENOTDIR)\b/,
  'problem.forbidden': /\b(EACCES|EPERM)\b/,
  'problem.tooHeavyFile': /\btoo heavy to draw: (?:.*\/)?(?<file>[^/]+\.\w+)$/,
  'problem.tooHeavy': /\btoo heavy to draw\b/,
  'pets.unsound':
    /^(?<details>(?:Codex (?:pet|V2|spritesheet)|Pet (?:wardrobe|outfits)|Outfit (?:schedule|spritesheet)|SVG spritesheet|pet\.json|Zip|Encrypted zip|Unsupported zip|Duplicate zip|Case-insensitive zip|Catalog (?:pet|wardrobe) package) .+)$/,
  'start.elsewhere': /^Burrowly is still starting on another computer\b/,
  'problem.homeAway': /\b(ENOTCONN|ESTALE|EIO)\b/,
  'problem.diskFull': /\bENOSPC\b/,
  // What people have on a server has a limit of its own. Node.js has no name for that.
  'problem.quota': /\bsystem error -122\b/,
  // Some servers fix the rights of all files.
  'problem.notPrivate': / must be private\.$/,
  'problem.keyring':
    /^(Secret storage encryption|Secure Teams credential storage|Teams secure credential( storage)?) is unavailable/,
  'model.slow': /^Voice transcription timed out\b/,
  'voice.microphoneStuck': /^(Microphone acquisition|Voice recording) timed out\.$/,
  'voice.taken': /^(The microphone is already in use|A voice (operation|capture) is already in progress)\b/,
  'voice.nothingHeard': /^(?<details>Voice (?:capture produced no audio|transcription returned no text)\.)$/,
  'problem.slowCommand': /^Plugin command timed out\.$/,
  'settings.remote.error.configInvalid': /^Remote control configuration is invalid/,
  'teams.issue.unknownDevice': /^(Teams API request failed with HTTP 401\b|(unknown_device|http_401)$)/,
  'teams.invitation.used': /^(Teams API request failed with HTTP 4(09|10)\b|This Teams enrollment link)/,
  'teams.invitation.expired': /^Teams enrollment window has expired/,
  'teams.issue.sync.text':
    /^(Teams (API request (failed with HTTP 5|timed out)|enrollment completion timed out)|http_(408|429|5\d\d)$)/,
  'teams.checkIn.kept': /^A manager check-in submission is already pending/,
  'teams.checkIn.over': /^(Manager check-in cycle is no longer the active queue item|cycle_answered$)/,
  'teams.checkIn.changed': /^schedule_revision_conflict$/,
  'teams.checkIn.unreadable': /^Manager check-in (\w+ ){1,3}is invalid/,
  'teams.checkIn.error.submitNotAvailable':
    /^(Manager check-ins are not running|Manager check-in binding is unavailable)/,
  // Whatever else the system calls by a code.
  'problem.unknown': /^E[A-Z]{3,}\b(?=: |$)|^Unknown system error\b|^The realtime voice renderer\b/,
} as const;

export const isHomeAway = (failure: unknown): boolean =>
  sentences['problem.homeAway'].test(messageOf(failure));

/** Takes an error or its words: some were written down long ago, or come from further away than errors do. */
export function explainFailure(failure: unknown): string {
  const text = messageOf(failure);
  // It tells where the files are that somebody has to delete.
  if (/^Pet was removed from Burrowly state\b/.test(text)) return text;
  for (const [cause, pattern] of Object.entries(sentences)) {
    const found = pattern.exec(text);
    if (found) return t(cause as keyof typeof sentences, found.groups as never);
  }
  return inActiveLanguage(text);
}
