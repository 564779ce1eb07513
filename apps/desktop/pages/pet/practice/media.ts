/** Sounds of a session. The engine plays no address of the program's own, so they are fetched whole and played from memory. */
import type { SessionPracticeContext } from './view';

export async function fetchSound(
  { resolveMedia }: Pick<SessionPracticeContext, 'resolveMedia'>,
  url: string,
): Promise<Blob | undefined> {
  const address = await resolveMedia(url);
  if (!address) return undefined;
  const response = await fetch(address).catch(() => undefined);
  return response?.ok ? response.blob().catch(() => undefined) : undefined;
}

/** As an address that holds all of it, a sound takes nine times its size in memory. */
const mostInlineBytes = 16 * 1024 * 1024;
const mostTries = 4;

/**
 * Answers whether the sound can be heard now, and then it knows its length. From `blob:` addresses the engine loses large sounds on
 * their way now and then, and takes the beginning of an Ogg file for all of it; so these are for what is too large otherwise.
 */
export async function loadSound(sound: HTMLAudioElement, file: Blob, signal: AbortSignal): Promise<boolean> {
  sound.preload = 'auto';
  for (let tries = 0; tries < mostTries && !signal.aborted; tries++) {
    const address = file.size > mostInlineBytes ? URL.createObjectURL(file) : await inline(file);
    if (signal.aborted) break;
    forget(sound);
    sound.src = address;
    if ((await nextOf(sound, ['canplay', 'error'])) === 'canplay') return !signal.aborted;
  }
  return false;
}

/** Until somebody collects them, silent elements keep megabytes each for what they have played. */
export function releaseSound(sound: HTMLAudioElement): void {
  sound.pause();
  forget(sound);
  sound.removeAttribute('src');
  sound.load();
}

const inline = (file: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });

const forget = ({ src }: HTMLAudioElement): void => URL.revokeObjectURL(src);

function nextOf(sound: HTMLAudioElement, events: string[]): Promise<string> {
  const heard = new AbortController();
  return new Promise<string>(resolve => {
    for (const event of events) sound.addEventListener(event, () => resolve(event), { signal: heard.signal });
  }).finally(() => heard.abort());
}
