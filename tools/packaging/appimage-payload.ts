/** An AppImage is a program with a file system behind it: the program's ELF header tells where that begins. */

const headerBytes = 64;

/**
 * Answers the first byte behind the section header table, which is the table's start plus entry
 * size times entry count: 64 + 64 * 1 gives 128. The file system has to begin exactly there.
 */
export function resolveAppImageSquashfsOffset(artifact: Buffer): number {
  if (artifact.length < headerBytes) throw new Error('AppImage is too small to contain an ELF64 header.');
  if (artifact.toString('latin1', 0, 4) !== '\x7fELF')
    throw new Error('AppImage does not begin with an ELF header.');
  const [bits, byteOrder] = [artifact[4], artifact[5]];
  if (bits !== 2 || byteOrder !== 1) throw new Error('AppImage must be a little-endian ELF64 binary.');

  // Compared while still a BigInt, so that a start such as 2^63 is refused before `Number` could
  // round it.
  const tableStart = artifact.readBigUInt64LE(40);
  if (tableStart > artifact.length)
    throw new Error('AppImage section header table offset exceeds the artifact size.');
  const [entryBytes, entries] = [artifact.readUInt16LE(58), artifact.readUInt16LE(60)];
  if (entryBytes < 64 || entries === 0) throw new Error('AppImage has an invalid ELF section header table.');
  const tableEnd = Number(tableStart) + entryBytes * entries;
  if (tableEnd > artifact.length) throw new Error('AppImage section header table exceeds the artifact size.');
  // Beyond the end of the buffer this reads a shorter text, so a file that stops right at its
  // table is refused here too.
  if (artifact.toString('latin1', tableEnd, tableEnd + 4) !== 'hsqs')
    throw new Error(
      `AppImage SquashFS payload is missing after the ELF section header table at offset ${tableEnd}.`,
    );
  return tableEnd;
}
