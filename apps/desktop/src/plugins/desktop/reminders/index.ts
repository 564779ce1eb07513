/** What plugins have promised to say. */
export { createReminders } from './reminders';
