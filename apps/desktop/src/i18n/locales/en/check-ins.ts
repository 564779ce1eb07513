/** Manager check-ins on the Teams screen, and the pet's offer of one. */
export const checkIns = {
  'teams.checkIn.title': 'Manager Check-ins',
  'teams.checkIn.description':
    'Optional, asynchronous reflections shared with your organization’s Teams dashboard.',
  'teams.checkIn.loading': 'Loading Check-ins...',
  'teams.checkIn.action.sync': 'Sync',
  'teams.checkIn.action.syncNow': 'Sync Now',
  'teams.checkIn.action.syncTooltip': 'Sync check-ins snapshot',
  'teams.checkIn.action.checkInNow': 'Check in now',
  'teams.checkIn.action.retry': 'Retry',

  'teams.checkIn.unavailable.title': 'Check-ins Temporarily Unavailable',
  'teams.checkIn.unavailable.secureStorage':
    'Secure storage is not accessible on this device. Your reflections cannot be loaded or stored securely.',
  'teams.checkIn.unavailable.employeeIdentityRequired':
    'Employee identity enrollment is required to submit reflections to your organization’s Teams dashboard.',
  'teams.checkIn.unavailable.generic': 'Check-ins are currently not available on this device.',
  'teams.checkIn.syncing.title': 'Check-in Settings Synchronizing',
  'teams.checkIn.syncing.body':
    'Organization check-in configuration and visibility notice are currently synchronizing with your organization’s Teams dashboard. Check-in submission and scheduled offers will become active as soon as synchronization completes.',
  'teams.checkIn.toast.submitted': 'Check-in shared.',
  'teams.checkIn.toast.paused': 'Weekly scheduled offers paused on this device.',
  'teams.checkIn.toast.resumed': 'Weekly scheduled offers resumed.',
  'teams.checkIn.acknowledgement.title': 'Thank you',
  'teams.checkIn.acknowledgement.default': 'Your check-in has been shared with your organization.',

  'teams.checkIn.error.syncTitle': 'Check-in Sync Error',
  'teams.checkIn.error.failedToLoad': 'Failed to load check-ins.',
  'teams.checkIn.error.submitNotAvailable':
    'Check-ins cannot be shared from this device right now. Sync and try again.',
  'teams.checkIn.error.submitFailed': 'Could not share your check-in. Try again.',
  'teams.checkIn.error.pauseNotAvailable': 'Weekly offers cannot be paused right now. Sync and try again.',
  'teams.checkIn.error.pauseFailed': 'Failed to update scheduled offers preference.',
  'teams.checkIn.error.historyLoadFailed': 'Failed to load reflection history.',
  'teams.checkIn.error.historyLoadOlderFailed': 'Failed to load older reflections.',
  'teams.checkIn.aria.dismissMessage': 'Dismiss message',
  'teams.checkIn.aria.dismissAcknowledgement': 'Dismiss thank-you message',
  'teams.checkIn.aria.dismissError': 'Dismiss error',

  'teams.checkIn.banner.weeklyReflection': '{weekday} Weekly Reflection',
  'teams.checkIn.banner.subtitle': 'Take a moment to share how your week is going.',
  'teams.checkIn.banner.dismissAria': 'Dismiss weekly reflection',
  'teams.checkIn.banner.dismissTitle': 'Dismiss',
  'teams.checkIn.banner.later': 'Later',

  'teams.checkIn.pause.title': 'Scheduled Offer Cadence',
  'teams.checkIn.pause.pausedDescription':
    'Weekly offers are currently paused on this device. You can still use Check in now whenever you want. Pausing creates no report or signal in your organization’s Teams dashboard.',
  'teams.checkIn.pause.activeDescription':
    'The mascot offers your organization’s weekly check-in when Burrowly is open on your team’s designated day. Pausing suppresses only the weekly prompt.',
  'teams.checkIn.pause.resume': 'Resume Weekly Offers',
  'teams.checkIn.pause.pause': 'Pause Weekly Offers',

  'teams.checkIn.form.badge': 'Optional check-in',
  'teams.checkIn.form.revision': 'Revision {revision}',
  'teams.checkIn.form.feelingQuestion': 'How are you feeling?',
  'teams.checkIn.form.supportBadge': 'Support request',
  'teams.checkIn.form.noteLabel': 'Note (optional)',
  'teams.checkIn.form.errorSelectFeeling': 'Choose how you are feeling first.',
  'teams.checkIn.form.errorSettingsRequired':
    'Check-in settings are still synchronizing. Try again in a moment.',
  'teams.checkIn.form.submit': 'Share',
  'teams.checkIn.form.submitting': 'Sharing...',

  'teams.checkIn.feeling.good': 'Good',
  'teams.checkIn.feeling.steady': 'Steady',
  'teams.checkIn.feeling.stretched': 'Stretched',
  'teams.checkIn.feeling.struggling': 'Struggling',
  'teams.checkIn.feeling.need_support': 'Need support',

  'teams.checkIn.timeline.title': 'Personal Reflection Timeline',
  'teams.checkIn.timeline.subtitle': 'Read-only & immutable',
  'teams.checkIn.timeline.errorTitle': 'Failed to load reflection history',
  'teams.checkIn.timeline.retryHistory': 'Retry History',

  'teams.checkIn.history.emptyTitle': 'No reflections submitted yet',
  'teams.checkIn.history.emptyDescription':
    'When you complete an optional check-in, your immutable history will be recorded here and made visible in your organization’s Teams dashboard.',
  'teams.checkIn.history.noNote': 'No note provided',
  'teams.checkIn.history.loadOlder': 'Load older reflections',
  'teams.checkIn.history.loadingOlder': 'Loading older reflections...',
  'teams.checkIn.history.revBadge': 'rev {revision}',

  'teams.checkIn.weekday.0': 'Sunday',
  'teams.checkIn.weekday.1': 'Monday',
  'teams.checkIn.weekday.2': 'Tuesday',
  'teams.checkIn.weekday.3': 'Wednesday',
  'teams.checkIn.weekday.4': 'Thursday',
  'teams.checkIn.weekday.5': 'Friday',
  'teams.checkIn.weekday.6': 'Saturday',
  'teams.checkIn.relativeDate.today': 'Today',
  'teams.checkIn.relativeDate.yesterday': 'Yesterday',
  'teams.checkIn.relativeDate.daysAgo': '{count} days ago',
  'teams.checkIn.kept': 'Your answer is kept here, and shared as soon as your organization can be reached.',
  'teams.checkIn.late': 'Your last answer came too late',
  'teams.checkIn.lateWhy':
    'Your organization has changed its question since then, so the answer couldn’t be shared.',
  'teams.checkIn.lateNote': 'Your note is kept for the next time it asks.',
  'teams.checkIn.over': 'This check-in is no longer due.',
  'teams.checkIn.changed':
    'Your organization has just changed this check-in. Take another look, then share your answer.',
  'teams.checkIn.unreadable':
    "Burrowly can't read your organization's check-ins. An update of Burrowly may help.",
  'teams.checkIn.paused':
    'The pet doesn’t ask on this computer for now. Nobody in your organization hears that you paused.',
} as const;
