/**
 * Holds one call: a peer connection to the vendor, and the line to the user's microphone and speaker. Its end is the call's,
 * and what others built natively can take down nobody else.
 */
import type { Socket } from 'node:net';
import wrtc from '@roamhq/wrtc';
import type { VoiceRealtimeCommand, VoiceRealtimeEvent } from '../messages';
import { createEchoGate } from './echo-gate';
import { createEar, inPieces, sampleRate, silence } from './samples';
import { followVendor } from './vendor-events';

/** For the last message to go out. */
const farewellMs = 50;
/** The speaker never runs dry, even where this process has to wait for a moment. */
const piecesAhead = 12;
/** A speaker that takes no more shall not answer late for the rest of the call. */
const mostWaitingBytes = 19_200;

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
  const microphone = new nonstandard.RTCAudioSource();
  peer.addTrack(microphone.createTrack());
  const gate = createEchoGate();
  let isFlowing = false;
  inPieces(line, samples => {
    if (!isFlowing)
      for (let ahead = 0; ahead < piecesAhead; ahead++) line.write(new Uint8Array(silence.buffer));
    isFlowing = true;
    const isForVendor = gate.letsThrough(samples) && !isMuted;
    microphone.onData({ samples: isForVendor ? samples : silence, sampleRate });
  });
  line.on('error', () => {});

  const isSpeaking = createEar();
  peer.ontrack = ({ track }) => {
    new nonstandard.RTCAudioSink(track).ondata = sound => {
      // Before the first words, it gives nothing at another rate.
      const isAnswer = vendor.isWanted() && sound.sampleRate === sampleRate;
      const samples = isAnswer ? sound.samples : silence;
      gate.hearsPet(samples);
      const isHeard = isSpeaking(samples);
      vendor.sounds(isAnswer && isHeard);
      if (isFlowing && line.writableLength < mostWaitingBytes)
        line.write(new Uint8Array(samples.slice().buffer));
    };
  };
}

async function offer(): Promise<void> {
  channel.onopen = () => tell({ type: 'connected' });
  channel.onmessage = ({ data }) => vendor.hear(data);
  channel.onclose = lose;
  peer.onconnectionstatechange = () => {
    if (peer.connectionState === 'failed') lose();
  };
  await peer.setLocalDescription(await peer.createOffer());
  tell({ type: 'offer', sdp: peer.localDescription.sdp });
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
