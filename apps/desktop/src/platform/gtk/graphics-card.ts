import { readdirSync } from 'node:fs';

/** Without one, the processor does its work. */
export function hasGraphicsCard(): boolean {
  try {
    return readdirSync('/dev/dri').some(name => name.startsWith('renderD'));
  } catch {
    return false;
  }
}
