/** `npm run teams -- [folder of an organization] [port]`: without a folder, the one that comes with the sources. */
import { join, relative } from 'node:path';
import { startTeamsServer } from './server';

const sample = join(import.meta.dirname, '../../sample-team');
const [folder = sample, port = '4890'] = process.argv.slice(2);

const { origin, invite } = await startTeamsServer({
  folder,
  port: Number(port),
  recordsPath: join(folder, 'records.json'),
  onJoined: displayName => console.log(`"${displayName}" has joined. For the next computer:\n${howToJoin()}`),
});
// What the organization's plugins ask of its own hosts is answered here, too.
const howToJoin = () =>
  `  BURROWLY_TEAMS_API_URL=${origin} BURROWLY_INTERNET_URL=${origin} npm start -- '${invite()}'`;
console.log(
  `An organization invites you. To join it:\n${howToJoin()}
Whatever you change in ${relative('', folder)} arrives with the next "Sync Now".`,
);
