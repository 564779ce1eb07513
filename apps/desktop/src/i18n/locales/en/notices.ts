/** What tells people what happened, and what they can do about it. */
export const notices = {
  'problem.offline': "Burrowly can't reach the server. Check your internet connection, then try again.",
  'problem.missing': 'The file or folder is no longer there.',
  'problem.forbidden': 'Burrowly may not use this file or folder. Check who may read and change it.',
  'problem.diskFull': 'The disk is full. Make some room, then try again.',
  'problem.readOnly': 'This disk can only be read, so nothing can be saved there.',
  'problem.unknown': "That didn't work. The log in the logs folder says more.",
  'start.failed': "Burrowly can't start.",
  'start.folder': 'It keeps its files in {folder}',
  'start.close': 'Close',
  'problem.dismiss': 'Close this message',
  'pets.catalog.offline': "The pet catalog can't be reached. Check your internet connection, then try again.",
  'pets.catalog.loading': 'Looking for more pets…',
  'pets.done.installed': '{name} has moved in.',
  'pets.done.default': '{name} is your companion now.',
  'pets.done.removed': '{name} has moved out.',
  'settings.shortcut.wayland': 'On Wayland, most programs keep these keys to themselves while you use them.',
  'settings.notKept':
    "Burrowly can't read its saved settings, so it started afresh. What you change now is forgotten when it ends. Check who may read the file burrowly-state.json, then start Burrowly again.",
  'integrations.enable': 'Enable',
  'integrations.asking': 'Asking…',
} as const;
