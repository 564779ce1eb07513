/** How the pet speaks as an assistant, what it remembers, and why it has no answer. */
export const assistant = {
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
  'assistant.archive.one': '{count} message (max 200)',
  'assistant.archive.count': '{count} messages (max 200)',
  'assistant.archive.loading': 'Loading archive...',
  'assistant.archive.clearing': 'Clearing...',
  'assistant.archive.found': '{count} of {total} messages',
  'assistant.archive.deleteFrom': 'Delete message from {time}',
  'assistant.archive.deleted':
    'Archived message deleted. Your pet may still have it in mind until Burrowly starts again.',
  'assistant.archive.notDeleted': 'Message could not be deleted from archive.',
  'assistant.archive.bringBack': 'Bring it back',
  'assistant.archive.noMatch': 'No matching messages found',
  'assistant.archive.showAll': 'Show all',
  'assistant.archive.searchOther': 'Try changing your search term to see other archived messages.',

  'assistant.failed': "I couldn't complete that.",
  'assistant.interrupted': 'I still owe you an answer to that.',
  'assistant.needsInformation': 'I need more information to finish that.',
  'assistant.missed': "This didn't work: {actions}.",
  'assistant.maybeMissed': "I can't tell whether this worked: {actions}.",
  'assistant.needsModel':
    "I can't think without a model. Choose one in the Control Center, under “Providers”.",

  'talk.needsModel': "I can't hear you without a model. Choose one in the Control Center, under “Providers”.",
  'talk.heardNothing': "I didn't hear anything. Tell me once more?",
  'talk.voiceFails': "The voice that you chose for me doesn't work. {advice}",
  'talk.stillAnswering': "I'm still at your last message. Ask me again when I'm done.",
  'talk.microphoneBusy': 'Something else is listening right now. Try again in a moment.',
  'talk.voiceStuck': 'My voice got stuck. You can read my answer in the chat, or ask me again.',
  'talk.cutOff': 'We were cut off. Shall we try again?',

  'model.keyRefused':
    "I can't answer: the model's vendor doesn't accept your API key. Check it in the Control Center, under “Providers”.",
  'model.noCredit':
    "I can't answer: your account with the model's vendor has no credit left. Top it up there, then try again.",
  'model.unknown':
    "I can't answer: the vendor doesn't know this model. Check its name in the Control Center, under “Providers”.",
  'model.busy': 'My model has too much to do right now. Try again in a minute.',
  'model.slow':
    'My model took too long to answer. Try again, or choose a faster one in the Control Center, under “Providers”.',
  'model.unreachable':
    "I can't reach my model. Check your internet connection. If the model runs on your own computer, start its program. Then try again.",
  'model.elsewhere':
    'Something answers where my model should be, but no model. Check its address in the Control Center, under “Providers”.',
  'model.failed':
    "My model didn't answer as it should. Try again, or choose another one in the Control Center, under “Providers”.",
} as const;
