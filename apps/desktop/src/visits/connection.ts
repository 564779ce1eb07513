/** How a machine speaks to the server, which knows it again by a session. */
import { isLanState, type LanState } from '../../protocol/lan';
import { postJson } from './post-json';
import { sessionHeader } from './request-handler';

export interface LanConnection {
  /** Without it, only registering helps. */
  hasSession(): boolean;
  /** Fails for whatever is no state. */
  post(
    route: '/register' | '/claim' | '/position' | '/activity' | '/return',
    record: object,
  ): Promise<LanState>;
}

export interface LanConnectionOptions {
  serverUrl: string;
  token: string | null;
  timeoutMs: number;
  signal: AbortSignal;
}

export function connectToLanServer({ serverUrl, ...options }: LanConnectionOptions): LanConnection {
  let session: string | null = null;
  return {
    hasSession: () => session !== null,
    async post(route, record) {
      const sent = session;
      const answer = await postJson(`${serverUrl}${route}`, record, {
        ...options,
        session,
        onResponse(status, { [sessionHeader]: given }) {
          if (typeof given === 'string') session = given;
          // A restarted server knows nobody any more.
          if (status === 403 && session === sent) session = null;
        },
      });
      if (!isLanState(answer)) throw new Error('no_lan_state');
      return answer;
    },
  };
}
