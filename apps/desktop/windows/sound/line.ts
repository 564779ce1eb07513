/**
 * Microphone and speaker of a call. Its file 3 gives what the microphone hears, and takes what is to be heard, as bare samples.
 * The first byte on standard input lets both flow.
 */
import GLib from 'gi://GLib';
import Gst from 'gi://Gst?version=1.0';
import System from 'system';
import { choose, fail, loop, tell, watch, whenRemoved } from './devices';

const [preferredMicrophone, preferredSpeaker] = System.programArgs;
const microphone = choose('microphone', preferredMicrophone);
const speaker = choose('speaker', preferredSpeaker);
if (!microphone || !speaker) {
  fail(microphone ? 'unheard' : 'none');
  System.exit(0);
}

/** After a long stall, the echo canceller would no longer find words that come back still later. */
const mostWaitingMs = 240;
const samples = 'audio/x-raw,format=S16LE,rate=48000,channels=1,layout=interleaved';
// A speaker that keeps time may stay silent for a whole call.
const pipeline = Gst.parse_launch(`
  pulsesrc name=microphone client-name=Burrowly buffer-time=600000 latency-time=10000
  ! audioconvert ! audioresample ! ${samples} ! fdsink fd=3 sync=false
  fdsrc fd=3 do-timestamp=true ! rawaudioparse format=pcm pcm-format=s16le sample-rate=48000 num-channels=1 ! ${samples}
  ! queue leaky=downstream max-size-buffers=0 max-size-bytes=0 max-size-time=${mostWaitingMs * 1e6} ! audioconvert ! audioresample
  ! pulsesink name=speaker client-name=Burrowly buffer-time=60000 latency-time=10000 sync=false async=false`);
pipeline.get_by_name('microphone').device = microphone.id;
pipeline.get_by_name('speaker').device = speaker.id;
watch(pipeline);
// The server would go on with what the speakers play.
whenRemoved(microphone, () => fail('gone'));
GLib.io_add_watch(GLib.IOChannel.unix_new(0), GLib.PRIORITY_DEFAULT, GLib.IOCondition.IN, () => {
  pipeline.set_state(Gst.State.PLAYING);
  return false;
});
// The microphone is open now, but gives nothing yet.
if (pipeline.set_state(Gst.State.PAUSED) !== Gst.StateChangeReturn.FAILURE)
  tell({ opened: { isPreferred: speaker.id === preferredSpeaker } });
loop.run();
pipeline.set_state(Gst.State.NULL);
