import type { SessionPracticeContext } from './view';

/** A sound of the session. The engine plays no address of the program's own, so it is fetched whole. */
export async function fetchSound(
  { resolveMedia }: Pick<SessionPracticeContext, 'resolveMedia'>,
  url: string,
): Promise<Blob | undefined> {
  const address = await resolveMedia(url);
  if (!address) return undefined;
  const response = await fetch(address).catch(() => undefined);
  return response?.ok ? response.blob().catch(() => undefined) : undefined;
}
