/** The page script of the platform's contract tests: it says to the host whatever the test tells it to. */
import { notice, push, request } from '../protocol/bridge';
import { ownCheck } from '../protocol/check';
import { connectHost } from './host';
import { publish } from './publish';

const host = connectHost({ failures: 'named' });
const anything = ownCheck<unknown[]>();
const ask = (channel: string, ...params: unknown[]) => host.request(request()(channel, anything), ...params);

const askNow = async (channel: string, ...params: unknown[]) =>
  host.requestNow(request()(channel, anything), ...params);

for (const [name, way] of Object.entries({ ask, 'ask-now': askNow }))
  host.on(
    push(`contract:${name}`, ownCheck<[number, string, unknown[]]>()),
    async (number, channel, params) => {
      const outcome = await way(channel, ...params).then(
        value => ({ value }),
        (error: Error) => ({ failure: error.message }),
      );
      host.notify(notice('contract:outcome', anything), number, outcome);
    },
  );
host.on(push('contract:tell', ownCheck<[string, unknown[]]>()), (channel, params) =>
  host.notify(notice(channel, anything), ...params),
);
host.on(push('contract:heard', anything), (...params) =>
  host.notify(notice('contract:echo', anything), ...params),
);

publish('contract', {
  requests: {
    argument: async () => host.argument,
    /** How long a request takes, in milliseconds. Clocks of pages are coarse, so many are timed together. */
    async time(channel: string, count: number) {
      const start = performance.now();
      for (let trip = 0; trip < count; trip++) await ask(channel, trip);
      return (performance.now() - start) / count;
    },
    ask: (...[channel, ...params]: unknown[]) => ask(String(channel), ...params),
  },
  subscriptions: {
    onHeard: callback =>
      host.on(push('contract:heard', anything), callback as (...params: unknown[]) => void),
  },
});
