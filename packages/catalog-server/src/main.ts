/** `npm run catalog -- <folder of pets> [port]` */
import { startCatalogServer } from './server';

const [petsFolder, port = '4870'] = process.argv.slice(2);
if (!petsFolder) {
  console.error('Usage: npm run catalog -- <folder of pets> [port]');
  process.exit(2);
}

const { origin } = await startCatalogServer({ petsFolder, port: Number(port) });
console.log(`The catalog of ${petsFolder} is open. To use it:\n  BURROWLY_CATALOG_URL=${origin} npm start`);
