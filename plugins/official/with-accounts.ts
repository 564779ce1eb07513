/** Runs a plugin whose user has an account, at services of our own. */
import type { TestContext } from 'node:test';
import { findWayBack, startAccountsServer } from '@burrowly/accounts-server';
import { createStandInInternet, internet } from '../../apps/desktop/src/network';
import { runOfficialPlugins } from '../../apps/desktop/src/plugins/testing';

export async function runWithAccounts(t: TestContext, id: string, ...others: string[]) {
  const accounts = await startAccountsServer();
  t.after(accounts.close);
  const { resolve, send, pageAt } = createStandInInternet(accounts.origin);
  t.mock.method(internet, 'resolve', resolve);
  t.mock.method(internet, 'send', send);
  const program = await runOfficialPlugins(t, id, ...others);
  const { plugins, opened, settle } = program;

  // Tells the state from outside, by the `signOut` command in the plugin's snapshot. While the
  // plugin or its commands are absent this is undefined, which counts as not signed in.
  const isSignedIn = async () => {
    const plugin = (await plugins.getSnapshot()).plugins.find(other => other.id === id);
    return plugin?.commands?.some(command => command.id === 'signOut');
  };

  return {
    ...program,
    accounts,
    /** As people do: in the settings, the pet's menu and the browser. */
    async signIn() {
      await plugins.saveConfig(id, { clientId: 'burrowly', clientSecret: 'shh' });
      await plugins.executeCommand(id, 'signIn');
      await settle();
      // The command has to settle first, since the page it opened last is where the way back is
      // looked up.
      await fetch(await findWayBack(pageAt(opened.at(-1) ?? '')));
      // The answer to the fetch doesn't prove that the plugin has finished, so its commands are
      // asked until `signOut` shows up.
      while (!(await isSignedIn())) await settle();
      await settle();
    },
  };
}
