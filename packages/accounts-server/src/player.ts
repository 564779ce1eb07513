/** A device that plays songs, one after the other, as long as they last. */
import type { Answer, Asked } from './server';

export interface Song {
  name: string;
  artist: string;
  durationMs: number;
}

export interface Player {
  /** Begins with the first of them, and begins anew after the last one. Without any, no device is there. */
  play(...songs: Song[]): void;
  /** What people hear now. */
  now(): { song: Song; isPlaying: boolean } | undefined;
  answer(asked: Asked): Answer;
}

export function createPlayer(): Player {
  let songs: Song[] = [];
  let at = 0;
  let progressMs = 0;
  /** Nothing plays without it. */
  let since: number | undefined;

  /** Brings the player to where it has got by now. */
  function goOn(): void {
    if (since === undefined) return;
    progressMs += Date.now() - since;
    since = Date.now();
    for (let song = songs[at]; song && progressMs >= song.durationMs; song = songs[at]) {
      progressMs -= song.durationMs;
      at = (at + 1) % songs.length;
    }
  }

  const orders: Record<string, () => void> = {
    'PUT pause': () => {
      since = undefined;
    },
    'PUT play': () => {
      since ??= Date.now();
    },
    'POST next': () => {
      at = (at + 1) % songs.length;
      progressMs = 0;
      since = Date.now();
    },
  };

  function describe(song: Song): object {
    return {
      device: { name: 'Kitchen', is_active: true },
      is_playing: since !== undefined,
      progress_ms: progressMs,
      currently_playing_type: 'track',
      item: {
        id: `${at}`,
        name: song.name,
        duration_ms: song.durationMs,
        artists: [{ name: song.artist }],
      },
    };
  }

  return {
    play(...wanted) {
      songs = wanted;
      at = 0;
      progressMs = 0;
      since = songs.length > 0 ? Date.now() : undefined;
    },
    now() {
      goOn();
      const song = songs[at];
      return song && { song, isPlaying: since !== undefined };
    },
    answer({ method, url }) {
      goOn();
      const song = songs[at];
      const word = url.pathname.split('/')[4];
      if (!word) return song ? { status: 200, content: describe(song) } : { status: 204 };
      const order = orders[`${method} ${word}`];
      if (!order || !song)
        return { status: 404, content: { error: { status: 404, reason: 'NO_ACTIVE_DEVICE' } } };
      order();
      return { status: 204 };
    },
  };
}
