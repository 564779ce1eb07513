/** What plugins hear of pets, agents and the machine. */
export { createPluginEvents, type PluginEvents } from './events';
