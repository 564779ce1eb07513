/**
 * Brings a computer up to date with its organization on a disk on which the process may die:
 * `<user data> <address of the service> <change> <by power cut>`.
 */
import { mountMortalDisk } from '../../installs/testing';
import { createTestTeams } from '../testing';

const [userData, origin, afterChange, byPowerCut] = process.argv.slice(2) as [string, string, string, string];
const { teams } = await createTestTeams({ after() {} }, { origin }, userData);

const changes: string[] = [];
mountMortalDisk(
  { afterChange: Number(afterChange), byPowerCut: byPowerCut === 'true' },
  `${userData}.trash`,
  change => changes.push(change),
);
await teams.syncNow();
process.send?.(changes);
process.exit();
