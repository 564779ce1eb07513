/** What the Control Center shows of the coding agents that can be connected, and what it may ask to be done to them. */

/** How an agent starts our programs: from this installation, from a checkout, or from the npm registry. */
export type CommandMode = 'bundled' | 'local' | 'published';

/**
 * Whether `@burrowly` on the npm registry is ours, and holds what this version names. Until then nobody may be told to fetch
 * anything from there: whoever took the name would run code on all of their computers.
 */
export const packagesArePublished: boolean = false;

export const agentSetupActions = [
  'configure',
  'replace',
  'remove',
  'install-memory',
  'doctor-hooks',
  'install-hooks',
  'uninstall-hooks',
  'opencode-install',
  'opencode-remove',
  'cursor-install',
  'cursor-replace',
  'cursor-remove',
  'openclaw-install',
  'openclaw-update',
  'openclaw-remove',
  'zed-install',
  'zed-replace',
  'zed-remove',
  'devin-install',
  'devin-replace',
  'devin-remove',
  'devin-install-hooks',
  'devin-remove-hooks',
] as const;

export type AgentSetupAction = (typeof agentSetupActions)[number];

/** The agents that the program connects by itself. */
export const connectableAgents = ['claude', 'opencode', 'cursor', 'openclaw', 'zed', 'devin'] as const;

export type ConnectableAgent = (typeof connectableAgents)[number];

export interface AgentSetupActionResult {
  ok: boolean;
  action: AgentSetupAction;
  /** For the user, in English. */
  message: string;
  /** Anything on disk or in the agent's configuration. */
  changed: boolean;
}

/** Where the user has put the programs that are run; empty where the search path decides. */
export interface AgentSetupCommandPaths {
  claude: string;
  node: string;
  opencode: string;
  openclaw: string;
}

/** An agent whose fields are absent can't be connected yet. */
export interface AgentSetupSnapshot
  extends Partial<ClaudeSetup>,
    Partial<OpenCodeSetup>,
    Partial<CursorSetup>,
    Partial<OpenClawSetup>,
    Partial<ZedSetup>,
    Partial<DevinSetup> {
  /** The pet that agents shall get. Absent: the next free one of the pool. */
  selectedPetId?: string;
  commandMode: CommandMode;
  localDevAvailable: boolean;
  petOptions: { id: string; displayName: string; default: boolean }[];
  commandPaths: AgentSetupCommandPaths;
  /** What Pi is told to install, by people themselves, as a shell takes it. Absent where the program lacks it. */
  piPackage?: string;
  /** An action is running. */
  busy: boolean;
  runningAction?: AgentSetupAction;
  lastAction?: AgentSetupActionResult;
}

/** A command line, argument by argument. */
export interface CommandSpec {
  command: string;
  args: string[];
}

/** Label and details are shown as they are. */
interface SetupStatus<State extends string> {
  state: State;
  label: string;
  details: string;
  /** That the agent's settings name for its sessions. Absent: the next free one of the pool. */
  petId?: string;
}

/** The entry `burrowly` in an agent's settings file. */
interface McpEntryStatus
  extends SetupStatus<'configured' | 'needs_setup' | 'disabled' | 'needs_update' | 'conflict' | 'error'> {
  canInstall: boolean;
  canReplace: boolean;
  canRemove: boolean;
}

// Claude Code

export interface ClaudeSetup {
  preview: ClaudeMcpPreview;
  status: ClaudeSetupStatus;
  hookStatus: ClaudeHookStatus;
  memoryStatus: ClaudeMemoryStatus;
}

export interface ClaudeMcpPreview {
  commandMode: CommandMode;
  add: CommandSpec;
  remove: CommandSpec;
  mcpJson: { mcpServers: { burrowly: { type: 'stdio'; command: string; args: string[] } } };
  /** The command that adds the entry, to be copied into a terminal. */
  displayCommand: string;
}

export interface ClaudeSetupStatus
  extends SetupStatus<'not_detected' | 'error' | 'needs_setup' | 'needs_update' | 'configured'> {
  claudeCommand: 'claude';
  version?: string;
  mcpListWorks: boolean;
  burrowlyEntry: ClaudeMcpEntry;
  canConfigure: boolean;
  canReplace: boolean;
  canRemove: boolean;
}

export interface ClaudeMcpEntry {
  present: boolean;
  source: 'none' | 'list' | 'get';
  /** Its command is known. */
  verified: boolean;
  /** It is what would be written now for the pet that it names. */
  matchesExpected: boolean;
  /** It starts a program of ours, be it one of another version. */
  isOurs: boolean;
  petId?: string;
}

export interface ClaudeHookStatus {
  status: 'installed' | 'needs_setup' | 'needs_update' | 'error';
  settingsPath: string;
  backupPath?: string;
  exists: boolean;
  valid: boolean;
  message: string;
  /** The hook settings that would be written. */
  preview: Record<string, unknown>;
  asyncSupported: boolean;
  /** What the settings lack for the pet to speak without Claude Code asking its user each time. */
  missingPermission?: 'entry' | 'block';
}

export interface ClaudeMemoryStatus {
  status: 'installed' | 'not_installed' | 'error';
  message: string;
  claudeMdPath: string;
  burrowlyMemoryPath: string;
}

// OpenCode

export interface OpenCodeSetup {
  opencodeStatus: SetupStatus<'configured' | 'needs_setup' | 'needs_update' | 'not_detected' | 'error'> & {
    configDir: string;
    canInstall: boolean;
    canRemove: boolean;
  };
  opencodePreview: {
    global: true;
    configDir: string;
    configPath: string;
    instructionPath: string;
    cleanupConfigPaths: string[];
    mcpCommand: string[];
    plugin: unknown;
    configPreview: Record<string, unknown>;
  };
}

// Cursor

export interface CursorSetup {
  cursorStatus: McpEntryStatus & { configPath: string };
  cursorPreview: {
    global: true;
    configPath: string;
    /** The value of `mcpServers`. */
    mcpEntry: Record<string, unknown>;
    rulesPath: string;
    rulesContent: string;
    commandMode: CommandMode;
  };
}

// OpenClaw

export interface OpenClawSetup {
  openclawStatus: SetupStatus<
    | 'unavailable'
    | 'unsupported-host'
    | 'not-installed'
    | 'installed-disabled'
    | 'installed-enabled'
    | 'invalid'
    | 'conflict'
    | 'management-disabled'
    | 'indeterminate'
  > & {
    /** OpenClaw's own. */
    version?: string;
    /** The plugin's. */
    installedVersion?: string;
    trackedSource?: 'official-package' | 'custom-source' | 'untracked';
    canInstall: boolean;
    canUpdate: boolean;
    canEnable: boolean;
    canRemove: boolean;
  };
  openclawPreview: {
    command: string;
    install: string[];
    enable: string[];
    update: string[];
    remove: string[];
    targetVersion: string;
    /** Of this installation's plugin, as long as it isn't published. */
    folder?: string;
  };
}

// Zed

export interface ZedSetup {
  zedStatus: McpEntryStatus & { settingsPath: string };
  zedPreview: {
    global: true;
    settingsPath: string;
    /** The value of `burrowly` inside `context_servers`. */
    mcpEntry: Record<string, unknown>;
    commandMode: CommandMode;
  };
}

// Devin

export interface DevinSetup {
  devinStatus: McpEntryStatus & {
    configPath: string;
    hooks: {
      cli: DevinHookTarget;
      desktop: DevinHookTarget;
      canInstall: boolean;
      canRemove: boolean;
    };
  };
  devinPreview: {
    global: true;
    configPath: string;
    /** The value of `burrowly` inside `mcpServers`. */
    mcpEntry: Record<string, unknown>;
    hookCommand: string;
    commandMode: CommandMode;
  };
}

export type DevinHookTarget = SetupStatus<'configured' | 'needs_setup' | 'needs_update' | 'error'> & {
  path: string;
};
