/*
 * Draws dialogs, presses keys and checks which of the layers Escape closes and where the focus is
 * afterwards. One screen opens a question above a dialog, a banner is then added to it, and a
 * separate form changes its busy state while somebody is in a field. Steps wait for what they
 * cause, because drawing and moving the focus may take a moment.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { until } from '../../../src/testing';
import { offers, press, pressKey, show, shows, text } from '../testing';

/**
 * A module's body begins only after its static imports have run, so `../testing` is evaluated
 * before React and the components are loaded here.
 */
const { useState } = await import('react');
const { Banners } = await import('./Banners');
const { ConfirmDialog } = await import('./ConfirmDialog');
const { DetailDialog } = await import('./DetailDialog');
const { ModalDialog } = await import('./ModalDialog');

/** One dialog above another, as on many screens. */
function Screen({ done }: { done: string[] }) {
  const [isOpen, setOpen] = useState(false);
  // Independent of `isOpen`: closing the question leaves the dialog below it as it was.
  const [isAsking, setAsking] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      {isOpen && (
        <DetailDialog picture="" eyebrow="" title="A pet" closeText="Close" onClose={() => setOpen(false)}>
          <button type="button" onClick={() => setAsking(true)}>
            Delete
          </button>
        </DetailDialog>
      )}
      {isAsking && (
        <ConfirmDialog
          question="Really?"
          text="It goes for good."
          action="Yes"
          onConfirm={() => done.push('deleted')}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  );
}

test('Escape answers the last question alone, and with no; then the keyboard is where it was', async t => {
  const done: string[] = [];
  show(t, <Screen done={done} />, {});
  await press('Open');
  await press('Delete');
  await shows('It goes for good.');
  pressKey('Escape');
  await shows('A pet');
  assert.ok(!text().includes('It goes for good.'));
  // The focus may come back later than the text changes, so this waits for it. Delete is the
  // button from which the question was opened.
  await until(() => document.activeElement?.textContent === 'Delete');
  pressKey('Escape');
  await shows('Open');
  assert.ok(!offers('Delete'));
  await until(() => document.activeElement?.textContent === 'Open');
  // Confirming would have put `deleted` in here, so an empty list shows that Escape took the other
  // way out.
  assert.deepEqual(done, []);
});

test('Escape puts a message away before the dialog below it', async t => {
  const screen = (
    <>
      <Screen done={[]} />
      <Banners error="The disk is full." />
    </>
  );
  show(t, screen, {});
  await press('Open');
  await shows('The disk is full.');
  pressKey('Escape');
  await until(() => !text().includes('The disk is full.'));
  // Delete stands only inside the dialog, so its presence tells that the first Escape closed the
  // banner alone.
  assert.ok(offers('Delete'));
  pressKey('Escape');
  await until(() => !offers('Delete'));
});

/**
 * Does nothing until `Form` is drawn, which puts its own state setter here so that the test can
 * change the state from outside.
 */
let setBusy = (_: boolean) => {};

function Form() {
  const [isBusy, change] = useState(false);
  setBusy = change;
  return (
    <ModalDialog isOpen isBusy={isBusy}>
      <button type="button">First</button>
      <input />
    </ModalDialog>
  );
}

test('a dialog leaves the keyboard to whoever types there before it is ready, or while it gets busy', async t => {
  // What waits for the next frame when this is called has run by the second one, so a dialog that
  // takes the focus in a frame, as `useDialogFocus` does, has had its turn.
  const drawn = () => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done)));
  show(t, <Form />, {});
  await until(() => document.querySelector('input') !== null);
  // The button stands before this field, so a dialog that gave the focus to its first control
  // would take it away from here.
  document.querySelector('input')?.focus();
  const isInField = () => document.activeElement?.matches('input');
  await drawn();
  assert.ok(isInField());
  // Both changes count, since starting and ending the work could each make a dialog take the focus
  // anew.
  for (const isBusy of [true, false]) {
    setBusy(isBusy);
    await drawn();
    assert.ok(isInField());
  }
});
