/** What tells people what happened, and what they can do about it. */
export const notices = {
  'problem.offline': "Burrowly can't reach the server. Check your internet connection, then try again.",
  'problem.missing': 'The file or folder is no longer there.',
  'problem.forbidden': 'Burrowly may not use this file or folder. Check who may read and change it.',
  'problem.diskFull': 'The disk is full. Make some room, then try again.',
  'problem.readOnly': 'This disk can only be read, so nothing can be saved there.',
  'problem.unknown': "That didn't work. The log in the logs folder says more.",
  'problem.dismiss': 'Close this message',
  'pets.catalog.offline': "The pet catalog can't be reached. Check your internet connection, then try again.",
  'pets.catalog.loading': 'Looking for more pets…',
  'pets.done.installed': '{name} has moved in.',
  'pets.done.default': '{name} is your companion now.',
  'pets.done.removed': '{name} has moved out.',
  'integrations.enable': 'Enable',
  'integrations.asking': 'Asking…',
} as const;
