/**
 * The vendor's end of one connection, with ears and a mouth. In a process of its own: what the library leaves behind makes
 * the one that loads it crash at its end.
 */
import wrtc, { type RTCDataChannel } from '@roamhq/wrtc';
import { pauseMs } from './pause';

export type ToPeer =
  | { type: 'offer'; sdp: string }
  /** Over the channel. */
  | { type: 'message'; text: string }
  /** Goes out as fast as one speaks, after what is still being said. */
  | { type: 'speak'; samples: Int16Array }
  | { type: 'hush' };

export type FromPeer =
  | { type: 'answer'; sdp: string }
  | { type: 'message'; text: string }
  | { type: 'closed' }
  /** The loudest sample of a tenth of a second. */
  | { type: 'loudness'; peak: number }
  | { type: 'speech-begins' }
  | { type: 'speech-ends'; samples: Int16Array };

const { nonstandard, RTCPeerConnection } = wrtc;
const sampleRate = 48_000;
/**
 * 480 samples, which is ten milliseconds.
 */
const pieceLength = sampleRate / 100;
const softestWord = 500;
/** In pieces of ten milliseconds. */
const shortestWord = 6;
/**
 * 500 ms make 50 pieces.
 */
const longestPause = pauseMs / 10;

/** Whoever has just ended needn't hear it. */
const tell = (news: FromPeer) => void process.send?.(news, undefined, undefined, () => {});
const peer = new RTCPeerConnection();
/**
 * Resolves when the caller's channel can be used, so texts sent earlier wait for it. The channel
 * may be open already when it is handed over, hence the look at its state beside the event.
 */
const channel = new Promise<RTCDataChannel>(resolve => {
  peer.ondatachannel = ({ channel: opened }) => {
    opened.onopen = () => resolve(opened);
    if (opened.readyState === 'open') resolve(opened);
    opened.onmessage = ({ data }) => tell({ type: 'message', text: data });
    opened.onclose = () => tell({ type: 'closed' });
  };
});

const voice = new nonstandard.RTCAudioSource();
/**
 * What is still to be said. New speech is added at the end, and the timer below takes from the
 * front.
 */
let words = new Int16Array(0);
let piecesSaid = 0;
const begun = performance.now();
setInterval(() => {
  // Counts by the clock and not by ticks, because timers come late: if the first tick comes after
  // 35 ms, four pieces are due and go out together. With no words left the pieces are silence, so
  // the sound never breaks off.
  for (const due = (performance.now() - begun) / 10; piecesSaid < due; piecesSaid++) {
    const samples = new Int16Array(pieceLength);
    samples.set(words.subarray(0, pieceLength));
    words = words.subarray(pieceLength);
    voice.onData({ samples, sampleRate });
  }
}, 10);

let heard: Int16Array[] = [];
let isSpeech = false;
let loud = 0;
let quiet = 0;
const peaks: number[] = [];

function hear(samples: Int16Array): void {
  const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  const isLoud = peak > softestWord;
  loud = isLoud ? loud + 1 : 0;
  quiet = isLoud ? 0 : quiet + 1;
  // Copied, so that what is kept does not depend on what becomes of the buffer later.
  heard.push(samples.slice());
  // Before speech only the last half second is kept. It holds the start of a word, which is over
  // by the time six loud pieces have proved it to be one.
  if (!isSpeech) heard = heard.slice(-longestPause);
  if (peaks.push(peak) === 10) tell({ type: 'loudness', peak: Math.max(...peaks.splice(0)) });
  // Six loud pieces in a row, 60 ms, begin speech, so a click does not. Fifty quiet ones in a row
  // end it, and a single loud one starts that count again.
  if (!isSpeech && loud >= shortestWord) {
    isSpeech = true;
    tell({ type: 'speech-begins' });
  } else if (isSpeech && quiet >= longestPause) {
    isSpeech = false;
    tell({ type: 'speech-ends', samples: joined(heard.splice(0)) });
  }
}

async function send(text: string): Promise<void> {
  const opened = await channel;
  // The channel may have closed since it was opened, and then the text is dropped.
  if (opened.readyState === 'open') opened.send(text);
}

async function answer(sdp: string): Promise<void> {
  // Set before the offer is taken in, since that is what brings the caller's track.
  peer.ontrack = ({ track }) => {
    new nonstandard.RTCAudioSink(track).ondata = ({ samples, sampleRate: rate }) =>
      rate === sampleRate && hear(samples);
  };
  await peer.setRemoteDescription({ type: 'offer', sdp });
  // Added before the answer is made, or the answer would not offer the voice.
  peer.addTrack(voice.createTrack());
  await peer.setLocalDescription(await peer.createAnswer());
  // The description is handed over only once, so it has to wait until the network candidates are
  // in it.
  while (peer.iceGatheringState !== 'complete') await new Promise(resolve => setTimeout(resolve, 5));
  tell({ type: 'answer', sdp: peer.localDescription.sdp });
}

function joined(pieces: Int16Array[]): Int16Array<ArrayBuffer> {
  const whole = new Int16Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}

// A new speech is put behind what is still waiting, and hush leaves an empty queue. The piece
// already handed to the voice is still heard.
process.on('message', async (order: ToPeer) => {
  if (order.type === 'offer') await answer(order.sdp);
  else if (order.type === 'message') await send(order.text);
  else words = order.type === 'speak' ? joined([words, order.samples]) : new Int16Array(0);
});
// Comes when the call ends, and also when the parent process is gone, so no peer is left running.
// Killed like this, it runs none of the library's cleanup.
process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'));
