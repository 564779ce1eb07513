import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { until } from '../testing';
import { createLogger, type Logger, messageOf, redactLogText } from '.';

const time = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z /;

let userDataPath: string;

beforeEach(() => {
  userDataPath = mkdtempSync(join(tmpdir(), 'burrowly-log-'));
});
afterEach(() => rmSync(userDataPath, { recursive: true, force: true }));

const start = (environment: NodeJS.ProcessEnv = {}): Logger => {
  const logger = createLogger({ userDataPath, packaged: true, environment, openExternally: async () => {} });
  logger.initializeLogger();
  return logger;
};

const read = (name = 'burrowly.log') => readFileSync(join(userDataPath, 'logs', name), 'utf8');

/** What one call writes, after the time. */
async function written(call: (logger: Logger) => void): Promise<string> {
  const logger = start();
  call(logger);
  logger.info('app', 'end');
  await until(() => /end\n$/.test(read()));
  return read().split('\n').at(-3)!.replace(time, '');
}

describe('logger', () => {
  test('the first line names the log, and later starts keep two runs before', async () => {
    for (const run of ['first', 'second', 'third']) {
      const logger = start();
      logger.info('window-tracker', run);
      await until(() => read().endsWith(`${run}\n`));
    }
    assert.match(read(), /^[^ ]+Z INFO {2}app {10}logger initialized logFile="/);
    assert.match(read(), /Z INFO {2}window-tracker third\n$/);
    assert.match(read('burrowly.previous.log'), /second\n$/);
    assert.match(read('burrowly.previous.old.log'), /first\n$/);
    // One that was killed at once has nothing to tell.
    writeFileSync(join(userDataPath, 'logs/burrowly.log'), '');
    start();
    assert.match(read('burrowly.previous.log'), /second\n$/);
  });

  test('a log that somebody deletes begins anew', async () => {
    const logger = start();
    logger.info('app', 'before');
    await until(() => read().endsWith('before\n'));
    const openFiles = () => readdirSync('/proc/self/fd').length;
    const before = openFiles();
    rmSync(join(userDataPath, 'logs'), { recursive: true });
    logger.info('app', 'after');
    await until(() => existsSync(join(userDataPath, 'logs/burrowly.log')) && read().endsWith('after\n'));
    assert.doesNotMatch(read(), /before/);
    assert.equal(openFiles(), before);
  });

  test('a home that is away is not made anew', async () => {
    const logger = start();
    logger.info('app', 'before');
    await until(() => read().endsWith('before\n'));
    rmSync(userDataPath, { recursive: true });
    for (const line of ['after', 'later']) {
      logger.info('app', line);
      for (let turn = 0; turn < 100; turn++) await new Promise(setImmediate);
    }
    assert.ok(!existsSync(userDataPath));
  });

  test('fields are written as text, cut, and without secrets', async () => {
    const cause = new Error('no route to tcp://[::1]:37645');
    cause.stack = undefined;
    for (const [fields, line] of [
      [{ a: 5, b: true, c: null, d: undefined, e: 'x "y"' }, 'a=5 b=true c=null e="x \\"y\\""'],
      [
        { password: 'x', apiKey: 'y', 'x-api-key': 1 },
        'password="[redacted]" apiKey="[redacted]" x-api-key="[redacted]"',
      ],
      ...[
        'accessToken',
        'passphrase',
        'Authorization',
        'credentials',
        'access_key',
        'private-key',
        'encryptionKey',
      ].map(name => [{ [name]: 'x' }, `${name}="[redacted]"`] as const),
      [{ at: { count: 5, clientSecret: 1 } }, 'at={"count":"5","clientSecret":"[redacted]"}'],
      [{ list: Array.from({ length: 25 }, () => null) }, `list=[${Array(20).fill('null')}]`],
      [{ cause }, 'cause={"name":"Error","message":"no route to [redacted-endpoint]"}'],
      [{ day: new URL('burrowly://install') }, 'day="burrowly://install"'],
      [{ none: undefined }, ''],
    ] as const)
      assert.equal(
        await written(logger => logger.debug('app', 'm', fields)),
        `DEBUG app          m ${line}`.trimEnd(),
      );
  });

  test('people can send their log to others, wherever something secret stood', async () => {
    const secret = 'aB3'.repeat(15);
    const failure = new Error(secret);
    for (const fields of [failure, { failure }, { tried: [{ failure }, { url: secret }] }]) {
      const line = await written(logger => logger.error('app', secret, fields));
      assert.match(line, /redacted/);
      assert.doesNotMatch(line, new RegExp(secret));
    }
  });

  test('a value that holds itself costs its fields, not the line', async () => {
    const self: Record<string, unknown> = {};
    self.self = self;
    assert.match(
      await written(logger => logger.warn('app', 'm', self)),
      /^WARN {2}app {10}m logFormatError="/,
    );
  });

  test('the error of an error call replaces a field of that name', async () => {
    const line = await written(logger =>
      logger.error('app', 'm', new Error('real'), { error: 'other', pet: 'cat' }),
    );
    assert.match(line, /error=\{"name":"Error","message":"real"/);
    assert.match(line, /pet="cat"/);
    assert.match(
      await written(logger => logger.error('app', 'm', { at: 1 }, { pet: 'cat' })),
      /at=1 pet="cat"/,
    );
    const many = Object.fromEntries(Array.from({ length: 99 }, (_, at) => [`key${at}`, '']));
    const cut = await written(logger => logger.info('app', 'm', { many }));
    assert.deepEqual([cut.includes('key29'), cut.includes('key30')], [true, false]);
    assert.equal(
      await written(logger => logger.error('app', 'm', 'plain')),
      'ERROR app          m error="plain"',
    );
  });

  test('lines keep their order while the file is busy, and room is made when it grows', async () => {
    const logger = start({ BURROWLY_LOG_LEVEL: 'warn' });
    logger.info('app', 'dropped');
    const openFiles = () => readdirSync('/proc/self/fd').length;
    const before = openFiles();
    for (let line = 0; line < 3000; line++) logger.warn('app', `line ${line}`, { filler: 'x '.repeat(500) });
    await until(() => existsSync(join(userDataPath, 'logs', 'burrowly.previous.log')));
    logger.warn('app', 'after');
    await until(() => read().endsWith('after\n'));
    assert.deepEqual(`${read('burrowly.previous.log')}${read()}`.match(/line \d+|after/g), [
      ...Array.from({ length: 3000 }, (_, line) => `line ${line}`),
      'after',
    ]);
    assert.equal(openFiles(), before);
  });

  test('a log that grows little by little makes room, too', async () => {
    const logger = start();
    const isFull = () => existsSync(join(userDataPath, 'logs', 'burrowly.previous.log'));
    for (let piece = 0; piece < 5; piece++) {
      logger.info('app', `piece ${piece}`, { filler: 'x '.repeat(300_000) });
      await until(() => isFull() || read().includes(`piece ${piece}`));
    }
    await until(isFull);
  });

  test('a folder that cannot be made leaves the run without a file', t => {
    writeFileSync(join(userDataPath, 'logs'), 'in the way');
    const notice = t.mock.method(console, 'error', () => {});
    const logger = start();
    logger.info('app', 'still fine');
    assert.equal(logger.getLogFilePath(), null);
    assert.match(String(notice.mock.calls[0]?.arguments[0]), /^Burrowly file logger unavailable; continuing/);
  });

  test('the log is its owner’s alone, and opens in their file manager', async () => {
    const opened: string[] = [];
    const logger = createLogger({
      userDataPath,
      packaged: true,
      environment: {},
      async openExternally(url) {
        opened.push(url);
        throw new Error('no file manager');
      },
    });
    await logger.openLogsFolder();
    assert.deepEqual(opened, [pathToFileURL(join(userDataPath, 'logs')).href]);
    assert.equal(statSync(join(userDataPath, 'logs')).mode & 0o077, 0);
    rmSync(join(userDataPath, 'logs'), { recursive: true });
    start().info('app', 'a start makes it too');
    assert.equal(statSync(join(userDataPath, 'logs')).mode & 0o077, 0);
  });

  for (const [environment, packaged, inTerminal] of [
    [{}, true, []],
    [{}, false, ['info', 'warn', 'error']],
    [{ BURROWLY_DEV: '1' }, true, ['info', 'warn', 'error']],
    [{ BURROWLY_LOG_CONSOLE: '1' }, true, ['info', 'warn', 'error']],
    [{ BURROWLY_LOG_CONSOLE: '1', BURROWLY_LOG_LEVEL: 'error' }, true, ['error']],
    [{ BURROWLY_LOG_CONSOLE: '1', BURROWLY_LOG_LEVEL: 'loud' }, true, ['info', 'warn', 'error']],
  ] as [NodeJS.ProcessEnv, boolean, string[]][])
    test(`${packaged ? 'an installed program' : 'the source tree'} with ${JSON.stringify(environment)} shows ${inTerminal.join(' and ') || 'nothing'} in the terminal`, t => {
      const shown: string[] = [];
      for (const name of ['log', 'error'] as const)
        t.mock.method(console, name, (line: string) => {
          const level = line.trimEnd().split(' ').at(-1)!;
          assert.equal(name, level === 'info' ? 'log' : 'error');
          shown.push(level);
        });
      const logger = createLogger({ userDataPath, packaged, environment, openExternally: async () => {} });
      logger.info('app', 'info');
      logger.warn('app', 'warn');
      logger.error('app', 'error');
      assert.deepEqual(shown, inTerminal);
    });

  test('nothing is lost when the process ends at once', () => {
    const script = `
      import { createLogger } from ${JSON.stringify(join(import.meta.dirname, 'index.ts'))};
      const logger = createLogger({ userDataPath: ${JSON.stringify(userDataPath)}, packaged: true, environment: {} });
      logger.initializeLogger();
      for (let line = 0; line < 20; line++) logger.info('app', 'line ' + line);
      for (const _ of ['end', 'exit']) logger.flush();
      process.exit(0);`;
    spawnSync(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', script], {
      cwd: import.meta.dirname,
    });
    assert.equal(read().split('\n').length, 22);
  });
});

describe('redaction', () => {
  const letters = (count: number) => 'aB3'.repeat(count).slice(0, count);
  for (const [text, redacted] of [
    ['at tcp://127.0.0.1:37645 now', 'at [redacted-endpoint] now'],
    ['TCP://pet.local:1', '[redacted-endpoint]'],
    ['tcp://a:1 and tcp://[::1]:22', '[redacted-endpoint] and [redacted-endpoint]'],
    [`${letters(40)} ${letters(41)}`, '[redacted-token] [redacted-token]'],
    [`${letters(24)}.${letters(12)}.${letters(12)}`, '[redacted-token]'],
    [letters(39), letters(39)],
    ...['/home/anastasia/configuration/Burrowly/logs/burrowly.log'].map(path => [path, path] as const),
    [`/${letters(30)}/${letters(10)}`, '[redacted-token]'],
    [letters(40), '[redacted-token]'],
    [`${letters(20)}-${letters(21)}`, `${letters(20)}-${letters(21)}`],
    [`${letters(20)}-${letters(22)}`, '[redacted-token]'],
  ] as const)
    test(JSON.stringify(text), () => assert.equal(redactLogText(text), redacted));

  test('a long text costs no more than its length', { timeout: 5000 }, () => {
    assert.equal(redactLogText('x-'.repeat(500_000)), '[redacted-token]');
    assert.ok(redactLogText('a.'.repeat(500_000)));
  });
});

test('a failure is told in its own words, and with its number where those say nothing', () => {
  const failure = (code: string) => Object.assign(new Error('write'), { code, errno: -122 });
  assert.equal(messageOf(failure('ENOSPC')), 'write');
  assert.equal(messageOf(failure('UNKNOWN')), 'Unknown system error -122: write');
  assert.equal(messageOf('gone'), 'gone');
});
