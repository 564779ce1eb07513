/** What frames every screen of the Control Center: shared words, tabs, headers. */
export const controlCenter = {
  'common.retry': 'Retry',
  'common.close': 'Close',
  'common.save': 'Save',
  'common.to': 'to',

  'nav.dashboard': 'Dashboard',
  'nav.conversation': 'Conversation',
  'nav.pets': 'Pets',
  'nav.assistant': 'Assistant',
  'nav.settings': 'Settings',
  'nav.plugins': 'Plugins',
  'nav.integrations': 'Integrations',
  'nav.teams': 'Teams',

  'route.dashboard.title': 'Dashboard',
  'route.dashboard.description': 'Overview of your active companions, status, and system metrics.',
  'route.conversation.title': 'Conversation',
  'route.conversation.description': 'Chat with your pet and pick up where you left off.',
  'route.pets.title': 'Pets',
  'route.pets.description': 'Install, import, preview, and choose your default desktop companion.',
  'route.assistant.title': 'Assistant',
  'route.assistant.description':
    "Shape your companion's personality, manage providers, and browse the conversation archive.",
  'route.settings.title': 'Settings',
  'route.settings.description': 'Configure startup behavior, scale preferences, and animation settings.',
  'route.plugins.title': 'Plugins',
  'route.plugins.description': 'Extend your desktop experience with custom tools and behaviors.',
  'route.integrations.title': 'Integrations',
  'route.integrations.description': 'Connect your companions to Claude Code, VS Code, Cursor, and more.',
  'route.teams.title': 'Teams',
  'route.teams.description':
    'Manage your organization membership, team pets, and deployed companion plugins.',
  'teams.empty.marketing.kicker': 'Organizations & Fleets',
  'teams.empty.marketing.title': 'Your team. Your pets. Your server.',
  'teams.empty.marketing.description':
    'Deploy a private Burrowly server for your company. Give your team its own pets, ship internal plugins, and let the pets deliver what matters: code reviews, standups, birthdays, vacation approvals, and announcements.',
  'teams.empty.marketing.privateFleet': 'Private Pet Fleet',
  'teams.empty.marketing.internalPlugins': 'Internal Plugins',
  'teams.empty.marketing.isolatedWorkspaces': 'Isolated Workspaces',
  'teams.empty.marketing.explore': 'Explore Organizations',

  'app.controlCenter': 'Control Center',
  'app.logo.alt': 'Burrowly',

  'placeholder.comingSoon': 'This page is coming soon.',

  'controlCenter.stopped': 'The Control Center has stopped.',
  'controlCenter.stopped.text': 'Load it again, and you can go on. Whatever you hadn’t saved there is lost.',
  'controlCenter.stopped.loadAgain': 'Load again',
} as const;
