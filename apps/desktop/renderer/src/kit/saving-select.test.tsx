import assert from 'node:assert/strict';
import { test } from 'node:test';
import { until } from '../../../src/testing';
import { choose, leaveField, pressKey, show, valueIn } from '../testing';

const { useLayoutEffect, useState } = await import('react');
const { SavingSelect } = await import('./SavingSelect');

function Screen({ saved }: { saved: string[] }) {
  const [value, setValue] = useState('Idle');
  const save = (chosen: string) => {
    saved.push(chosen);
    setValue(chosen);
  };
  return (
    <SavingSelect aria-label="Animation" value={value} onChoose={save}>
      {['Idle', 'Waving', 'Jumping', 'Waiting'].map(name => (
        <option key={name}>{name}</option>
      ))}
    </SavingSelect>
  );
}
test('a list that is walked through saves where its user stops, and what they see they choose at once', async t => {
  const saved: string[] = [];
  show(t, <Screen saved={saved} />, {});

  await choose('Animation', 'Waving');
  assert.deepEqual(saved.splice(0), ['Waving']);

  pressKey('j');
  await choose('Animation', 'Jumping');
  pressKey('ArrowDown');
  await choose('Animation', 'Waiting');
  assert.equal(valueIn('Animation'), 'Waiting');
  assert.deepEqual(saved, []);
  await until(() => saved.length > 0);
  assert.deepEqual(saved.splice(0), ['Waiting']);

  for (const [chosen, stop] of [
    ['Idle', () => pressKey('Enter')],
    ['Waving', leaveField],
  ] as const) {
    pressKey('ArrowUp');
    await choose('Animation', 'Jumping');
    pressKey('ArrowUp');
    await choose('Animation', chosen);
    assert.deepEqual(saved, []);
    stop();
    await until(() => saved.length > 0);
    assert.deepEqual(saved.splice(0), [chosen]);
  }
});

/** Somebody chooses "Jumping" as soon as they can, before the list has heard that "Waving" is stored. */
function QuickScreen({ saved, storing }: { saved: string[]; storing: (() => void)[] }) {
  const [value, setValue] = useState('Idle');
  const [isBusy, setBusy] = useState(false);
  const save = (chosen: string) => {
    saved.push(chosen);
    setBusy(true);
    storing.push(() => {
      setValue(chosen);
      setBusy(false);
    });
  };
  useLayoutEffect(() => {
    if (value === 'Waving' && !isBusy) void choose('Animation', 'Jumping');
  }, [value, isBusy]);
  return (
    <SavingSelect aria-label="Animation" value={value} disabled={isBusy} onChoose={save}>
      {['Idle', 'Waving', 'Jumping'].map(name => (
        <option key={name}>{name}</option>
      ))}
    </SavingSelect>
  );
}
test('what somebody chooses at the moment in which their last choice is stored is stored next', async t => {
  const saved: string[] = [];
  const storing: (() => void)[] = [];
  show(t, <QuickScreen saved={saved} storing={storing} />, {});
  await choose('Animation', 'Waving');
  storing[0]?.();
  await until(() => saved.length === 2);
  assert.deepEqual(saved, ['Waving', 'Jumping']);
  assert.equal(valueIn('Animation'), 'Jumping');
});
