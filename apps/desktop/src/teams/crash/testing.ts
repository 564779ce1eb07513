/**
 * Brings a computer up to date with its organization, or lets it leave, on a disk on which the process may die:
 * `<syncNow or leave> <user data> <address of the service> <change> <by power cut>`.
 */
import { mountMortalDisk } from '../../installs/testing';
import { createTestTeams } from '../testing';

type Arguments = ['syncNow' | 'leave', string, string, string, string];
const [action, userData, origin, afterChange, byPowerCut] = process.argv.slice(2) as Arguments;
const { teams } = await createTestTeams({ after() {} }, { origin }, userData);

const changes: string[] = [];
mountMortalDisk(
  { afterChange: Number(afterChange), byPowerCut: byPowerCut === 'true' },
  `${userData}.trash`,
  change => changes.push(change),
);
await teams[action]();
process.send?.(changes);
process.exit();
