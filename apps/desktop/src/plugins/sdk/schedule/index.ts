/** Runs plugins' functions later. */
export { createScheduleCalls } from './calls';
export type { PluginSchedule, ScheduleDeps } from './schedules';
