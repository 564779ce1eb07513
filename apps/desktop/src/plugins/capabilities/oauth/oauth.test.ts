/*
 * Drives the broker against a local accounts server, with secrets in memory and a function in
 * place of the user's browser. Each test gets its own rig. By default `allow` follows the page to
 * its redirect, so `signIn` runs through the listener, the code exchange and the storing without a
 * person. Tests step in by passing another `browse` or by replacing `internet.send` or a method of
 * the store, and then look at `session()` or at the raw map of secrets to see what was kept.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { findWayBack, startAccountsServer } from '@burrowly/accounts-server';
import { createTestLog } from '../../../log/testing';
import { createStandInInternet } from '../../../network';
import { createSecretsInMemory } from '../../../providers/testing';
import type { PluginOauthConfig } from '../capabilities';
import { createPluginOauthBroker } from '.';

const google: PluginOauthConfig = {
  provider: 'google',
  clientId: 'burrowly',
  clientSecret: 'shh',
  scopes: ['calendar'],
};

/** `browse` gets each page that would open in the user's browser. */
async function createRig(t: TestContext, browse: (page: string) => unknown = allow) {
  const server = await startAccountsServer();
  t.after(server.close);
  const { log, lines } = createTestLog();
  const secretsStore = createSecretsInMemory();
  const internet = createStandInInternet(server.origin);
  const broker = createPluginOauthBroker({
    log,
    secretsStore,
    internet,
    // The broker waits for this, so whatever `browse` does is finished before the broker waits for
    // the code. An answer may therefore arrive before anybody listens to its promise.
    openExternalUrl: async url => void (await browse(internet.pageAt(url))),
  });
  const plugin = new AbortController();
  t.after(() => plugin.abort());
  return {
    server,
    lines,
    secretsStore,
    internet,
    broker,
    stopPlugin: () => plugin.abort(),
    signIn: (config = google) => broker.oauth({ pluginId: 'day', signal: plugin.signal }, config),
    // The key joins the plugin id and the name under which the broker keeps the provider's
    // session. Without a session this is null.
    session: () => JSON.parse(secretsStore.stored.get('day oauth:google') ?? 'null'),
  };
}

/**
 * Gives the status and the text of the page's paragraph, or only the status, such as '404', for an
 * empty response.
 */
const open = async (url: URL | string) => {
  const response = await fetch(url);
  return `${response.status} ${/<p>(.*)<\/p>/.exec(await response.text())?.[1] ?? ''}`.trim();
};
const allow = async (page: string) => open(await findWayBack(page));

test('a sign-in waits for the right page, and keeps its tokens as a secret', async t => {
  const seen: string[] = [];
  const { signIn, session, broker, server } = await createRig(t, async page => {
    const answer = await findWayBack(page);
    // Browsers ask for an icon on their own. That request gets a 404 and must not use up the one
    // answer that counts.
    seen.push(await open(new URL('/favicon.ico', answer)), await open(answer));
  });
  const tokens = await signIn();
  const lastsMs = Number(tokens.expiresAt) - Date.now();
  // The tokens last an hour. The lower limit leaves 100 seconds for a slow test run.
  assert.ok(lastsMs > 3_500_000 && lastsMs <= 3_600_000, `${lastsMs}`);
  assert.deepEqual(seen, ['404', '200 Burrowly is connected. You can close this tab.']);
  // Compares the whole session, so nothing beyond the client and the tokens may be stored.
  assert.deepEqual(session(), { clientId: 'burrowly', clientSecret: 'shh', ...tokens });

  // Both are started at once but run in turn, so the second uses the refresh token that the first
  // has stored. The session ends up with the second's access token.
  const refreshed = await Promise.all([broker.refresh('day', 'google'), broker.refresh('day', 'google')]);
  assert.equal(session().accessToken, refreshed[1].accessToken);
  assert.notEqual(session().refreshToken, tokens.refreshToken);
  assert.equal(server.requests.at(-1), 'POST oauth2.googleapis.com/token');
});

test('an answer to somebody else’s question ends the sign-in, and what comes after it changes nothing', async t => {
  const seen: string[] = [];
  const { signIn, secretsStore } = await createRig(t, async page => {
    const answer = await findWayBack(page);
    const forged = new URL(answer);
    forged.searchParams.set('state', 'guessed');
    // The genuine answer still gets the success page, because each page depends on its own request
    // alone. The code promise was already rejected by the forged one, and settling it again has no
    // effect.
    seen.push(await open(forged), await open(answer));
  });
  await assert.rejects(signIn(), { message: 'OAuth authorization response was invalid.' });
  assert.deepEqual(seen, [
    '200 Burrowly sign-in failed. You can close this tab.',
    '200 Burrowly is connected. You can close this tab.',
  ]);
  assert.equal(secretsStore.stored.size, 0);
});

test('there is one sign-in at a time, which ends with its plugin or by signing out', async t => {
  let opened = () => {};
  const { signIn, broker, stopPlugin } = await createRig(t, () => opened());
  // Starts a sign-in and waits until its page would open, which is when the flow is surely under
  // way. `opened` is set in time, since the broker awaits the store before it gets to the browser.
  const waits = () =>
    new Promise<{ outcome: Promise<unknown> }>(resolve => {
      const outcome = signIn();
      // The rejection may come before the test looks at it, and Node would otherwise report it as
      // unhandled.
      outcome.catch(() => {});
      // The promise is wrapped in an object because resolving with the promise itself would wait
      // for the sign-in to end.
      opened = () => resolve({ outcome });
    });
  const first = await waits();
  // Another provider is refused as well, since the limit is for the whole broker.
  await assert.rejects(signIn({ ...google, provider: 'spotify' }), {
    message: 'Another OAuth flow is already in progress.',
  });
  await broker.signOut('day', 'google');
  await assert.rejects(first.outcome);
  // That a second flow gets as far as the browser shows two things: the first has freed the flag,
  // and the sign-out doesn't carry over to what begins later.
  const second = await waits();
  stopPlugin();
  await assert.rejects(second.outcome);
});

test('a sign-in without a client secret sends none', async t => {
  const { signIn, internet } = await createRig(t);
  const { send } = internet;
  const sent: string[] = [];
  // Notes each body and passes the request on unchanged. The first one is the exchange of the
  // code.
  internet.send = (url, request) => {
    sent.push(String(request.body));
    return send(url, request);
  };
  // Takes the secret out altogether, so that the key is missing rather than empty.
  const { clientSecret: _, ...open } = google;
  await signIn(open);
  const fields = new URLSearchParams(sent[0]);
  assert.deepEqual([fields.get('client_id'), fields.has('client_secret')], ['burrowly', false]);
  // Services refuse one that could be guessed.
  assert.match(fields.get('code_verifier') ?? '', /^[\w-]{43,128}$/);
});

test('a plugin that ends while its tokens are fetched gets none', async t => {
  const { signIn, internet, stopPlugin, secretsStore } = await createRig(t);
  let isCutShort: boolean | undefined;
  const { send } = internet;
  internet.send = async (url, request) => {
    // The plugin ends in the middle of the exchange. The request goes on with a signal of its own,
    // so tokens do come back, and the broker has to discard them itself.
    stopPlugin();
    isCutShort = request.signal?.aborted;
    return send(url, { ...request, signal: new AbortController().signal });
  };
  await assert.rejects(signIn());
  assert.deepEqual([isCutShort, secretsStore.stored.size], [true, 0]);
});

test('tokens that can’t be kept as a secret are kept nowhere', async t => {
  const { signIn, secretsStore, server } = await createRig(t);
  const failure = { message: 'OAuth token persistence failed.' };
  // Fails only at the last step, when the tokens have already been fetched.
  t.mock.method(secretsStore, 'set', async () => {
    throw new Error('The disk is full.');
  });
  await assert.rejects(signIn(), failure);
  const asked = server.requests.length;
  secretsStore.isLocked = true;
  await assert.rejects(signIn(), failure);
  // With a locked store the sign-in fails before the server is asked for anything, so the user
  // never sees a page in vain.
  assert.equal(server.requests.length, asked);
});

test('a refresh that ends after signing out doesn’t bring the session back', async t => {
  const { signIn, broker, internet, secretsStore } = await createRig(t);
  await signIn();
  const { send } = internet;
  let signedOut: Promise<void> | undefined;
  internet.send = async (...request) => {
    const answer = await send(...request);
    // Started but not awaited: the deletion queues behind this very refresh, which can't end
    // before `send` returns.
    signedOut = broker.signOut('day', 'google');
    return answer;
  };
  await assert.rejects(broker.refresh('day', 'google'));
  // Only now has the deletion had its turn, so the store can be checked.
  await signedOut;
  assert.equal(secretsStore.stored.size, 0);
  await assert.rejects(broker.refresh('day', 'google'), {
    message: 'No stored OAuth session for provider: google',
  });
});

test('a session can be refreshed as long as it lasts', async t => {
  const { signIn, broker, session } = await createRig(t);
  await signIn();
  const tokens = [];
  // Each round depends on what the one before has stored. Three different access tokens show that
  // none was handed out twice.
  for (let hour = 0; hour < 3; hour++) tokens.push((await broker.refresh('day', 'google')).accessToken);
  assert.equal(new Set(tokens).size, 3);
  const { clientId, clientSecret } = session();
  assert.deepEqual([clientId, clientSecret], ['burrowly', 'shh'], 'the next one needs them, too');
});

test('a service that fails for once ends no session', async t => {
  const { signIn, broker, internet, session } = await createRig(t);
  await signIn();
  const before = session();
  const { send } = internet;
  // The server's real answer with only its status changed, so the failure is in the HTTP status
  // and not in the body.
  internet.send = async (...request) => Object.assign(await send(...request), { statusCode: 503 });
  await assert.rejects(broker.refresh('day', 'google'), {
    message: 'OAuth token refresh failed with HTTP 503.',
  });
  // The same tokens as before, so the session survives the failure.
  assert.deepEqual(session(), before);
});

test('a session that the service has ended is forgotten', async t => {
  const { signIn, broker, server, secretsStore } = await createRig(t);
  await signIn();
  server.signIn.forgetEverybody();
  const refusal = { code: 'invalid_grant', message: 'Refresh token revoked' };
  // The service's own error code reaches the caller, and the session is deleted with it, unlike
  // after the 503 above.
  await assert.rejects(broker.refresh('day', 'google'), refusal);
  assert.equal(secretsStore.stored.size, 0);
});

test('a removed plugin leaves no sign-in', async t => {
  const { signIn, broker, secretsStore } = await createRig(t);
  await signIn();
  // A secret that has nothing to do with signing in, to show that clearing goes beyond the
  // sessions.
  await secretsStore.set('day', 'notes', 'x');
  await broker.clearPlugin('day');
  assert.equal(secretsStore.stored.size, 0);
});
