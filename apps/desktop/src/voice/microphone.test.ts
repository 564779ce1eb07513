/*
 * Takes one arbiter through leases and a reservation in turn, checking who holds the microphone
 * after each step and which message each refusal carries.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createVoiceMicrophoneArbiter } from './microphone';

test('one way of listening has the microphone at a time', () => {
  const arbiter = createVoiceMicrophoneArbiter();
  const first = arbiter.acquire('listen');
  assert.throws(() => arbiter.reserve('conversation'), {
    message: 'The microphone is already in use by one-shot voice listening.',
  });
  first.release();
  const session = arbiter.reserve('assistant-session');
  // The first lease is spent, so a second release must not take the microphone from the session.
  // The generation is 2 because the refused reserve counted nothing.
  first.release();
  assert.deepEqual([arbiter.activeOwner(), session.generation], ['assistant-session', 2]);

  const track = session.acquireTrack();
  assert.throws(session.acquireTrack, { message: 'The microphone reservation already has an active track.' });
  assert.throws(session.release, {
    message: 'Cannot release a microphone reservation with an active track.',
  });
  track.release();
  session.acquireTrack().release();
  assert.throws(() => arbiter.acquire('listen'), /in use by an assistant voice session/);
  session.release();
  assert.throws(session.acquireTrack, { message: 'The microphone reservation is no longer active.' });
  assert.equal(arbiter.activeOwner(), null);
});
