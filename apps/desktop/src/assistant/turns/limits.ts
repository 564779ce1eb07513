/** How far one turn may go. */
const kib = 1024;

export const limits = {
  /** Requests to the model. */
  steps: 8,
  toolCalls: 16,
  identicalCalls: 2,
  contextBytes: 256 * kib,
  /** What the user writes, and what a model asks of tools at once. */
  messageBytes: 64 * kib,
  /** What a model writes. */
  answerBytes: 16 * kib,
  toolCallIdBytes: 256,
  toolNameBytes: 256,
};

/** Anything but a text counts as JSON. */
export const byteLengthOf = (value: unknown): number =>
  Buffer.byteLength(typeof value === 'string' ? value : JSON.stringify(value));

export function refuseOver(mostBytes: number, value: unknown, message: string): void {
  if (byteLengthOf(value) > mostBytes) throw new Error(message);
}
