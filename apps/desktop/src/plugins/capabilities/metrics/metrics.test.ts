/*
 * Runs the metrics for each of the three systems against a machine made of canned answers and a
 * clock that stands still until a test moves it. Since asking returns what was known before,
 * `read` asks first and then lets the round that this started finish, so new figures show up one
 * `read` later. Rates need two rounds, which is why the tests read, pass more than 15 seconds,
 * change the counters and read twice more. The answers can be changed between rounds, and `asked`
 * records each question put to programs, files and directories.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { createExtendedMetrics } from '.';
import type { Machine } from './probes';

/**
 * Rejects as a missing file would, so that questions without an answer take the same path as on a
 * real machine.
 */
const nothing = async () => {
  throw new Error('ENOENT');
};

/** A machine that answers as the test says, and a clock that it sets. */
function createRig(t: TestContext, os: 'linux' | 'darwin' | 'win32', answers: Record<string, string>) {
  // Only `Date` is mocked, and it starts at 0. `setImmediate` stays real, and `read` depends on
  // it.
  t.mock.timers.enable({ apis: ['Date'] });
  const asked: string[] = [];
  const answer = async (question: string) => {
    asked.push(question);
    // An answer belongs to any question that contains its key, and the first key that fits wins.
    // So 'eth0/statistics/rx' answers for the whole path ending in `rx_bytes`.
    const found = Object.keys(answers).find(words => question.includes(words));
    return found === undefined ? nothing() : (answers[found] as string);
  };
  const machine: Machine = {
    run: (program, args) => answer([program, ...args].join(' ')),
    readFile: answer,
    readDirectory: async path => (await answer(`list ${path}`)).split(' '),
    statfs: async () => ({ blocks: 200, bfree: 50 }),
  };
  const metrics = createExtendedMetrics(os, machine);
  return {
    answers,
    asked,
    async read() {
      const figures = metrics();
      // The canned answers settle in microtasks, which have all run by the time `setImmediate`
      // fires. The figures returned are still those from before the round.
      await new Promise(resolve => setImmediate(resolve));
      return figures;
    },
    pass: (ms: number) => t.mock.timers.tick(ms),
  };
}

test('nobody waits for figures, and they are read anew when they are old', async t => {
  const { read, pass, asked, answers } = createRig(t, 'linux', {
    'list /sys/class/drm': 'card0 card0-HDMI-A-1 card1 renderD128',
    'card0/device/gpu_busy_percent': '20\n',
    'card1/device/gpu_busy_percent': '41\n',
    'list /sys/class/net': 'lo eth0 wlan0',
    'eth0/statistics/rx': '1000\n',
    'eth0/statistics/tx': '10\n',
    'wlan0/statistics/rx': '5000\n',
    'wlan0/statistics/tx': '0\n',
  });
  assert.deepEqual(await read(), {});
  // The average of 20 and 41 is 30.5, which rounds to 31. The connector and the render node in the
  // listing aren't asked. There is no network yet, because a rate needs two readings.
  const usual = { gpuPercent: 31, diskUsedPercent: 75 };
  assert.deepEqual(await read(), { ...usual, extendedMetricsSampledAt: 0, extendedMetricsFresh: true });
  pass(20_000);
  // In 20 seconds eth0 receives 2000 bytes more, so 100 a second, and sends 1 more, so 0.05. The
  // counter of wlan0 fell from 5000 to 4, so it is left out of both sums.
  Object.assign(answers, {
    'eth0/statistics/rx': '3000',
    'eth0/statistics/tx': '11',
    'wlan0/statistics/rx': '4',
  });
  const questions = asked.length;
  assert.equal((await read()).extendedMetricsFresh, false);
  // The stale read put the same questions once more, and the fresh one before it put none.
  assert.equal(asked.length, questions * 2);
  assert.deepEqual(await read(), {
    ...usual,
    network: { downloadBytesPerSecond: 100, uploadBytesPerSecond: 0.05 },
    extendedMetricsSampledAt: 20_000,
    extendedMetricsFresh: true,
  });
});

test('a Mac tells its figures', async t => {
  // 45 of 90 is 50 percent.
  const battery = '"CurrentCapacity" = 45\n"MaxCapacity" = 90\n"IsCharging" = No';
  const { read, pass, answers } = createRig(t, 'darwin', {
    IOGPU: '"Device Utilization %"=30,"Renderer Utilization %"=10,"Performance State"=99',
    AppleSmartBattery: battery,
    'netstat -ib': [
      'Name  Mtu   Network     Address            Ipkts Ierrs     Ibytes    Opkts Oerrs     Obytes  Coll',
      'lo0   16384 <Link#1>    -                  1     0         7         1     0         7       0',
      'en0   1500  <Link#4>    aa-bb-cc-dd-ee-ff  1     0         1,000     1     0         2,000   0',
      'en0   1500  192.168.1   192.168.1.5        1     -         9,999     1     -         9,999   -',
    ].join('\n'),
  });
  await read();
  pass(16_000);
  // 16,000 bytes more in 16 seconds make 1000 a second. The 9,999 stand in the line of an address,
  // which must not count.
  answers['netstat -ib'] = String(answers['netstat -ib']).replace('1,000', '17,000');
  await read();
  const { gpuPercent, battery: charge, network } = await read();
  assert.deepEqual(
    [gpuPercent, charge, network],
    [20, { percent: 50, charging: false }, { downloadBytesPerSecond: 1000, uploadBytesPerSecond: 0 }],
  );
});

test('a Windows machine tells its figures, for one adapter as for several', async t => {
  // The blank GUID must be passed over, so that the adapter is known by its MAC address in both
  // rounds.
  const adapter = { InterfaceGuid: ' ', MacAddress: 'AA-BB', ReceivedBytes: 1, SentBytes: 5 };
  const { read, pass, answers } = createRig(t, 'win32', {
    'nvidia-smi': '10\n30\n',
    'Get-NetAdapter': JSON.stringify(adapter),
    Win32_Battery: '{"EstimatedChargeRemaining":80,"BatteryStatus":6}',
  });
  await read();
  pass(16_000);
  // The first answer was a bare object, this one is an array. The adapter without counters is
  // dropped, and the other grew by 16,000 bytes in 16 seconds.
  answers['Get-NetAdapter'] = JSON.stringify([{ ...adapter, ReceivedBytes: 16_001 }, { Name: 'odd' }]);
  await read();
  const { gpuPercent, battery, network } = await read();
  assert.deepEqual(
    [gpuPercent, battery, network],
    [20, { percent: 80, charging: true }, { downloadBytesPerSecond: 1000, uploadBytesPerSecond: 0 }],
  );
});
