/** Shows pets on desktops where a program can't place its windows. */
export {
  computeEffectiveWaylandBackend,
  isLayerShellBackendRequested,
  shouldPetWindowBeFocusable,
} from './wayland-backend';
