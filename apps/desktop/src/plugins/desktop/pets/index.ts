/** Pets, as plugins reach them. */
export { createPluginPets, type PluginPets } from './plugin-pets';
