/** Devin, Desktop and CLI: the MCP settings that both read, and the hooks of each. */
import { isDeepStrictEqual } from 'node:util';
import { findHooks } from '@burrowly/agent-events/settings';
import { buildDevinHooks, type DevinProgram, devinMcpSettings, getDevinPaths } from '@burrowly/devin';
import type { DevinHookTarget, DevinSetup } from '../../protocol/integrations';
import { messageOf } from '../log';
import { installHooksIn, removeHooksFrom } from './hook-file';
import type { Integration, Outcome, SetupRequest } from './integration';
import { journalChange } from './journal';
import {
  changeOwnMcpEntry,
  checkMcpEntry,
  describeMcpEntry,
  type McpChange,
  type McpSettingsFile,
  previewMcpEntry,
} from './mcp-settings';
import { buildHookCommand, explainMissingNode } from './programs';
import { explainFile, readText, refuseLinkedFolders } from './settings-file';

const pathsFor = ({ environment, home }: SetupRequest) => getDevinPaths(environment, home);

const settings: McpSettingsFile = { ...devinMcpSettings, getPath: request => pathsFor(request).mcp };

export const devin: Integration = {
  async getSetup(request): Promise<DevinSetup> {
    const configPath = request.formatUserPath(settings.getPath(request));
    const check = checkMcpEntry(settings, request);
    const [cli, desktop] = programs.map(program => checkHooks(program, request)) as [HookCheck, HookCheck];
    return {
      devinStatus: {
        ...describeMcpEntry(check),
        configPath,
        hooks: {
          cli: describeHooks(cli),
          desktop: describeHooks(desktop),
          canInstall: [cli, desktop].some(({ status }) => allowed.install.includes(status)),
          canRemove: [cli, desktop].some(({ status }) => allowed.remove.includes(status)),
        },
      },
      devinPreview: {
        global: true,
        configPath,
        mcpEntry: previewMcpEntry(settings, check, request),
        hookCommand: tryToBuildHookCommand(request),
        commandMode: request.commandMode,
      },
    };
  },
  actions: {
    'devin-install': request =>
      change(
        request,
        'install',
        path => `Installed Burrowly MCP for Devin Desktop and Devin CLI at ${path}.`,
      ),
    'devin-replace': request =>
      change(request, 'replace', path => `Replaced Burrowly MCP for Devin Desktop and Devin CLI at ${path}.`),
    'devin-remove': request =>
      change(request, 'remove', path => `Removed Burrowly MCP from Devin at ${path}.`),
    'devin-install-hooks': request => changeHooks(request, 'install'),
    'devin-remove-hooks': request => changeHooks(request, 'remove'),
  },
};

function change(
  request: SetupRequest,
  step: McpChange,
  describe: (path: string) => string,
): Promise<Outcome> {
  const done = describe(request.formatUserPath(settings.getPath(request)));
  const next = 'Refresh MCP servers in Devin Desktop, or start a new Devin CLI session, to apply the change.';
  return changeOwnMcpEntry(settings, step, request, `${done} ${next}`);
}

// The hooks

const programs = ['cli', 'desktop'] as const;
const names: Record<DevinProgram, string> = { cli: 'Devin CLI', desktop: 'Devin Desktop' };

interface HookCheck {
  status: 'installed' | 'missing' | 'needs-update' | 'invalid' | 'error';
  message: string;
  /** As the user knows it. */
  path: string;
}

const labels = {
  installed: ['configured', 'Installed'],
  missing: ['needs_setup', 'Not installed'],
  'needs-update': ['needs_update', 'Needs update'],
  invalid: ['error', 'Config error'],
  error: ['error', 'Config error'],
} as const;

type HookChange = 'install' | 'remove';

const allowed: Record<HookChange, readonly HookCheck['status'][]> = {
  install: ['missing', 'needs-update'],
  remove: ['installed', 'needs-update'],
};

function describeHooks({ status, message, path }: HookCheck): DevinHookTarget {
  const [state, label] = labels[status];
  return { state, label, details: message, path };
}

const wantedHooks = (program: DevinProgram, request: SetupRequest) =>
  buildDevinHooks(program, buildHookCommand({ package: '@burrowly/cli' }, request));

function tryToBuildHookCommand(request: SetupRequest): string {
  try {
    return buildHookCommand({ package: '@burrowly/cli' }, request);
  } catch (error) {
    return messageOf(error);
  }
}

function checkHooks(program: DevinProgram, request: SetupRequest): HookCheck {
  const file = pathsFor(request).hooks[program];
  const path = request.formatUserPath(file);
  const name = names[program];
  try {
    refuseLinkedFolders(file, request.home);
    const found = findHooks(readText(file) ?? '');
    if (Object.keys(found).length === 0)
      return { path, status: 'missing', message: `${name} has no Burrowly hooks yet.` };
    return isDeepStrictEqual(found, wantedHooks(program, request))
      ? { path, status: 'installed', message: `${name} has the Burrowly hooks.` }
      : { path, status: 'needs-update', message: `The Burrowly hooks in ${name} are from another version.` };
  } catch (error) {
    const status = error instanceof SyntaxError ? 'invalid' : 'error';
    return { path, status, message: explainFile(path, error) };
  }
}

/** Each program by itself: what is wrong with one doesn't keep the other from its hooks. */
async function changeHooks(request: SetupRequest, step: HookChange): Promise<Outcome> {
  const checks = programs.map(program => ({ program, ...checkHooks(program, request) }));
  const previous = checks.map(({ program, status }) => `${program}:${status}`).join(',');
  const finish = (outcome: Outcome) => journalChange(request, ['devin', `${step}-hooks`], previous, outcome);
  const missingNode = step === 'install' ? await explainMissingNode('Devin', request) : undefined;
  if (missingNode) return finish({ ok: false, message: missingNode, changed: false });

  const written: string[] = [];
  const failures: string[] = [];
  for (const { program, status, path, message } of checks) {
    if (status === 'invalid' || status === 'error') failures.push(`${names[program]}: ${message}`);
    if (!allowed[step].includes(status)) continue;
    try {
      const file = pathsFor(request).hooks[program];
      const backupPath =
        step === 'install' ? installHooksIn(file, wantedHooks(program, request)) : removeHooksFrom(file);
      const backup = backupPath ? `, backup: ${request.formatUserPath(backupPath)}` : '';
      written.push(`${names[program]} (${path}${backup})`);
    } catch (error) {
      failures.push(`${names[program]}: ${explainFile(path, error)}`);
    }
  }
  const told = [
    ...(written.length > 0 || failures.length === 0 ? [summarize(step, written)] : []),
    ...(failures.length > 0 ? ['Not changed:', ...failures] : []),
  ];
  return finish({ ok: failures.length === 0, message: told.join(' '), changed: written.length > 0 });
}

function summarize(step: HookChange, written: readonly string[]): string {
  if (written.length === 0)
    return `Burrowly hooks are ${step === 'install' ? 'already' : 'not'} installed for Devin.`;
  const done = step === 'install' ? 'Installed' : 'Removed';
  return `${done} Burrowly hooks for ${written.join(' and ')}. Start a new Devin CLI session or Devin Desktop conversation to apply the change.`;
}
