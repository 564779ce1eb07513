/** Pets, as plugins reach them. */
export { createPluginPets, type PluginPets, type PluginPetsDeps } from './plugin-pets';
