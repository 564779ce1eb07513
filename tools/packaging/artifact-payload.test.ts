/*
 * Packs one small tree into each kind of release file, mostly with the real packing tools, has
 * `extractArtifactPayload` unpack it again, and compares the one program inside. Damaged or
 * hostile files are then put together by hand, and the exact error for each is checked. Everything
 * lies in one temporary folder that goes away at the end. Its `bin` folder comes first in `PATH`,
 * so that a shell script there can take the place of a tool. Kinds whose tools are absent are
 * skipped with the reason.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import {
  appendFileSync,
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, test } from 'node:test';
import { hasCommand } from '../setup.mjs';
import { resolveAppImageSquashfsOffset } from './appimage-payload';
import { extractArtifactPayload } from './artifact-payload';

const home = mkdtempSync(join(tmpdir(), 'burrowly-artifacts-'));
after(() => rmSync(home, { recursive: true }));
let places = 0;
/**
 * Answers a path that is still free and creates nothing there: some users need a file at it,
 * others a folder.
 */
const newPlace = () => join(home, String(places++));

const write = (path: string, content: string | Buffer) => {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
};
/**
 * Throws if the command fails, and answers its standard output as a buffer, which the test of odd
 * Debian packages uses as an archive.
 */
const make = (command: string, ...args: string[]) => execFileSync(command, args, { stdio: 'pipe' });

/** What each artifact is made of. */
const tree = newPlace();
write(join(tree, 'usr/bin/burrowly'), 'the program');

/** Puts a program of this name before the system's. */
function standIn(name: string, script: string): void {
  write(join(home, 'bin', name), `#!/bin/sh\n${script}\n`);
  chmodSync(join(home, 'bin', name), 0o755);
}
process.env.PATH = `${join(home, 'bin')}:${process.env.PATH}`;

/** An ELF header whose section header table ends with it. */
function elfHeader(change: (header: Buffer) => void = () => {}): Buffer {
  // The ELF header takes 64 bytes and the single table entry another 64, so the table ends at 128,
  // where the buffer ends.
  const header = Buffer.alloc(128);
  // After the four magic bytes, 2 at index 4 means 64 bits and 1 at index 5 means little-endian.
  header.write('\x7fELF\x02\x01', 'latin1');
  header.writeBigUInt64LE(64n, 40);
  header.writeUInt16LE(64, 58);
  header.writeUInt16LE(1, 60);
  change(header);
  return header;
}

const makers: Record<string, (artifact: string) => void> = {
  'burrowly.tar.gz': artifact => make('tar', '-czf', artifact, '-C', tree, 'usr'),
  'burrowly.zip': artifact => make('7za', 'a', artifact, join(tree, 'usr')),
  'burrowly.deb'(artifact) {
    const control = 'Package: burrowly\nVersion: 1\nArchitecture: all\nMaintainer: us\nDescription: pets\n';
    const root = newPlace();
    write(join(root, 'DEBIAN/control'), control);
    write(join(root, 'usr/bin/burrowly'), 'the program');
    make('dpkg-deb', '-Zxz', '--build', root, artifact);
  },
  'burrowly.rpm'(artifact) {
    const top = newPlace();
    const spec = join(top, 'burrowly.spec');
    write(
      spec,
      `Name: burrowly\nVersion: 1\nRelease: 1\nSummary: pets\nLicense: ours\nBuildArch: noarch\n
%description\n%install\ncp -r ${tree}/usr %{buildroot}\n%files\n/usr/bin/burrowly\n`,
    );
    // With its own `_topdir`, rpmbuild leaves its result in this place and not in the home folder
    // of whoever runs the test.
    make('rpmbuild', '-bb', '--quiet', '--define', `_topdir ${top}`, spec);
    make('mv', join(top, 'RPMS/noarch/burrowly-1-1.noarch.rpm'), artifact);
  },
  'burrowly.AppImage'(artifact) {
    const image = newPlace();
    make('mksquashfs', tree, image, '-quiet', '-no-progress');
    // The header has to come first and be exactly 128 bytes long, since the image is looked for at
    // that offset.
    writeFileSync(artifact, elfHeader());
    appendFileSync(artifact, readFileSync(image));
  },
  'burrowly.exe'(artifact) {
    const archive = `${newPlace()}.7z`;
    make('7za', 'a', archive, join(tree, 'usr'));
    // The archive doesn't begin at the first byte, as in an installer, so 7za has to find it
    // behind this text.
    writeFileSync(artifact, 'MZ, and then what it installs');
    appendFileSync(artifact, readFileSync(archive));
  },
  'burrowly.dmg'(artifact) {
    // On `attach`, `$2` is the artifact and `$6` the mount point, as `mountDmg` orders its
    // arguments. On `detach`, `$2` is the mount point, and what was unpacked there is removed. A
    // second `detach` finds nothing and fails.
    standIn('hdiutil', '[ "$1" != attach ] && exec rm -r "$2/usr"; exec tar -xf "$2" -C "$6"');
    make('tar', '-cf', artifact, '-C', tree, 'usr');
  },
};

/**
 * Answers false if all tools are there, or else the reason that the skipped test shows.
 */
const without = (...tools: string[]) => {
  const missing = tools.filter(tool => !hasCommand(tool));
  return missing.length > 0 && `There is no ${missing.join(', ')}`;
};
const missingFor: Record<string, string | false> = {
  'burrowly.zip': without('7za', 'unzip'),
  'burrowly.rpm': without('rpmbuild', 'cpio'),
  'burrowly.AppImage': without('mksquashfs'),
  'burrowly.exe': without('7za'),
};

for (const [name, makeArtifact] of Object.entries(makers))
  test(`${name} gives its files`, { skip: missingFor[name] ?? false }, () => {
    const [artifact, destination] = [join(home, name), newPlace()];
    makeArtifact(artifact);
    const { payloadDir, cleanup } = extractArtifactPayload(artifact, destination);
    const program = join(payloadDir, 'usr/bin/burrowly');
    assert.equal(readFileSync(program, 'utf8'), 'the program');
    cleanup();
    // Unpacked files outlive `cleanup`; those of a disk image go with the mount, so detaching once
    // more has to fail with the tool's own words.
    assert.equal(existsSync(program), name !== 'burrowly.dmg');
    if (name === 'burrowly.dmg')
      assert.throws(cleanup, { message: /^Could not detach validated DMG: .*rm: / });
  });

test('what isn’t a release file is named', () => {
  // Endings count to the letter, upper and lower case included, and `constructor` has none at all.
  for (const name of ['burrowly.tgz', 'burrowly.appimage', 'constructor'])
    assert.throws(() => extractArtifactPayload(join(home, name), newPlace()), {
      message: `Unsupported desktop artifact for payload validation: ${name}`,
    });
  const missing = join(home, 'missing.tar.gz');
  assert.throws(() => extractArtifactPayload(missing, newPlace()), {
    message: /^tar -xzf .*missing\.tar\.gz .* failed with exit code 2\.$/,
  });
});

/**
 * The header has 60 bytes: 48 for the name and the fields that nobody reads here, 10 for the size,
 * 2 for the end mark. Data of odd length get one more byte, so that the next member begins at an
 * even place.
 */
const member = (name: string, data: Buffer, size = String(data.length), end = '`\n') =>
  Buffer.concat([
    Buffer.from(`${name.padEnd(48)}${size.padEnd(10)}${end}`),
    data,
    Buffer.alloc(data.length % 2, '\n'),
  ]);

test('the data of a Debian package are found behind whatever lies before them', () => {
  const data = make('tar', '-cJ', '-C', tree, 'usr');
  const artifact = join(home, 'odd.deb');
  const unpack = (...members: Buffer[]) => {
    writeFileSync(artifact, Buffer.concat([Buffer.from('!<arch>\n'), ...members]));
    return extractArtifactPayload(artifact, newPlace()).payloadDir;
  };
  // Three bytes of data need a filler: the next member begins at 8 + 60 + 3 + 1 = 72. Its name
  // ends with a slash, as some `ar` programs write it.
  const odd = member('debian-binary', Buffer.from('odd'));
  const payloadDir = unpack(odd, member('data.tar.xz/', data));
  assert.equal(readFileSync(join(payloadDir, 'usr/bin/burrowly'), 'utf8'), 'the program');

  assert.throws(() => unpack(odd), { message: `DEB artifact has no data archive: ${artifact}` });
  for (const broken of [
    member('data.tar.xz', data, 'many'),
    member('data.tar.xz', data, '-5'),
    member('data.tar.xz', data, '5', '``'),
  ])
    assert.throws(() => unpack(odd, broken), { message: `Invalid DEB ar member header: ${artifact}` });
  // This lacks the line feed that ends the eight-byte signature.
  writeFileSync(artifact, '!<arch>');
  assert.throws(() => extractArtifactPayload(artifact, newPlace()), {
    message: `Invalid DEB ar archive: ${artifact}`,
  });
});

test('nothing is unpacked from an RPM package that reaches out of its folder', {
  skip: without('cpio'),
}, t => {
  // No packager makes such a one, so its payload stands for it.
  standIn('rpm2cpio', 'exec cat "$1"');
  t.after(() => rmSync(join(home, 'bin/rpm2cpio')));
  const artifact = join(home, 'unsafe.rpm');
  for (const path of ['../usr/bin/burrowly', join(tree, 'usr/bin/burrowly')]) {
    // The harmless path comes first, so the empty folder below proves that the whole list is
    // checked before anything is unpacked.
    const options = { cwd: join(tree, 'usr'), input: `bin/burrowly\n${path}\n` };
    writeFileSync(artifact, execFileSync('cpio', ['-o', '--quiet'], options));
    const destination = newPlace();
    assert.throws(() => extractArtifactPayload(artifact, destination), {
      message: `RPM payload contains an unsafe path: ${path}`,
    });
    assert.deepEqual(readdirSync(destination), []);
  }
});

// Each case spoils one thing in a header that is otherwise right. With two entries, for example,
// the table would end at 64 + 2 * 64 = 192, beyond the 128 bytes. The last case changes nothing
// and so has no payload behind the table.
for (const [fault, change, message] of [
  ['a short one', undefined, 'AppImage is too small to contain an ELF64 header.'],
  ['no program', h => h.write('MZ'), 'AppImage does not begin with an ELF header.'],
  ['one of 32 bits', h => h.writeUInt8(1, 4), 'AppImage must be a little-endian ELF64 binary.'],
  ['a big-endian one', h => h.writeUInt8(2, 5), 'AppImage must be a little-endian ELF64 binary.'],
  [
    'a table behind the end',
    h => h.writeBigUInt64LE(2n ** 63n, 40),
    'AppImage section header table offset exceeds the artifact size.',
  ],
  ['no table', h => h.writeUInt16LE(0, 60), 'AppImage has an invalid ELF section header table.'],
  [
    'a table beyond the end',
    h => h.writeUInt16LE(2, 60),
    'AppImage section header table exceeds the artifact size.',
  ],
  [
    'no file system',
    () => {},
    'AppImage SquashFS payload is missing after the ELF section header table at offset 128.',
  ],
] as [string, ((header: Buffer) => void) | undefined, string][])
  test(`an AppImage is refused: ${fault}`, () => {
    const artifact = change ? elfHeader(change) : Buffer.alloc(63);
    assert.throws(() => resolveAppImageSquashfsOffset(artifact), { message });
  });
