/** The part of the peer connection that a call uses. */
declare module '@roamhq/wrtc' {
  interface MediaStreamTrack {
    readonly kind: 'audio' | 'video';
    stop(): void;
  }
  interface Description {
    type: 'offer' | 'answer';
    sdp: string;
  }
  export interface RTCDataChannel {
    readonly readyState: 'connecting' | 'open' | 'closing' | 'closed';
    readonly label: string;
    onopen: (() => void) | null;
    onmessage: ((message: { data: string }) => void) | null;
    onclose: (() => void) | null;
    send(text: string): void;
    close(): void;
  }
  interface RTCPeerConnection {
    readonly connectionState: 'new' | 'connecting' | 'connected' | 'disconnected' | 'failed' | 'closed';
    readonly localDescription: Description;
    readonly iceGatheringState: 'new' | 'gathering' | 'complete';
    onconnectionstatechange: (() => void) | null;
    ontrack: ((event: { track: MediaStreamTrack }) => void) | null;
    ondatachannel: ((event: { channel: RTCDataChannel }) => void) | null;
    addTrack(track: MediaStreamTrack): void;
    createDataChannel(label: string): RTCDataChannel;
    createOffer(): Promise<Description>;
    createAnswer(): Promise<Description>;
    setLocalDescription(description: Description): Promise<void>;
    setRemoteDescription(description: Description): Promise<void>;
    close(): void;
  }
  /** Ten milliseconds of sound. */
  export interface Samples {
    samples: Int16Array;
    sampleRate: number;
    channelCount?: number;
  }
  const wrtc: {
    RTCPeerConnection: new () => RTCPeerConnection;
    nonstandard: {
      RTCAudioSource: new () => { onData(data: Samples): void; createTrack(): MediaStreamTrack };
      RTCAudioSink: new (
        track: MediaStreamTrack,
      ) => { ondata: ((data: Samples) => void) | null; stop(): void };
    };
  };
  export default wrtc;
}
