/** Shows pets on desktops where a program can't place its windows. */
export type { LayerShellSurface } from './layer-shell-surface';
export { isLayerShellBackendRequested } from './wayland-backend';
export { createLayerShell, type LayerShell } from './wayland-layer-backend';
