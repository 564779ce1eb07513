/** Where in the Control Center somebody wants to be. */
import { isRecord } from './check';

export const controlCenterRoutes = [
  'dashboard',
  'pets',
  'assistant',
  'settings',
  'plugins',
  'integrations',
  'teams',
] as const;

export type ControlCenterRoute = (typeof controlCenterRoutes)[number];

/** The places whose screens are built. Menus offer no others. */
export const controlCenterScreens = [
  'dashboard',
  'pets',
  'assistant',
  'plugins',
  'integrations',
  'teams',
  'settings',
] as const satisfies readonly ControlCenterRoute[];

export type ControlCenterScreen = (typeof controlCenterScreens)[number];

export const hasScreen = (route: ControlCenterRoute): route is ControlCenterScreen =>
  controlCenterScreens.some(screen => screen === route);

export interface ControlCenterRouteTarget {
  route: ControlCenterRoute;
  /** Only with `assistant`. */
  assistantTab?: 'providers';
  /** Only with `pets`: the pet whose details open. */
  petId?: string;
  /** Only with `teams`: the link that has led here was meant to be an invitation. */
  invitation?: 'broken';
}

export const isControlCenterRoute = (value: unknown): value is ControlCenterRoute =>
  controlCenterRoutes.includes(value as ControlCenterRoute);

export const isRoutePetId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z0-9][a-z0-9_-]{0,63}$/.test(value);

export const normalizeControlCenterRoute = (value: unknown): ControlCenterRoute =>
  isControlCenterRoute(value) ? value : 'dashboard';

/** Makes a target of anything: what doesn't fit is dropped, and without a route it is the dashboard. */
export function normalizeControlCenterRouteTarget(value: unknown): ControlCenterRouteTarget {
  if (!isRecord(value)) return { route: normalizeControlCenterRoute(value) };
  const route = normalizeControlCenterRoute(value.route);
  if (route === 'assistant' && value.assistantTab === 'providers')
    return { route, assistantTab: 'providers' };
  if (route === 'pets' && isRoutePetId(value.petId)) return { route, petId: value.petId };
  if (route === 'teams' && value.invitation === 'broken') return { route, invitation: 'broken' };
  return { route };
}

/** Stricter: a field that doesn't belong to its route refuses the whole target. */
export const isRouteTarget = (value: unknown): value is ControlCenterRouteTarget =>
  isRecord(value) &&
  isControlCenterRoute(value.route) &&
  (!('invitation' in value) || (value.route === 'teams' && value.invitation === 'broken')) &&
  (!('petId' in value) || (value.route === 'pets' && isRoutePetId(value.petId))) &&
  (!('assistantTab' in value) || (value.route === 'assistant' && value.assistantTab === 'providers'));

/** Stands in the page's address after an earlier one has died, with whatever it showed. */
export const withoutPluginPictures = 'plain';
