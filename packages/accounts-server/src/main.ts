/** `npm run accounts -- [port]`: a day with a few appointments, and music that never ends. */
import { startAccountsServer } from './server';

const [port = '4880'] = process.argv.slice(2);
/**
 * `events` is the same array the calendar reads at each request, so what is pushed after the start
 * still shows up.
 */
const { origin, events, player } = await startAccountsServer(Number(port));

/**
 * Counted from the moment of the call: started at 12:00, the first appointment runs from 12:07 to
 * 12:37. The times stay fixed while the server runs.
 */
const inMinutes = (minutes: number) => ({ dateTime: new Date(Date.now() + minutes * 60_000).toISOString() });
const meet = (id: string) => `https://meet.google.com/${id}`;
events.push(
  { id: '1', summary: 'Coffee with Ada', start: inMinutes(7), end: inMinutes(37), hangoutLink: meet('ada') },
  {
    id: '2',
    summary: 'Design review',
    start: inMinutes(90),
    end: inMinutes(150),
    hangoutLink: meet('design'),
  },
  { id: '3', summary: 'Dentist', start: inMinutes(240), end: inMinutes(270), location: '5 Mill Lane' },
);
// The three songs last 45 + 60 + 30 = 135 seconds, then the first begins again.
player.play(
  { name: 'Paper Lanterns', artist: 'The Night Gardeners', durationMs: 45_000 },
  { name: 'Slow Train Home', artist: 'Mira Sol', durationMs: 60_000 },
  { name: 'Hopscotch', artist: 'Tin Robots', durationMs: 30_000 },
);
console.log(
  `Google and Spotify are open, for any client ID. To use them:\n  BURROWLY_INTERNET_URL=${origin} npm start`,
);
