/** The one window in which people manage their pets: it, its pictures, and the answers that its page gets. */
export { type ControlCenter, type ControlCenterDeps, createControlCenter } from './control-center';
export { tellInPace } from './pace';
