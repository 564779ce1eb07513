/** Other machines: pets that visit over the LAN, agents that reach the pet from afar. */
export const network = {
  'settings.lan.eyebrow': 'Office Pet',
  'settings.lan.title': 'LAN Mode',
  'settings.lan.description': 'Read-only status for the experimental shared office pet coordinator.',
  'settings.lan.refresh': 'Refresh',
  'settings.lan.mode': 'Mode',
  'settings.lan.host': 'Local host',
  'settings.lan.server': 'Server',
  'settings.lan.auth': 'Auth',
  'settings.lan.authToken': 'Token',
  'settings.lan.authEnv': 'Env token',
  'settings.lan.authStored': 'Stored token',
  'settings.lan.authGenerated': 'Generated token',
  'settings.lan.authInsecure': 'Insecure',
  'settings.lan.authNone': 'None',
  'settings.lan.tokenHint': 'Token hint',
  'settings.lan.tokenHintValue': 'Ends {hint}',
  'settings.lan.currentOwner': 'Current owner',
  'settings.lan.persistedOwner': 'Saved owner',
  'settings.lan.clients': 'Clients',
  'settings.lan.topology': 'Topology',
  'settings.lan.topologyConfigured': '{hosts} hosts / {links} links',
  'settings.lan.topologyFallback': 'Name cycle',
  'settings.lan.topologyWarnings': 'Topology warnings',
  'settings.lan.topologyWarningsDescription': 'Review mappings that may cause unexpected edge handoffs.',
  'settings.lan.topologySelfReference': 'A host cannot hand off to itself.',
  'settings.lan.topologyMissingReverse': 'Add {neighbor}.{reverse} = {host} for a two-way physical layout.',
  'settings.lan.warning': 'Warning',
  'settings.lan.none': 'None',
  'settings.lan.connectedHosts': 'Connected hosts',
  'settings.lan.connectedHostsDescription': 'Machines currently registered with the coordinator.',
  'settings.lan.noPosition': 'No position reported',
  'settings.lan.owner': 'Owner',
  'settings.lan.connected': 'Connected',
  'settings.lan.noClients': 'No LAN clients',
  'settings.lan.noClientsDescription': 'Start LAN server/client mode to populate this list.',
  'settings.lan.problem.token':
    'This computer doesn’t have the server’s token. Quit Burrowly, then start it with BURROWLY_LAN_TOKEN set to what stands in the file lan-token there.',
  'settings.lan.problem.name':
    'Another computer here is called {host}, too. Quit Burrowly, then start it with another name in BURROWLY_LAN_HOSTNAME.',
  'settings.lan.problem.port':
    'Another program on this computer uses port {port}, so no pet can visit. Close that program, or choose another port for all computers with BURROWLY_LAN_PORT.',
  'settings.lan.problem.server':
    '{server} doesn’t answer. Check that Burrowly runs there as the server, and that BURROWLY_LAN_SERVER names the right computer.',
  'settings.lan.now.off':
    'Pets can visit colleagues on the same network. How to set that up stands in the guide, under “Visits”.',
  'settings.lan.now.server':
    'Your colleagues’ computers join this one. Drag a pet to an edge of the screen, and it runs over to the next.',
  'settings.lan.now.joining': 'This computer is joining the office…',
  'settings.lan.now.client':
    'This computer has joined the office. Drag a pet to an edge of the screen, and it runs over to the next.',
  'settings.lan.listElsewhere': 'The list is on the server',
  'settings.lan.listElsewhereDescription': '{server} knows which computers are there.',

  'settings.remote.eyebrow': 'Network Integration',
  'settings.remote.title': 'Remote Agent Control',
  'settings.remote.description':
    'Allow trusted external coding agents on private networks to check pet status and trigger reactions or speech bubbles on your default pet.',
  'settings.remote.saveConfig': 'Save Listener Settings',
  'settings.remote.notice.eyebrow': 'Scope & Safety Boundary',
  'settings.remote.notice.body':
    'Remote agent control targets the default desktop pet only (reactions and speech). Remote clients have no access to local files, media, prompt history, tool outputs, discovery credentials, or system state.',

  'settings.remote.status.label': 'Listener Status',
  'settings.remote.status.listening': 'Listening on {address}:{port}',
  'settings.remote.status.disabled': 'Disabled',
  'settings.remote.status.error': 'Stopped / Error',
  'settings.remote.enable.label': 'Enable Remote Control',
  'settings.remote.enable.description':
    'Start raw TCP listener for explicit paired clients on private networks.',
  'settings.remote.bindAddress.label': 'Bind Address',
  'settings.remote.bindAddress.placeholder': 'e.g. 127.0.0.1 or 192.168.1.50',
  'settings.remote.bindAddress.description':
    'Must be a concrete loopback (127.0.0.1) or private IPv4 address. Wildcards (0.0.0.0) are rejected.',
  'settings.remote.port.label': 'Port',
  'settings.remote.port.placeholder': 'e.g. 18420',
  'settings.remote.port.description': 'TCP port for incoming agent requests (1–65535).',

  'settings.remote.warning.title': 'Unencrypted TCP Transport Warning',
  'settings.remote.warning.body':
    'Remote Agent Control v1 uses raw unencrypted TCP traffic. It MUST ONLY be enabled on a trusted private network or an encrypted private overlay network (such as Tailscale or WireGuard). Never expose this port to the public Internet, port forwarding, or shared/untrusted Wi-Fi.',
  'settings.remote.warning.ack':
    'I acknowledge that v1 traffic is raw unencrypted TCP and confirm this is a trusted private network.',
  'settings.remote.warning.confirm': 'Enable Remote Control',
  'settings.remote.warning.cancel': 'Cancel',

  'settings.remote.clients.title': 'Paired Clients',
  'settings.remote.clients.description': 'Manage paired coding agents and their access permissions.',
  'settings.remote.clients.pairNew': 'Pair New Client',
  'settings.remote.clients.none':
    "No paired clients. Click 'Pair New Client' to create credentials for an agent.",
  'settings.remote.clients.name': 'Name',
  'settings.remote.clients.scopes': 'Scopes',
  'settings.remote.clients.lastActivity': 'Last Activity',
  'settings.remote.clients.status': 'Status',
  'settings.remote.clients.actions': 'Actions',
  'settings.remote.clients.active': 'Active',
  'settings.remote.clients.revoked': 'Revoked',
  'settings.remote.clients.rotate': 'Rotate Token',
  'settings.remote.clients.revoke': 'Revoke',
  'settings.remote.clients.confirmRotateTitle': 'Rotate Pairing Token?',
  'settings.remote.clients.confirmRotateBody':
    "Rotating the token for '{name}' will invalidate the current token immediately. You will be given a new token once.",
  'settings.remote.clients.confirmRevokeTitle': 'Revoke Client Access?',
  'settings.remote.clients.confirmRevokeBody':
    "Revoking '{name}' will immediately block all future remote requests from this client.",
  'settings.remote.clients.idLabel': 'ID: {id}',
  'settings.remote.clients.lastActive': 'Last active: {time}',
  'settings.remote.clients.neverActive': 'Never',

  'settings.remote.pairModal.title': 'Pair New Agent Client',
  'settings.remote.pairModal.nameLabel': 'Client / Agent Name',
  'settings.remote.pairModal.namePlaceholder': 'e.g. Claude Code, Cursor, Dev Workstation',
  'settings.remote.pairModal.scopesLabel': 'Access Scopes',
  'settings.remote.pairModal.scopeStatus': 'status (Read default pet status)',
  'settings.remote.pairModal.scopeReact': 'react (Trigger pet reactions)',
  'settings.remote.pairModal.scopeSay': 'say (Show speech bubbles on default pet)',
  'settings.remote.pairModal.submit': 'Generate Token',

  'settings.remote.tokenModal.title': 'One-Time Pairing Token',
  'settings.remote.tokenModal.warning':
    'This pairing token is shown EXACTLY ONCE and is never stored in plaintext or logged. Make sure to copy it now.',
  'settings.remote.tokenModal.clientIdLabel': 'Client ID',
  'settings.remote.tokenModal.tokenLabel': 'Bearer Token',
  'settings.remote.tokenModal.guidanceTitle': 'Agent Setup Guidance',
  'settings.remote.tokenModal.noEndpointGuidance':
    'Remote listener is not active. Configure and enable a valid listener address and port above to derive the tcp://<address>:<port> endpoint.',
  'settings.remote.tokenModal.copyToken': 'Copy Token',
  'settings.remote.tokenModal.copied': 'Copied!',
  'settings.remote.tokenModal.done': 'Done',
  'settings.remote.tokenModal.posixLabel': 'POSIX / Bash Environment',
  'settings.remote.tokenModal.powerShellLabel': 'PowerShell Environment',
  'settings.remote.tokenModal.cliCheckLabel': 'CLI Connectivity Check',
  'settings.remote.tokenModal.cliCheckExplanation':
    'Verifies the paired remote connection with a single status check.',

  'settings.remote.error.configInvalid': 'Remote control configuration is invalid.',
  'settings.remote.error.pairFailed': 'Could not pair remote client.',
  'settings.remote.error.rotateFailed': 'Could not rotate client token.',
  'settings.remote.error.revokeFailed': 'Could not revoke client.',

  'settings.toast.remoteConfigSaved': 'Remote listener settings saved.',
  'settings.toast.remoteClientPaired': 'New agent client paired.',
  'settings.toast.remoteClientRotated': 'Agent token rotated successfully.',
  'settings.toast.remoteClientRevoked': 'Agent client revoked.',

  'lan.unknownThere': "I'm back: {host} doesn't know me yet. Once I'm installed there too, I can visit.",
  'lan.unseenThere': "I'm back: {host} has put all pets away for now. I'll visit another time.",
  'lan.backToWork': "Oh, I've got to get back to work!",

  'remote.addresses': 'This computer:',
  'remote.placeFirst': 'First choose an address and a port.',
  'remote.install': 'Install the command, once',
  'remote.installHow':
    'Run these lines on this computer, with your server’s name in them. The server needs Node.js.',
  'remote.environment':
    'Put these lines at the end of ~/.profile on the server, and log in there anew. If other people use it too, run “chmod 600 ~/.profile” first: else they can read the token.',
  'remote.copy': 'Copy',
  'remote.shared': 'If other people use the server too',
  'remote.sharedHow':
    'Whoever takes the port there before you hears all that is meant for your pet. A file in your home folder on the server is yours alone: connect with the first two lines, and put the third one in place of the first line above.',
  'remote.agents':
    'Put this into ~/.claude/settings.json on the server. Other agents there run “burrowly hook” in their hooks.',

  'remote.steps.place': 'Choose an address and a port below',
  'remote.steps.listen': 'Switch the listener on, which saves both',
  'remote.steps.pair': 'Pair your server, and take there what the dialog shows',
} as const;
