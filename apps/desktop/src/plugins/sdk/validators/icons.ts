/*
 * Lets a name through if the glyph table has it as a key of its own, which shuts out inherited
 * names such as 'toString', and otherwise fails with the caller's message.
 */
import { type HostIconName, namedHostIconGlyphs } from '../../../pet-window';
import { check } from '../reading';

/** An icon that the program draws. */
export function readHostIcon(name: unknown, message: string): HostIconName {
  check(typeof name === 'string' && Object.hasOwn(namedHostIconGlyphs, name), message);
  return name as HostIconName;
}
