/**
 * Holds one call: a peer connection to the vendor, and the line to the user's microphone and speaker. Its end is the call's,
 * and what others built natively can take down nobody else.
 */
import type { Socket } from 'node:net';
import wrtc from '@roamhq/wrtc';
import type { VoiceRealtimeCommand, VoiceRealtimeEvent } from '../messages';
import { createAnswer } from './answer';
import { createEchoCanceller, rehearse } from './echo';
import { createEar, inPieces, sampleRate, silence } from './samples';
import { createSpeaker, piecesAhead } from './speaker';
import { followVendor } from './vendor-events';

/** For the last message to go out. */
const farewellMs = 50;
/** The first ones come in a crowd, and nothing is there to be said yet. */
const crowdedPieces = 50;
/** A speaker that takes no more shall not answer late for the rest of the call. */
const mostWaitingBytes = 19_200;

/** By then nothing has come for seven seconds. */
const longestHiccupMs = 3000;

const { nonstandard, RTCPeerConnection } = wrtc;
/** Whoever has just ended needn't hear it. */
const tell = (event: VoiceRealtimeEvent) => void process.send?.(event, undefined, undefined, () => {});
const peer = new RTCPeerConnection();
const channel = peer.createDataChannel('oai-events');
const vendor = followVendor({ tell, send: message => channel.send(message) });
let isMuted = false;
let isOver = false;

function lose(): void {
  if (!isOver) tell({ type: 'lost' });
  isOver = true;
}

/** At any other end the library crashes, and some desktops tell people of that. */
const leave = () => process.kill(process.pid, 'SIGKILL');

function hangUp(): void {
  isOver = true;
  channel.onclose = () => {
    peer.close();
    setTimeout(leave, farewellMs);
  };
  channel.close();
}

function join(line: Socket): void {
  const withoutEcho = createEchoCanceller();
  const ear = new nonstandard.RTCAudioSource();
  peer.addTrack(ear.createTrack());
  const isSpeaking = createEar();
  const answer = createAnswer();
  let piecesHeard = 0;

  function write(piece: Int16Array): void {
    if (line.writableLength < mostWaitingBytes) line.write(new Uint8Array(piece.buffer));
  }
  const say = createSpeaker(write);

  function saySomething(): Int16Array {
    const next = answer.next();
    const isAnswer = vendor.isWanted();
    const said = isAnswer ? next : silence;
    say(said);
    vendor.sounds(isSpeaking(said) && isAnswer);
    return said;
  }

  // For each piece that is heard, one is said: so the pet's words come back after always the same time.
  inPieces(line, heard => {
    piecesHeard++;
    if (piecesHeard === crowdedPieces) for (let ahead = 0; ahead < piecesAhead; ahead++) write(silence);
    const samples = piecesHeard < crowdedPieces ? heard : withoutEcho(heard, saySomething());
    ear.onData({ samples: isMuted ? silence : samples, sampleRate });
  });
  line.on('error', () => {});

  peer.ontrack = ({ track }) => {
    new nonstandard.RTCAudioSink(track).ondata = ({ samples, sampleRate: rate }) => {
      // Before the first words, it gives nothing at another rate.
      if (rate === sampleRate) answer.hear(samples.slice());
    };
  };
}

async function offer(): Promise<void> {
  channel.onopen = () => tell({ type: 'connected' });
  channel.onmessage = ({ data }) => vendor.hear(data);
  channel.onclose = lose;
  let limit: NodeJS.Timeout | undefined;
  peer.onconnectionstatechange = () => {
    clearTimeout(limit);
    if (peer.connectionState === 'failed') lose();
    if (peer.connectionState === 'disconnected') limit = setTimeout(lose, longestHiccupMs);
  };
  await peer.setLocalDescription(await peer.createOffer());
  tell({ type: 'offer', sdp: peer.localDescription.sdp });
  // The vendor takes its time.
  rehearse();
}

async function obey(command: VoiceRealtimeCommand, line: Socket): Promise<void> {
  switch (command.type) {
    case 'start':
      join(line);
      return offer();
    case 'answer':
      return peer.setRemoteDescription({ type: 'answer', sdp: command.sdp });
    case 'mute':
      isMuted = command.muted;
      return;
    case 'drop':
      return vendor.drop();
    case 'provider-event':
      return vendor.say(command.message);
    case 'close':
      return hangUp();
  }
}

process.on('message', (command: VoiceRealtimeCommand, line: Socket) => {
  obey(command, line).catch(lose);
});
process.on('disconnect', leave);
