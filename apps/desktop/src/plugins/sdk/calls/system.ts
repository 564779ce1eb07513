/** Files that the user hands over, and the system around the program. */
import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asRecord, asText, check, isRecord } from '../reading';

/**
 * 16 MiB, or 16,777,216 bytes.
 */
const largestSavedFile = 16 * 1024 * 1024;
const longestClipboardText = 65_536;

export function createSystemCalls(context: PluginSdkContext): PluginSdkCalls<'files' | 'system'> {
  const { needs, holds, host, state } = context;
  const { files, system } = host;

  let isChoosing = false;
  /** One dialog at a time: its user couldn't get past a hundred. */
  async function letChoose<T>(choose: () => Promise<T>): Promise<T> {
    // A second dialog is refused rather than queued. Picking and saving share this one flag, so
    // each blocks the other.
    check(!isChoosing, 'Plugin file dialog quota exceeded.');
    isChoosing = true;
    state.windowsOpened += 1;
    try {
      // The await keeps the flag set until the dialog is over; finally clears it also when the
      // dialog fails, or no other could ever open.
      return await choose();
    } finally {
      isChoosing = false;
    }
  }

  return {
    async 'files.pick'(options) {
      needs('files');
      const { accept, multiple } = asRecord(options);
      const picked = await letChoose(() =>
        files.pick({
          ...(Array.isArray(accept) && {
            accept: accept.slice(0, 16).map(extension => asText(extension).slice(0, 16)),
          }),
          multiple: multiple === true,
        }),
      );
      // Reading a file and importing a sound both look here, so an id must be noted before the
      // plugin gets it. Cancelling with an empty list adds nothing.
      for (const { fileId } of picked) state.pickedFiles.add(fileId);
      return picked;
    },
    'files.read'(fileId, encoding) {
      // Files come from both.
      needs(holds('pet:drop') ? 'pet:drop' : 'files');
      check(state.pickedFiles.has(asText(fileId)), 'Plugin file handle is invalid.');
      // There is no default: leaving the encoding out is an error.
      check(encoding === 'text' || encoding === 'bytes', 'Invalid file read encoding.');
      return files.read(asText(fileId), encoding);
    },
    'files.save'(file) {
      needs('files');
      check(isRecord(file) && typeof file.suggestedName === 'string', 'Invalid file save spec.');
      // Removes slashes, backslashes and null characters, so the name can't hold a path:
      // "notes/a.txt" becomes "notesa.txt". A name made up of nothing else ends empty and is
      // refused.
      const suggestedName = file.suggestedName.replace(/[/\\\0]/g, '').slice(0, 120);
      check(suggestedName, 'Invalid suggested file name.');
      const { data } = file;
      check(
        typeof data === 'string' || data instanceof Uint8Array,
        'File save data must be a string or bytes.',
      );
      // Counts bytes, not characters: a string is measured as UTF-8, where "é" takes two.
      check(Buffer.byteLength(data) <= largestSavedFile, 'File save data is too large.');
      // Comes after the checks, so a bad spec neither shows a dialog nor blocks the next one.
      return letChoose(() => files.save({ suggestedName, data }));
    },

    'system.info': system.info,
    'system.metrics'() {
      needs('system:metrics');
      return system.metrics();
    },
    'system.openExternal'(address) {
      needs('system:openExternal', 'browser');
      // Throws on text that isn't a full address. What is opened is the parsed form, the same one
      // the checks below have seen.
      const url = new URL(asText(address));
      check(url.protocol === 'https:', 'openExternal requires an HTTPS URL.');
      check(!url.username && !url.password, 'openExternal URLs must not carry credentials.');
      return system.openExternal(url.href);
    },
    'system.readClipboardText'() {
      needs('clipboard');
      // The depth is above zero while a command of the user runs. The permission alone doesn't
      // suffice for reading, though it does for writing.
      check(state.userCommandDepth > 0, 'Clipboard reads are only allowed inside a user-invoked command.');
      return system.readClipboardText();
    },
    'system.writeClipboardText'(text) {
      needs('clipboard');
      // Longer text is cut at the limit without an error.
      return system.writeClipboardText(asText(text).slice(0, longestClipboardText));
    },
  };
}
