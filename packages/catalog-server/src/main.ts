/** `npm run catalog -- [folder of pets] [port]`: without a folder, the pets that come with the sources. */
import { join } from 'node:path';
import { startCatalogServer } from './server';

const samplePets = join(import.meta.dirname, '../../sample-pets');
const [petsFolder = samplePets, port = '4870'] = process.argv.slice(2);

const { origin } = await startCatalogServer({ petsFolder, port: Number(port) });
console.log(`The catalog of ${petsFolder} is open. To use it:\n  BURROWLY_CATALOG_URL=${origin} npm start`);
