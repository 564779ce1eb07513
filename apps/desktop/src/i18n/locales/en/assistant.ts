/** How the pet assistant speaks, and what it remembers of past conversations. */

export const personalitySettings = {
  'settings.personality.eyebrow': 'Conversation',
  'settings.personality.title': 'Pet Personality',
  'settings.personality.description':
    'Give your companion a recognizable voice without changing what it can do.',
  'settings.personality.saveHint':
    'Changes are stored in the desktop profile and take effect on the next assistant turn.',
  'settings.personality.save': 'Save personality',
  'settings.personality.boundary.title': 'Communication preferences only',
  'settings.personality.boundary.description':
    'These values shape wording and address. Host rules, permissions, available capabilities, and capability results always remain authoritative.',
  'settings.personality.petName.title': 'Pet name',
  'settings.personality.petName.description': 'The name your pet answers to.',
  'settings.personality.tone.title': 'Tone',
  'settings.personality.tone.description': 'The mood of its replies, such as calm, playful, or dry.',
  'settings.personality.style.title': 'Style guidance',
  'settings.personality.style.description': 'Anything else about how your pet should write and speak.',
  'settings.personality.ownerAddress.title': 'Address me as',
  'settings.personality.ownerAddress.description': 'What your pet calls you.',
  'settings.personality.responseLength.title': 'Response length',
  'settings.personality.responseLength.description': 'How much your pet says at once.',
  'settings.personality.responseLength.concise': 'Concise',
  'settings.personality.responseLength.balanced': 'Balanced',
  'settings.personality.responseLength.detailed': 'Detailed',
} as const;

export const archiveSettings = {
  'settings.archive.eyebrow': 'Conversation',
  'settings.archive.title': 'Conversation Archive',
  'settings.archive.description': 'Manage the local conversation history persisted on this computer.',
  'settings.archive.clear': 'Clear Archive',
  'settings.archive.delete': 'Delete',
  'settings.archive.refresh': 'Refresh',
  'settings.archive.searchPlaceholder': 'Filter archived messages...',
  'settings.archive.user': 'You',
  'settings.archive.assistant': 'Assistant',
  'settings.archive.boundary.title': 'Local-only conversation archive',
  'settings.archive.boundary.description':
    'Archived turns are saved locally in burrowly-conversation-history.json (up to 200 messages / 30 days / 512 KiB). Up to 24 recent messages provide context for upcoming turns. The in-pet companion transcript is transient current-session history, separate from this persisted archive. No cloud sync or provider calls are used to read or delete this archive.',
  'settings.archive.empty.title': 'No archived messages',
  'settings.archive.empty.description':
    'Terminal user and assistant messages from your companion conversations will be persisted here automatically.',
  'settings.archive.clearConfirm.title': 'Clear conversation archive?',
  'settings.archive.clearConfirm.description':
    'This will permanently delete all persisted conversation history from disk. The current in-memory companion session is unaffected.',
  'settings.archive.toast.deleted': 'Archived message deleted.',
  'settings.archive.toast.cleared': 'Conversation archive cleared.',
} as const;
