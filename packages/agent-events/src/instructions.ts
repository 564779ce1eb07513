/**
 * What an agent is told of its pet, in a text file that may also hold the user's notes. Only what stands between our
 * markers is ever written, moved or removed.
 */

export interface ManagedBlock {
  text: string;
  /** Finds every one. It never reaches over another start: a lost end marker must not cost the user's text. */
  all: RegExp;
}

export function createManagedBlock(name: string, lines: readonly string[]): ManagedBlock {
  const [start, end] = [`<!-- ${name}:START -->`, `<!-- ${name}:END -->`];
  return {
    text: [start, ...lines, end].join('\n'),
    all: new RegExp(`${start}(?:(?!${start})[^])*?${end}\\n?`, 'g'),
  };
}

/** For the model. */
export const instructionLines = [
  '## Burrowly',
  '',
  'The Burrowly MCP tools may be available: they move a small animated pet on the user’s desktop that stands for you.',
  '',
  'Use Burrowly as a short, visible status channel for meaningful coding progress:',
  '- Use `burrowly_say` when you start, complete or are blocked on non-trivial work, or need a review.',
  '- Keep messages brief, written for the user, and free of anything sensitive.',
  '- Never put code, logs, secrets, URLs or file paths into a message.',
  '- Use `burrowly_react` for small visual or emotional feedback.',
  '- Use `burrowly_status` only to check whether Burrowly is there, or which pet you have.',
  '- Do not report every internal step.',
];

export const memoryBlock = createManagedBlock('BURROWLY', instructionLines);

export const createBurrowlyMemoryBlock = (): string => `${memoryBlock.text}\n`;

export function upsertBurrowlyMemoryBlock(text: string, block: string): string {
  const own = joinGaps(text.replace(memoryBlock.all, '')).trimEnd();
  return own ? `${own}\n\n${block}` : block;
}

export function removeBurrowlyMemoryBlock(text: string): string {
  const own = joinGaps(text.replace(memoryBlock.all, '')).trim();
  return own && `${own}\n`;
}

export const joinGaps = (text: string): string => text.replace(/\n{3,}/g, '\n\n');
