/** `npm run catalog -- [folder of pets and plugins] [port]`: without a folder, those that come with the sources. */
import { join } from 'node:path';
import { startCatalogServer } from './server';

const packages = join(import.meta.dirname, '../..');
const [folder, port = '4870'] = process.argv.slice(2);

const { origin } = await startCatalogServer({
  petsFolder: folder ?? join(packages, 'sample-pets'),
  pluginsFolder: folder ?? join(packages, 'sample-plugins'),
  port: Number(port),
});
console.log(
  `The catalog of ${folder ?? 'our samples'} is open. To use it:\n  BURROWLY_CATALOG_URL=${origin} npm start`,
);
