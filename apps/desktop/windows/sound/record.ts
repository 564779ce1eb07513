/**
 * Records one clip into its file 3: from the first byte on standard input to SIGTERM. Whoever wants none kills it. A process
 * for each clip frees the microphone for certain, whatever hangs.
 */
import GLib from 'gi://GLib';
import Gst from 'gi://Gst?version=1.0';
import System from 'system';
import { choose, fail, loop, tell, watch, whenRemoved } from './devices';
import { mayHoldWords, pieceMs } from './speech';

const [preferred] = System.programArgs;
const microphone = choose('microphone', preferred);
if (!microphone) {
  fail('none');
  System.exit(0);
}

const pipeline = Gst.parse_launch(`
  pulsesrc name=microphone client-name=Burrowly ! audioconvert ! audioresample ! audio/x-raw,rate=48000,channels=1
  ! level interval=${pieceMs * 1e6} ! opusenc bitrate=32000 ! webmmux ! fdsink fd=3`);
pipeline.get_by_name('microphone').device = microphone.id;
const loudness: number[] = [];
watch(pipeline);
pipeline.get_bus().connect('message::element', (_: unknown, message: Gst.Message) => {
  const [, decibels] =
    /rms=\(GValueArray\)< ([-\d.]+)/.exec(message.get_structure()?.to_string() ?? '') ?? [];
  // Silence itself has no number.
  loudness.push(decibels === undefined ? Number.NEGATIVE_INFINITY : Number(decibels));
});
// The server would go on with what the speakers play.
whenRemoved(microphone, () => fail('gone'));
GLib.unix_signal_add(GLib.PRIORITY_DEFAULT, 15, () => pipeline.send_event(Gst.Event.new_eos()));
GLib.io_add_watch(GLib.IOChannel.unix_new(0), GLib.PRIORITY_DEFAULT, GLib.IOCondition.IN, () => {
  pipeline.set_state(Gst.State.PLAYING);
  return false;
});
// The microphone is open now, but gives nothing yet.
if (pipeline.set_state(Gst.State.PAUSED) !== Gst.StateChangeReturn.FAILURE)
  tell({ opened: { isPreferred: microphone.id === preferred } });
loop.run();
tell({ mayHoldWords: mayHoldWords(loudness) });
pipeline.set_state(Gst.State.NULL);
