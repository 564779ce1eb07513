/** How a machine speaks to the server, which knows it again by a session. */
import { isVisitState, type VisitState } from '../../protocol/visits';
import { postJson } from './post-json';
import { sessionHeader } from './request-handler';

export interface VisitConnection {
  /** Without it, only registering helps. */
  hasSession(): boolean;
  /** Fails for whatever is no state. */
  post(
    route: '/register' | '/claim' | '/position' | '/activity' | '/return',
    record: object,
  ): Promise<VisitState>;
}

export interface VisitConnectionOptions {
  serverUrl: string;
  token: string | null;
  timeoutMs: number;
  signal: AbortSignal;
}

export function connectToVisitServer({ serverUrl, ...options }: VisitConnectionOptions): VisitConnection {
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
      if (!isVisitState(answer)) throw new Error('no_lan_state');
      return answer;
    },
  };
}
