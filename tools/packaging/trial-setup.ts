/** Lets a check connect coding agents as the desktop program does, in a home folder that is gone afterwards. */
import { mkdtempSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { packagesArePublished } from '../../apps/desktop/protocol/integrations';
import { createCommandRunner } from '../../apps/desktop/src/integrations/commands/runner';
import type { Integration, SetupRequest } from '../../apps/desktop/src/integrations/integration';

export async function trySetup(
  prefix: string,
  check: (request: SetupRequest) => Promise<void>,
): Promise<void> {
  // Settings below a link are left alone, and on some systems the folder for such files is one.
  const home = mkdtempSync(join(realpathSync(tmpdir()), prefix));
  const environment = { PATH: process.env.PATH, HOME: home };
  const made = new Set<string>();
  const getCommandPaths = () => ({ claude: '', node: '', opencode: '', openclaw: '' });
  try {
    await check({
      petId: 'fixer',
      commandMode: 'bundled',
      packagesArePublished,
      home,
      environment,
      commands: createCommandRunner({ home, environment, getCommandPaths }),
      steadyPath: path => path,
      formatUserPath: path => path.replace(home, '~'),
      writeActionJournal() {},
      changeNotingParts: (_, change) => change(made),
    });
  } finally {
    rmSync(home, { recursive: true });
  }
}

export async function change(
  { actions }: Integration,
  action: keyof Integration['actions'],
  request: SetupRequest,
): Promise<void> {
  const outcome = await actions[action]?.(request);
  if (!outcome?.ok) throw new Error(outcome?.message ?? `There is no action "${action}".`);
}
