/** What every driver has to keep where it records, plays and speaks, the fake included. */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Sound, Stop } from './platform';
import { SoundFailure } from './sound-failure';

/** One microphone and one speaker. */
export interface SoundRig {
  sound: Sound;
  /** Takes the microphone away, or brings it back. */
  plugMicrophone(isIn: boolean): Promise<void>;
  /** Somebody is to be heard until they are stopped. */
  hum(): Stop;
  /** Whatever plays or speaks may end now, as it would by itself. */
  letEnd(): void;
  stop(): Promise<void>;
}

/**
 * The tests share the one rig that `start` brings up and run in order, so a test that unplugs the
 * microphone has to plug it back in for those after it.
 */
export function keepsTheSoundContract(driver: string, start: () => Promise<SoundRig>): void {
  describe(`${driver} keeps the contract of sound`, () => {
    let rig: SoundRig;
    before(async () => {
      rig = await start();
    });
    after(() => rig.stop());

    // Nothing keeps its controller, so this signal never aborts. It suits steps that are to end in
    // another way.
    const forever = new AbortController().signal;
    // Compares the reason and not the message, which can hold a detail in place of the standard
    // text.
    const failsWith = (reason: SoundFailure['reason']) => (error: unknown) =>
      error instanceof SoundFailure && error.reason === reason;
    // Resolves while the recording still runs. The caller ends it, by `finish`, an abort or
    // unplugging, and `clip` then resolves or rejects.
    const record = async (signal = forever) => {
      const microphone = await rig.sound.openMicrophone(null, signal);
      await microphone.record();
      return microphone;
    };

    test('a recording can be played', async () => {
      const fallSilent = rig.hum();
      let clip: Uint8Array;
      // Each round opens a new microphone and records 300 ms, until a clip holds any bytes. The
      // hum has to last through all rounds, so it is stopped only after the loop.
      do {
        const microphone = await record();
        await sleep(300);
        microphone.finish();
        clip = await microphone.clip;
        // On a busy machine they aren't there yet.
      } while (clip.length === 0);
      fallSilent();
      const speaker = (await rig.sound.devices(forever)).find(({ kind }) => kind === 'speaker')?.id ?? '';
      let isPreferred: boolean | undefined;
      const playing = rig.sound.play(clip, {
        speaker,
        signal: forever,
        // Playing is allowed to end only once it has begun. Without `letEnd` here, a rig that
        // waits for it would leave `playing` pending.
        started(on) {
          isPreferred = on.isPreferred;
          rig.letEnd();
        },
      });
      await playing;
      // It would still be undefined if `started` had never been called, so this checks that call
      // too.
      assert.equal(isPreferred, true);
    });

    test('what is aborted ends with its reason, and leaves room for the next', async () => {
      const control = new AbortController();
      const microphone = await record(control.signal);
      const reason = new Error('enough');
      control.abort(reason);
      await assert.rejects(microphone.clip, reason);
      // A signal that is aborted already has to fail the opening itself, with the same reason.
      await assert.rejects(rig.sound.openMicrophone(null, control.signal), reason);
      // Opens under a signal of its own, which shows that the aborted recording no longer holds
      // the microphone.
      const next = await record();
      next.finish();
      await next.clip;
    });

    test('what the speakers play never takes the place of a microphone', async () => {
      const microphone = await record();
      await rig.plugMicrophone(false);
      await assert.rejects(microphone.clip, failsWith('gone'));
      // An empty list passes as well: what counts is that nothing but speakers is left.
      assert.ok((await rig.sound.devices(forever)).every(({ kind }) => kind === 'speaker'));
      // Losing a microphone while recording is `gone`, finding none at the start is `none`.
      await assert.rejects(record(), failsWith('none'));
      await rig.plugMicrophone(true);
      const next = await record();
      next.finish();
      await next.clip;
    });

    test('a call has both devices until it is hung up, or loses its microphone', async () => {
      const control = new AbortController();
      // A new call gets `forever` unless told otherwise, so the abort of the first can't end the
      // second.
      const call = (signal = forever) => rig.sound.openLine({ microphone: null, speaker: null }, signal);
      const line = await call(control.signal);
      await line.begin();
      const reason = new Error('enough');
      control.abort(reason);
      await assert.rejects(line.ended, reason);
      const next = await call();
      await next.begin();
      await rig.plugMicrophone(false);
      await assert.rejects(next.ended, failsWith('gone'));
      await assert.rejects(call(), failsWith('none'));
      await rig.plugMicrophone(true);
    });

    test('a text is heard to its end, unless it is stopped', async () => {
      const said = rig.sound.speak('Hello.', { rate: 2 });
      // Comes before the await, as the speech may not end until the rig lets it.
      rig.letEnd();
      await said;
      const control = new AbortController();
      // `letEnd` isn't called for this long text, so that the abort comes before its end.
      const stopped = rig.sound.speak('This takes a while. '.repeat(20), { signal: control.signal });
      const reason = new Error('enough');
      control.abort(reason);
      await assert.rejects(stopped, reason);
      const languages = (await rig.sound.voices()).map(({ language }) => language);
      assert.ok(languages.some(language => language.startsWith('en')));
    });
  });
}
