/** Unpacks a finished release file, so that what people will get can be looked at, not the folder that it was made of. */
import { type SpawnSyncOptions, type SpawnSyncReturns, spawnSync } from 'node:child_process';
import { closeSync, mkdirSync, openSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, extname, join } from 'node:path';
import { resolveAppImageSquashfsOffset } from './appimage-payload';

/**
 * `payloadDir` is the destination itself or a folder in it, depending on the kind of file.
 */
export interface ExtractedPayload {
  payloadDir: string;
  /** For when nobody needs the files any more. They stay, but for those of a disk image. */
  cleanup(): void;
}

type Extract = (artifact: string, destination: string) => ExtractedPayload;

/** All but RPM's refuse by themselves what would land outside their folder. */
const extractors: Record<string, Extract> = {
  '.tar.gz': unpackWith((artifact, destination) => ['tar', '-xzf', artifact, '-C', destination]),
  '.zip': unpackWith((artifact, destination) => ['unzip', '-q', '-o', artifact, '-d', destination]),
  '.exe': unpackWith((artifact, destination) => ['7za', 'x', '-y', artifact, `-o${destination}`]),
  '.dmg': mountDmg,
  '.deb': extractDeb,
  '.rpm': extractRpm,
  '.AppImage': extractAppImage,
};

/**
 * Picks the extractor by the end of the file name alone. The destination is created if need be but
 * not emptied, so callers who want just this payload should hand in a fresh folder.
 */
export function extractArtifactPayload(artifact: string, destination: string): ExtractedPayload {
  mkdirSync(destination, { recursive: true });
  const name = basename(artifact);
  // `extname` would answer `.gz` for `burrowly.tar.gz`, hence the question before it.
  const extract = extractors[name.endsWith('.tar.gz') ? '.tar.gz' : extname(name)];
  if (!extract) throw new Error(`Unsupported desktop artifact for payload validation: ${name}`);
  return extract(artifact, destination);
}

const unpacked = (payloadDir: string): ExtractedPayload => ({ payloadDir, cleanup() {} });

/**
 * Turns a command line into an extractor for tools that unpack straight into the destination.
 * `run` throws if the tool fails, so a payload is answered after success alone.
 */
function unpackWith(buildCommand: (artifact: string, destination: string) => [string, ...string[]]): Extract {
  return (artifact, destination) => {
    const [command, ...args] = buildCommand(artifact, destination);
    run(command, args);
    return unpacked(destination);
  };
}

/**
 * Mounts the image instead of copying from it: the files can be read until `cleanup` detaches it,
 * which works once and throws after that.
 */
function mountDmg(artifact: string, destination: string): ExtractedPayload {
  const mountPoint = join(destination, 'mounted');
  mkdirSync(mountPoint, { recursive: true });
  run('hdiutil', ['attach', artifact, '-readonly', '-nobrowse', '-mountpoint', mountPoint]);
  return {
    payloadDir: mountPoint,
    cleanup() {
      const { status, stderr, stdout } = spawn('hdiutil', ['detach', mountPoint, '-force']);
      if (status !== 0) throw new Error(`Could not detach validated DMG: ${stderr || stdout}`);
    },
  };
}

function extractDeb(artifact: string, destination: string): ExtractedPayload {
  const archive = readDebMember(artifact, /^data\.tar\./);
  if (!archive) throw new Error(`DEB artifact has no data archive: ${artifact}`);
  // However it is compressed: tar looks at what is inside.
  const path = join(destination, 'data.tar.gz');
  // tar reads from a file here, and this copy stays in the destination beside the unpacked files.
  writeFileSync(path, archive);
  run('tar', ['-xf', path, '-C', destination]);
  return unpacked(destination);
}

const arHeader = '!<arch>\n';
const memberHeaderBytes = 60;

/** A Debian package is an `ar` archive: each member has a header with its name and size, and begins at an even place. */
function readDebMember(artifact: string, name: RegExp): Buffer | undefined {
  const archive = readFileSync(artifact);
  const text = (start: number, length: number) => archive.toString('latin1', start, start + length);
  if (text(0, arHeader.length) !== arHeader) throw new Error(`Invalid DEB ar archive: ${artifact}`);
  let at = arHeader.length;
  // Ends as soon as fewer bytes are left than a header needs.
  while (at + memberHeaderBytes <= archive.length) {
    // The size stands in decimal digits, filled up with spaces, at bytes 48 to 57 of the header.
    const size = Number.parseInt(text(at + 48, 10).trim(), 10);
    // `!(size >= 0)` also catches the NaN that a size without digits gives, which `size < 0` would
    // let pass. A negative size could send the loop backwards.
    if (!(size >= 0) || text(at + 58, 2) !== '`\n')
      throw new Error(`Invalid DEB ar member header: ${artifact}`);
    const start = at + memberHeaderBytes;
    // The name fills 16 bytes with spaces behind it, and some `ar` programs end it with a slash.
    // The answer is a view into the archive, not a copy.
    if (name.test(text(at, 16).trim().replace(/\/$/, ''))) return archive.subarray(start, start + size);
    // A filler byte follows data of odd length. With a header at 8 and 3 bytes of data, `start` is
    // 68 and the next header is at 72.
    at = start + size + (size % 2);
  }
  return undefined;
}

/**
 * The payload goes into a file since cpio reads it twice: first to list the paths, then to unpack
 * them. Nothing is unpacked until every listed path has been checked.
 */
function extractRpm(artifact: string, destination: string): ExtractedPayload {
  const payload = join(destination, 'payload.cpio');
  try {
    writeCommandOutput('rpm2cpio', [artifact], payload);
    const listing = readCommandOutput('cpio', ['-it'], payload);
    if (listing.status !== 0)
      throw new Error(`cpio failed to list ${artifact}: ${listing.stderr || 'unknown error'}`);
    // The line feed at the end of the list leaves an empty path, which passes both checks.
    for (const path of listing.stdout.split(/\r?\n/))
      if (path.startsWith('/') || path.split('/').includes('..'))
        throw new Error(`RPM payload contains an unsafe path: ${path}`);
    // cpio unpacks into its working folder, so that has to be the destination. `-d` creates the
    // folders that are needed.
    const extraction = runWithFileInput('cpio', ['-idm'], payload, destination);
    if (extraction.status !== 0)
      throw new Error(`cpio failed to extract ${artifact}: ${extraction.stderr || 'unknown error'}`);
  } finally {
    // Runs after failures too, so that the intermediate file never counts as part of the payload.
    rmSync(payload, { force: true });
  }
  return unpacked(destination);
}

/**
 * Reads the file system directly, without starting the AppImage. unsquashfs has to be told the
 * offset, since the program lies before it.
 */
function extractAppImage(artifact: string, destination: string): ExtractedPayload {
  const offset = resolveAppImageSquashfsOffset(readFileSync(artifact));
  const payloadDir = join(destination, 'squashfs-root');
  const options = ['-f', '-no-progress', '-no-xattrs', '-offset', String(offset), '-d', payloadDir];
  run('unsquashfs', [...options, artifact]);
  return unpacked(payloadDir);
}

// The tools. One that writes more than this is ended, and has failed.
const maxOutputBytes = 16 * 1024 * 1024;

/**
 * The status is null if the tool couldn't be started or was ended by a signal, so callers compare
 * with 0 and take anything else as a failure.
 */
const spawn = (command: string, args: string[], options: SpawnSyncOptions = {}): SpawnSyncReturns<string> =>
  spawnSync(command, args, { ...options, encoding: 'utf8', maxBuffer: maxOutputBytes });

/**
 * The tool writes straight to the terminal, so the error names just the command and its exit code.
 */
function run(command: string, args: string[]): void {
  const { status } = spawn(command, args, { stdio: 'inherit' });
  if (status !== 0)
    throw new Error(`${[command, ...args].join(' ')} failed with exit code ${status ?? 'unknown'}.`);
}

/**
 * Standard output goes directly into the file and so isn't bound by `maxOutputBytes`, which a
 * payload may well exceed.
 */
function writeCommandOutput(command: string, args: string[], path: string): void {
  const { status, stderr } = withFile(path, 'w', file =>
    spawn(command, args, { stdio: ['ignore', file, 'pipe'] }),
  );
  if (status !== 0) throw new Error(`${[command, ...args].join(' ')} failed: ${stderr || 'unknown error'}`);
}

/**
 * The list of paths does come through a pipe, and is bound by that limit.
 */
const readCommandOutput = (command: string, args: string[], input: string) =>
  withFile(input, 'r', file => spawn(command, args, { stdio: [file, 'pipe', 'pipe'] }));

const runWithFileInput = (command: string, args: string[], input: string, cwd: string) =>
  withFile(input, 'r', file => spawn(command, args, { cwd, stdio: [file, 'ignore', 'pipe'] }));

/**
 * Closing right after `use` is fine because the tools run synchronously: the child has ended by
 * then. A `use` that answered a promise would lose its file too early.
 */
function withFile<Result>(path: string, flags: 'r' | 'w', use: (file: number) => Result): Result {
  const file = openSync(path, flags);
  try {
    return use(file);
  } finally {
    closeSync(file);
  }
}
