/** Keeps a model that calls tools within bounds. Whatever breaks them ends the turn. */
import type { JsonValue, TextModelToolCall } from '../../providers';
import { limits, refuseOver } from './limits';

/** For one turn. Refuses a whole answer's calls before any of them is made. */
export function createCallLimits(): (calls: readonly TextModelToolCall[]) => void {
  const ids = new Set<string>();
  const identical = new Map<string, number>();
  let count = 0;

  return calls => {
    for (const call of calls) {
      check(!ids.has(call.id), 'Tool-call id was reused in this turn.');
      refuseOver(limits.toolCallIdBytes, call.id, 'Tool-call id is too large.');
      refuseOver(limits.toolNameBytes, call.name, 'Tool-call name is too large.');
      ids.add(call.id);
    }
    count += calls.length;
    check(count <= limits.toolCalls, 'Assistant tool-call limit reached.');
    for (const { name, arguments: input } of calls) {
      const key = `${name}:${stableJson(input)}`;
      const times = (identical.get(key) ?? 0) + 1;
      check(times <= limits.identicalCalls, 'Assistant repeated-call limit reached.');
      identical.set(key, times);
    }
  };
}

function check(fits: boolean, message: string): void {
  if (!fits) throw new Error(message);
}

/** The same text for the same values, however their members are ordered. */
const stableJson = (value: JsonValue): string =>
  JSON.stringify(value, (_, inner) =>
    typeof inner === 'object' && inner !== null && !Array.isArray(inner)
      ? Object.fromEntries(
          Object.keys(inner)
            .sort()
            .map(name => [name, inner[name]]),
        )
      : inner,
  );
