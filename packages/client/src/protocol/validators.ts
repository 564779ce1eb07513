/** What every reaction and every spoken line passes, whoever sends it. */
import { IpcProtocolError } from './errors.js';
import { isReaction, type Reaction } from './reactions.js';

export const maxSayMessageLength = 140;

const codeLike = /```|<script|function\s+\w|=>|\b(?:class|import|export|const|let|var)\b/;
/** Two path segments in a row; "and/or" passes. */
const pathLike = /https?:\/\/|www\.|\/[\w.-]+\/[\w./-]|[A-Za-z]:\\/;
const secretLike = /api[_-]?key|secret|token|password|passwd|BEGIN [A-Z ]*PRIVATE KEY/i;

export function validateReaction(value: unknown): Reaction {
  if (!isReaction(value)) throw new IpcProtocolError('invalid_params', 'Invalid pet reaction.');
  return value;
}

/** Answers the trimmed line. People read it in passing, over a shoulder or on a shared screen. */
export function validateSayMessage(value: unknown): string {
  if (typeof value !== 'string') throw refused('Message must be a string.');
  const message = value.trim();
  if (message === '') throw refused('Message cannot be empty.');
  if (message.length > maxSayMessageLength) throw refused('Message is too long.');
  if (/[\r\n]/.test(message)) throw refused('Message must be single-line.');
  if (codeLike.test(message)) throw refused('Message looks like code.');
  if (pathLike.test(message)) throw refused('Message contains a URL or path-like content.');
  if (secretLike.test(message)) throw refused('Message looks secret-like.');
  return message;
}

const refused = (message: string) => new IpcProtocolError('invalid_params', message);
