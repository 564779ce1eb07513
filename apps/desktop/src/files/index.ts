/** Files that are whole at any moment: replaced, locked, kept private and unpacked. */
export { alone } from './alone';
export * from './bounded-file';
export { changeThere, lacksChange } from './changes';
export * from './document-file';
export { saveOnlyIn } from './home';
export * from './in-turn';
export * from './private-files';
export * from './replace-file';
export * from './seen-late';
export * from './store-file';
export * from './zip';
