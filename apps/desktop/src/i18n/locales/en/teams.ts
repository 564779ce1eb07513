/** The Teams screen: joining an organization, what it gives, and leaving it. */
export const teams = {
  'teams.loading': 'Loading Teams status...',
  'teams.invalidSnapshot': 'Invalid Teams snapshot received.',

  'teams.done.enrolled': 'Enrolled successfully in {organization}!',
  'teams.done.discarded': 'Invitation discarded. Open a new invitation link to continue.',
  'teams.done.synced': 'Team Pack synchronized successfully.',
  'teams.done.approved': 'Permissions approved for {name}.',
  'teams.done.approvedActive': 'Permissions approved for {name}. Plugin is now active.',
  'teams.done.enabled': 'Plugin {name} enabled.',
  'teams.done.disabled': 'Plugin {name} disabled.',
  'teams.done.left': 'Successfully disconnected from organization.',

  'teams.issue.permission.title': 'Permission Approval Required',
  'teams.issue.permission.text':
    'One or more team plugins require local permission approval. Review and approve requested permissions below to enable them on this machine.',
  'teams.issue.secureStorage.title': 'Secure Storage Unavailable',
  'teams.issue.secureStorage.text':
    'Teams device authentication requires secure system credential storage (such as OS Keychain or Secret Service), which is currently unavailable.',
  'teams.issue.stage.title': 'Download & Verification Failed',
  'teams.issue.stage.text':
    'Unable to download or verify the latest Team Pack artifacts from the server. Check your network connection and try again.',
  'teams.issue.apply.title': 'Activation Failed',
  'teams.issue.apply.text':
    'Unable to activate team pets or plugins on this machine. An existing file or conflicting ID may be preventing installation.',
  'teams.issue.remove.title': 'Removal Failed',
  'teams.issue.remove.text': 'Failed to cleanly remove retired team pets or plugins during synchronization.',
  'teams.issue.sync.title': 'Sync Failed',
  'teams.issue.sync.text':
    'Could not reach the Teams API server to fetch the latest organization configuration.',
  'teams.issue.forgotten.title': 'Removed From Organization',
  'teams.issue.forgotten.text':
    'Your organization no longer knows this computer. Leave it here, too, then ask your team administrator for a new invitation.',
  'teams.issue.leave.title': 'Disconnection Warning',
  'teams.issue.leave.text':
    'Your organization could not be told that this computer leaves, so everything is still as it was. Check your network connection, then leave again.',
  'teams.issue.unknownDevice':
    'Your organization no longer knows this computer. Leave it here, then ask for a new invitation.',
  'teams.issue.other.title': 'Sync Issue',
  'teams.issue.retry': 'Retry Sync',
  'teams.issue.taken':
    'You have a {name} of your own, so your organization’s can’t move in. Remove yours, then sync again.',

  'teams.join.eyebrow': 'Joining An Existing Organization',
  'teams.join.title': 'Have an invitation from your team?',
  'teams.join.description':
    'If your workplace already uses Burrowly Teams, your administrator can provide an enrollment link to connect this desktop client.',
  'teams.join.step1.title': '1. Get Invitation',
  'teams.join.step1.text': 'Ask your team administrator for a deep-link invitation URL.',
  'teams.join.step2.title': '2. Open Link',
  'teams.join.step2.text': 'Click the link ({link}) on this computer.',
  'teams.join.step3.title': '3. Auto Sync',
  'teams.join.step3.text': 'Your organization’s companions and plugins will appear here automatically.',
  'teams.join.waiting': 'Waiting for an enrollment link...',
  'teams.join.refresh': 'Refresh Status',
  'teams.join.isolation.title': 'Personal Content Isolation Guarantee',
  'teams.join.isolation.text':
    'Your personal companions from the public catalog, Codex pets, and local developer plugins reside in an isolated lane. Joining an organization will never overwrite, modify, or delete any of your personal content.',

  'teams.invitation.eyebrow': 'Invitation Received',
  'teams.invitation.title': 'Complete Team Enrollment',
  'teams.invitation.description':
    'An invitation to join an organization was opened on this computer. Set a friendly display name so your organization administrator can identify this device.',
  'teams.invitation.organization': 'Organization',
  'teams.invitation.expires': 'Invitation expires',
  'teams.invitation.expired': 'This invitation has expired. Ask your team administrator for a new one.',
  'teams.invitation.used':
    'This invitation has been used already. Ask your team administrator for a new one.',
  'teams.invitation.broken':
    'This link isn’t a whole invitation. Copy all of it from the message it came in, or ask your team administrator for a new one.',
  'teams.invitation.gone':
    'Nobody knows this invitation any more. Ask your team administrator for a new one.',
  'teams.invitation.notFree':
    'This computer already belongs to {organization}. To accept another invitation, leave first, then open it again.',
  'teams.invitation.unknown':
    'Burrowly hasn’t been able to look up this invitation yet. Check your internet connection, then refresh it.',
  'teams.invitation.name': 'Device Display Name',
  'teams.invitation.nameExample': 'e.g., Work Laptop, Devbox, or MacBook Pro',
  'teams.invitation.note':
    'This connects your device to your team’s private catalog. Personal pets and plugins remain completely separate.',
  'teams.invitation.accept': 'Accept & Enroll',
  'teams.invitation.accepting': 'Enrolling...',
  'teams.invitation.discard': 'Discard Invitation',
  'teams.invitation.refresh': 'Refresh Invitation',

  'teams.summary.enrolled': 'Enrolled',
  'teams.summary.revision': 'Revision {revision}',
  'teams.summary.pending': 'Update Pending (Rev {revision})',
  'teams.summary.sync': 'Sync Now',
  'teams.summary.syncing': 'Syncing...',
  'teams.summary.leave': 'Leave Organization',
  'teams.summary.organizationId': 'Organization ID',
  'teams.summary.installationId': 'Installation ID',
  'teams.summary.lastSync': 'Last Synchronized',
  'teams.summary.never': 'Never',
  'teams.summary.assets': 'Managed Assets',
  'teams.summary.assetCounts': 'Pets: {pets} · Plugins: {plugins}',
  'teams.approvals.one': '1 Team Plugin Awaiting Permission Approval',
  'teams.approvals.many': '{count} Team Plugins Awaiting Permission Approval',
  'teams.approvals.text':
    'Your organization has provisioned plugins for your team. Under the Burrowly security model, organization policy never automatically grants permissions on your device. Review the requested capabilities and approve them below to enable each tool on your device.',

  'teams.pets.title': 'Team Pets',
  'teams.pets.description': 'Company-curated companions installed from your organization’s Team Pack.',
  'teams.pets.none': 'No team pets are currently deployed in your organization’s pack.',
  'teams.managed': 'Team Managed',
  'teams.managedNote': 'Your organization manages this plugin. You find it under “Teams”.',

  'teams.plugins.title': 'Team Plugins',
  'teams.plugins.description':
    'Workplace tools and integrations provisioned and configured by your organization.',
  'teams.plugins.none': 'No team plugins are currently deployed in your organization’s pack.',
  'teams.plugins.awaiting': '{count} Awaiting Approval',
  'teams.plugin.required': 'Required by Org',
  'teams.plugin.optional': 'Optional',
  'teams.plugin.blocked': 'Needs Approval',
  'teams.plugin.active': 'Active',
  'teams.plugin.disabled': 'Disabled',
  'teams.plugin.enable': 'Enable',
  'teams.plugin.enabling': 'Enabling...',
  'teams.plugin.disable': 'Disable',
  'teams.plugin.disabling': 'Disabling...',
  'teams.plugin.managed': 'Configuration centrally managed',
  'teams.plugin.noPermissions': 'No Extra Permissions',
  'teams.plugin.approved': 'Permissions approved on this device',
  'teams.plugin.view': 'View Permissions ({count})',
  'teams.plugin.hide': 'Hide Details',
  'teams.plugin.hosts': 'Network Destinations',

  'teams.approval.title': 'Device Approval Required',
  'teams.approval.required':
    'This plugin is required by your organization, but organization policy never automatically grants permissions. You must review and grant permission on this computer before it can run.',
  'teams.approval.offered':
    'This plugin is offered by your organization, but organization policy never automatically grants permissions. You must review and grant permission on this computer before it can run.',
  'teams.approval.permissions': 'Requested Capabilities ({count})',
  'teams.approval.noPermissions': 'No system permissions requested.',
  'teams.approval.sensitive': 'Sensitive',
  'teams.approval.hosts': 'Allowed Network Destinations ({count})',
  'teams.approval.thisDevice': 'Approval applies only to this device.',
  'teams.approval.activate': 'Approve & Activate',
  'teams.approval.approve': 'Approve Permissions',
  'teams.approval.approving': 'Approving...',

  'teams.isolation.title': 'Personal Content Isolation',
  'teams.isolation.text':
    'Your personal catalog pets, Codex pets, and local plugins remain completely untouched in your local storage. Organization updates only synchronize assets under the team namespace.',

  'teams.leave.title': 'Leave Organization?',
  'teams.leave.question': 'Are you sure you want to disconnect this computer from {organization}?',
  'teams.leave.goes':
    'All team pets ({pets}) and team plugins ({plugins}) will be cleanly removed from this machine.',
  'teams.leave.stays':
    'Your personal catalog pets, Codex pets, and local developer plugins will not be affected.',
  'teams.leave.return': 'You can re-enroll at any time with a new invitation link.',
  'teams.leave.confirm': 'Yes, Leave Organization',
  'teams.leave.leaving': 'Leaving...',

  // What each permission lets a plugin do.
  'teams.permission.pet:speak': 'Displays speech bubbles and dialogues from your pet',
  'teams.permission.pet:reaction': 'Triggers pet reactions and emotion animations',
  'teams.permission.pet:move': 'Moves companion window position across displays',
  'teams.permission.timer': 'Sets countdown timers and reminder alarms',
  'teams.permission.schedule': 'Runs scheduled automation and recurring tasks',
  'teams.permission.storage': 'Stores plugin settings and configuration locally',
  'teams.permission.status': 'Displays state icons and status badges on companion',
  'teams.permission.commands': 'Registers interactive custom quick actions',
  'teams.permission.network': 'Makes outbound network and API requests',
  'teams.permission.pet:interact': 'Adds interactive action buttons inside speech bubbles',
  'teams.permission.pet:pin': 'Pins speech bubbles to keep them visible',
  'teams.permission.pet:animate': 'Plays custom companion animation sequences',
  'teams.permission.pet:speak:dynamic': 'Generates dynamic AI speech dialogue',
  'teams.permission.pet:drop': 'Receives dragged files and dropped text',
  'teams.permission.pets:read': 'Views active pets and companion statuses',
  'teams.permission.pets:manage': 'Spawns or dismisses companion pets',
  'teams.permission.audio': 'Plays sound effects and audio clips',
  'teams.permission.events': 'Listens to application and system events',
  'teams.permission.ui:toast': 'Shows desktop toast notifications',
  'teams.permission.ui:panel': 'Opens companion UI panels and views',
  'teams.permission.ui:delivery': 'Delivers interactive courier items and cards',
  'teams.permission.ui:session': 'Guides you through practices with your pet',
  'teams.permission.notify': 'Sends system desktop notifications',
  'teams.permission.bus': 'Communicates with other installed plugins',
  'teams.permission.ai': 'Queries local or connected AI inference models',
  'teams.permission.secrets': 'Accesses encrypted credentials and secrets storage',
  'teams.permission.voice:speak': 'Generates synthesized voice speech output',
  'teams.permission.voice:listen': 'Listens to microphone audio for voice commands',
  'teams.permission.auth': 'Handles plugin sign-in and authentication tokens',
  'teams.permission.files': 'Reads or writes files on your file system',
  'teams.permission.system:openExternal': 'Opens links in your default web browser',
  'teams.permission.system:metrics': 'Reads local CPU and system performance metrics',
  'teams.permission.clipboard': 'Reads and writes text to your system clipboard',
  'teams.permission.network:write': 'Sends HTTP POST/PUT/DELETE requests to remote endpoints',
  'teams.permission.network:local': 'Connects to local LAN devices or localhost services',
} as const;
