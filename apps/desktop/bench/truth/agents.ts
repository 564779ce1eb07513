/** How real coding agents are set up, spoken to, and read off their terminals. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createBurrowlyHookSettingsPreview } from '@burrowly/claude';

/** What somebody sees who looks at the terminal. */
export type State = 'working' | 'waiting' | 'none';
export type Ending = 'done' | 'failed' | 'stopped';

export interface CodingAgent {
  package: string;
  command: string;
  /** The line that gives it one prompt, without a conversation. */
  script(prompt: string): string;
  /** What begins a new conversation. */
  clear: string;
  /** How often Escape has to be pressed to interrupt it. */
  escapes: number;
  /** Writes its settings: it knows the projects, the model, and the pets of the program whose `packages` these are. */
  prepare(home: string, has: { projects: readonly string[]; modelPort: number; packages: string }): void;
  isReady(screen: string): boolean;
  readState(screen: string): State;
  readEnding(screen: string): Ending;
}

/** It knows every event. */
const newestVersion = '99.0.0';

/** What they may do without asking. */
const allowed = { work: './work', test: 'npm test' };

const claude: CodingAgent = {
  package: '@anthropic-ai/claude-code',
  command: 'claude',
  script: prompt => `claude -p "${prompt}"`,
  clear: '/clear',
  escapes: 1,
  prepare(home, { projects, packages }) {
    mkdirSync(join(home, '.claude'));
    const hook = `node ${join(packages, 'claude/dist/cli.js')} hook --burrowly-managed`;
    const allow = [`Bash(${allowed.work}:*)`, `Bash(${allowed.test})`, 'Write', 'Edit'];
    write(join(home, '.claude/settings.json'), {
      permissions: { defaultMode: 'default', allow },
      hooks: createBurrowlyHookSettingsPreview(hook, newestVersion),
    });
    const trusted = { hasTrustDialogAccepted: true, allowedTools: [] };
    write(join(home, '.claude.json'), {
      hasCompletedOnboarding: true,
      customApiKeyResponses: { approved: ['none'], rejected: [] },
      projects: Object.fromEntries(projects.map(project => [project, trusted])),
      mcpServers: { burrowly: { command: 'node', args: [join(packages, 'mcp/dist/index.js')] } },
    });
  },
  isReady: screen => screen.includes('❯'),
  readState(screen) {
    if (screen.includes('esc to interrupt')) return 'working';
    if (/esc to cancel|Do you want to|Would you like to proceed/i.test(screen)) return 'waiting';
    return /Waiting for \d+ background agent/.test(lastLine(screen, /^✻/)) ? 'working' : 'none';
  },
  readEnding(screen) {
    const last = lastLine(screen, /API Error|Interrupted|rejected|done \d|All done|Compacted/);
    if (last.includes('API Error')) return 'failed';
    return /done/.test(last) ? 'done' : 'stopped';
  },
};

const openCode: CodingAgent = {
  package: 'opencode-ai',
  command: 'opencode',
  script: prompt => `opencode run "${prompt}"`,
  clear: '/new',
  escapes: 2,
  prepare(home, { modelPort, packages }) {
    mkdirSync(join(home, '.config/opencode'), { recursive: true });
    const options = { baseURL: `http://127.0.0.1:${modelPort}/v1`, apiKey: 'none' };
    write(join(home, '.config/opencode/opencode.json'), {
      provider: { bench: { npm: '@ai-sdk/anthropic', name: 'Bench', options, models: { m: { name: 'm' } } } },
      model: 'bench/m',
      small_model: 'bench/m',
      autoupdate: false,
      mcp: {
        burrowly: { type: 'local', command: ['node', join(packages, 'mcp/dist/index.js')], enabled: true },
      },
      plugin: [`file://${join(packages, 'opencode')}`],
      permission: { bash: { '*': 'ask', [`${allowed.work} *`]: 'allow', [allowed.test]: 'allow' } },
    });
  },
  isReady: screen => /Ask anything|ctrl\+p commands/.test(screen),
  readState(screen) {
    if (/Permission required|esc dismiss|Reject permission/.test(screen)) return 'waiting';
    return /esc (?:again to )?interrupt/.test(screen) ? 'working' : 'none';
  },
  readEnding(screen) {
    // What follows the last step of the prompt. Only there stands how it went, in an order that changes.
    const answer = screen.split(/%\w+\{/).at(-1) ?? '';
    if (/^\s*┃\s+(?:No\.|.*Error)/m.test(answer)) return 'failed';
    return answer.includes('All done.') ? 'done' : 'stopped';
  },
};

export const codingAgents = { claude, openCode };

const lastLine = (screen: string, pattern: RegExp): string =>
  screen.split('\n').findLast(line => pattern.test(line)) ?? '';

const write = (path: string, value: object): void => writeFileSync(path, JSON.stringify(value, null, 2));
