/** Plays the clip that comes on standard input. Killing it silences the speaker for certain. */
import GLib from 'gi://GLib';
import Gst from 'gi://Gst?version=1.0';
import System from 'system';
import { choose, fail, loop, tell, watch } from './devices';

/** A speaker that goes at the wrong moment is waited for without end. */
const longestStartMs = 5000;

const [preferred] = System.programArgs;
const speaker = choose('speaker', preferred);
if (!speaker) {
  fail('unheard');
  System.exit(0);
}

const pipeline = Gst.parse_launch(`
  fdsrc fd=0 ! decodebin ! audioconvert ! audioresample ! pulsesink name=speaker client-name=Burrowly`);
pipeline.get_by_name('speaker').device = speaker.id;
tell({ opened: { isPreferred: speaker.id === preferred } });
// What is to be heard may still be on its way.
GLib.io_add_watch(
  GLib.IOChannel.unix_new(0),
  GLib.PRIORITY_DEFAULT,
  GLib.IOCondition.IN | GLib.IOCondition.HUP,
  () => {
    const limit = GLib.timeout_add(GLib.PRIORITY_DEFAULT, longestStartMs, () => {
      fail('gone');
      return false;
    });
    watch(pipeline, () => GLib.source_remove(limit));
    pipeline.set_state(Gst.State.PLAYING);
    return false;
  },
);
loop.run();
pipeline.set_state(Gst.State.NULL);
