/** What tells people what went wrong, and what they can do about it. */
export const problems = {
  'problem.offline': "Burrowly can't reach the server. Check your internet connection, then try again.",
  'problem.insecure':
    "Burrowly can't tell whether this is the real server. Check this computer's date and time, then try again.",
  'problem.missing': 'The file or folder is no longer there.',
  'problem.forbidden': 'Burrowly may not use this file or folder. Check who may read and change it.',
  'problem.notPrivate':
    'Other people can get into the folder where Burrowly keeps its pets, and it may not shut them out. Ask whoever looks after this computer for a home folder in which you can change who may read your files.',
  'problem.quota':
    'Your share of this disk is used up. Delete some files of yours, or ask whoever looks after this computer for more room.',
  'problem.homeAway':
    "Your home folder can't be reached now, so nothing can be saved. Try again when it's back.",
  'problem.diskFull': 'The disk is full. Make some room, then try again.',
  'problem.slowCommand': 'This takes longer than usual. Give it a moment before you try again.',
  'problem.tooHeavyFile': 'The picture {file} is too heavy to draw.',
  'problem.tooHeavy': 'This picture is too heavy to draw.',
  'problem.readOnly': 'This disk can only be read, so nothing can be saved there.',
  'problem.portInUse': 'Another program uses this port. Choose another one.',
  'problem.addressNotHere': 'This computer doesn’t have this address now. Choose one that it has.',
  'problem.portForbidden': 'Ports below 1024 are kept for the system. Choose a higher one.',
  'problem.unknown': "That didn't work. The log in the logs folder says more.",
  'problem.dismiss': 'Close this message',
  'problem.keyring':
    "Your keys are kept by the desktop's keyring, which Burrowly can't reach now. Unlock it, or log out and in again. If you have none, install GNOME Keyring or KWallet.",
} as const;
