/*
 * Runs the plugin in the desktop program's test setup and plays the part of the page that shows a
 * session. Commands open practices, `tell` sends back what a person would do there, and the last
 * descriptor sent to the page shows the outcome. The tests' steps share one memory of choices, so
 * their order counts.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sessionOverlay, sessionOverlayEvent } from '../../../apps/desktop/protocol/practice';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';

test('each practice opens from the menu or another one, as people have left it', async t => {
  const { plugins, pet, desktop, settle } = await runOfficialPlugins(t, 'calm-corner');
  const page = pet.getDefaultPetWindow()!.page;
  const shown = () => desktop.sentTo(page, sessionOverlay).at(-1)?.[0]?.descriptor;
  const chosen = () => {
    const session = shown();
    if (session?.kind === 'soundscape') return session.sceneId;
    return session?.kind === 'breathing' ? session.patternId : undefined;
  };
  const tell = (event: object) => {
    desktop.notify(page, sessionOverlayEvent, event);
    return settle();
  };
  for (const [id, kind] of [
    ['breathe', 'breathing'],
    ['relax', 'pmr'],
    ['notice', 'grounding'],
    ['sounds', 'soundscape'],
  ]) {
    const { error } = await plugins.executeCommand('calm-corner', id as string);
    assert.equal(error, undefined);
    await settle();
    assert.deepEqual([shown()?.practiceId, shown()?.kind, shown()?.practices?.length], [id, kind, 4]);
  }
  // The loop has ended with the sounds, so this id is remembered as a scene. The next one comes
  // while breathing is open and is remembered as a pattern; neither may overwrite the other.
  await tell({ type: 'patternChanged', patternId: 'shore' });
  await tell({ type: 'practiceSelected', practiceId: 'breathe' });
  await tell({ type: 'patternChanged', patternId: 'unwind' });
  await tell({ type: 'practiceSelected', practiceId: 'sounds' });
  assert.equal(chosen(), 'shore');
  await tell({ type: 'practiceSelected', practiceId: 'breathe' });
  assert.equal(chosen(), 'unwind');

  const isHeard = () => {
    const session = shown();
    return session?.kind === 'breathing' && session.audio?.enabled;
  };
  assert.equal(isHeard(), true);
  await tell({ type: 'audioToggled', enabled: false });
  // A new start reads the choices from storage, which shows that they were saved and not merely
  // held in memory.
  await plugins.reload('calm-corner');
  await plugins.executeCommand('calm-corner', 'breathe');
  await settle();
  assert.deepEqual([chosen(), isHeard()], ['unwind', false]);
});
