/** Waits on this machine for the user's browser, which a service sends back with its answer. */
import { once } from 'node:events';
import { createServer } from 'node:http';

export interface LoopbackListener {
  redirectUri: string;
  /** Fails when the user has declined, or when the answer isn't for this question. */
  code: Promise<string>;
}

const callbackPath = '/callback';

/** Listens until the signal. Only the first answer counts. */
export async function startLoopbackListener(state: string, signal: AbortSignal): Promise<LoopbackListener> {
  let settle!: { resolve(code: string): void; reject(error: Error): void };
  const code = new Promise<string>((resolve, reject) => {
    settle = { resolve, reject };
  });
  // It may come before anybody waits for it.
  code.catch(() => {});

  const server = createServer((request, response) => {
    response.setHeader('connection', 'close');
    const target = request.url ?? '';
    const base = 'http://127.0.0.1';
    if (!URL.canParse(target, base)) return response.writeHead(500).end();
    const { pathname, searchParams } = new URL(target, base);
    if (pathname !== callbackPath) return response.writeHead(404).end();
    const answer = readAnswer(searchParams, state);
    // The listener closes at once when it has its answer, and the page shall be on its way by then.
    response.on('close', () =>
      'code' in answer ? settle.resolve(answer.code) : settle.reject(answer.failure),
    );
    return response
      .writeHead(200, { 'content-type': 'text/html; charset=utf-8' })
      .end('code' in answer ? successPage : failurePage);
  });
  server.listen({ host: '127.0.0.1', port: 0, signal });
  await once(server, 'listening', { signal });
  const address = server.address();
  if (address === null || typeof address === 'string')
    throw new Error('OAuth loopback listener failed to start.');
  return { redirectUri: `http://127.0.0.1:${address.port}${callbackPath}`, code };
}

function readAnswer(query: URLSearchParams, state: string): { code: string } | { failure: Error } {
  const [error, code] = [query.get('error'), query.get('code')];
  if (error) return { failure: new Error(`OAuth authorization failed: ${error}`) };
  if (!code || query.get('state') !== state)
    return { failure: new Error('OAuth authorization response was invalid.') };
  return { code };
}

const page = (text: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Burrowly</title>
<style>
  :root { color-scheme: light dark; font: 500 1.25rem/1.5 system-ui, sans-serif; }
  body { min-height: 100vh; margin: 0; display: grid; place-content: center; text-align: center; }
  p { margin: 2rem; text-wrap: balance; }
</style>
<body><p>${text}</p></body>
</html>
`;

const successPage = page('Burrowly is connected. You can close this tab.');
const failurePage = page('Burrowly sign-in failed. You can close this tab.');
