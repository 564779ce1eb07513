/** Windows with pages of plugins' own. */
export { createPanels } from './panels';
export { signTitle } from './title';
