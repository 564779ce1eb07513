/*
 * Takes and lets go of the one modality slot, in the order that could mix up two owners.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createModalityCoordinator } from '.';

test('typing and talking keep out of each other’s turns', () => {
  const { acquire } = createModalityCoordinator();
  const endTalk = acquire('voice');
  assert.throws(() => acquire('typed'), {
    message: 'Cannot start a typed Pet Assistant turn while a voice turn is active.',
  });
  endTalk();
  acquire('typed');
  // Voice's release again, now late: typed still holds it.
  endTalk();
  assert.throws(() => acquire('voice'), { message: /^Cannot start a voice .* while a typed turn is active/ });
});
