/** What the host shows by itself: tray, pet windows, desktop notifications. */

export const trayMenu = {
  'tray.updateAvailable': 'Update available: {version}...',
  'tray.defaultPet': 'Default Pet: {name}',
  'tray.showDefaultPet': 'Show Default Pet',
  'tray.hideDefaultPet': 'Hide Default Pet',
  'tray.pauseAllPets': 'Pause All Pets',
  'tray.resumeAllPets': 'Resume All Pets',
  'tray.managePets': 'Manage Pets...',
  'tray.controlCenter': 'Control Center...',
  'tray.website': 'Website...',
  'tray.integrations': 'Integrations...',
  'tray.plugins': 'Plugins...',
  'tray.settings': 'Settings...',
  'tray.talk': 'Talk to your pet',
  'tray.endTalk': 'End talk',
  'tray.cancelVoiceListening': 'Stop microphone listening',
  'tray.cancelVoiceTranscription': 'Cancel transcription',
  'tray.openLogsFolder': 'Open Logs Folder...',
  'tray.quit': 'Quit Burrowly',
} as const;

/**
 * These share the `common.` prefix with words kept in control-center.ts, such as `common.retry`.
 * Both groups end up in one flat catalog, so a new `common.` key has to be unused there too, or
 * one text replaces the other.
 */
export const hostWords = {
  'common.latest': 'latest',
  'common.builtInPet': 'Built-in Pet',
  'common.cancel': 'Cancel',
} as const;

/**
 * Curly braces and angle brackets mean different things in the fallback body. `{petId}` is filled
 * in by the caller, while `<installed-pet-id>` stays as it is, for the reader to replace. With
 * petId "fox" the text begins "fox isn't installed" and still ends in `--pet <installed-pet-id>`.
 * The two `focusSessionWindow` labels name the same action, so a change of wording belongs in
 * both.
 */
export const petWindow = {
  'pet.paused': 'Paused',
  'pet.status.thinking': 'Thinking',
  'pet.status.working': 'Working',
  'pet.status.editing': 'Editing',
  'pet.status.testing': 'Testing',
  'pet.status.waiting': 'Waiting',
  'pet.status.done': 'Done',
  'pet.status.oops': 'Oops',
  'pet.status.hi': 'Hi',
  'pet.menu.hidePet': 'Hide pet',
  'pet.menu.closePet': 'Close pet',
  'pet.menu.size': 'Size',
  'pet.menu.flipHorizontally': 'Flip horizontally',
  'pet.menu.outfit': 'Outfit',
  'pet.menu.outfitAuto': 'Automatic · {outfit}',
  'pet.menu.outfitDefault': 'Default',
  'pet.menu.editWardrobe': 'Edit Wardrobe…',
  'pet.menu.openControlCenter': 'Open Control Center',
  'pet.menu.talk': 'Talk to your pet',
  'pet.menu.focusSessionWindow': 'Focus session window',
  'pet.menu.focusSessionWindowNoA11y': 'Focus session window (needs Accessibility)',
  'pet.fallback.unavailableTitle': 'Pet "{petId}" unavailable',
  'pet.fallback.unavailableBody':
    "{petId} isn't installed, so the default pet is being used. Window confinement only works with an installed pet — run: burrowly mcp --pet <installed-pet-id>",
} as const;

/**
 * The body says that a click opens System Settings, so this text must change together with what
 * the click does.
 */
export const screenRecordingNotice = {
  'confinement.screenPermission.title': 'Screen Recording permission needed',
  'confinement.screenPermission.body':
    'Burrowly needs Screen Recording access to keep your pet inside its window. Click to open System Settings.',
} as const;
