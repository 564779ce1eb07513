import assert from 'node:assert/strict';
import { test } from 'node:test';
import { validateReaction, validateSayMessage } from './index';

for (const [line, verdict] of [
  ['  All tests pass  ', 'All tests pass'],
  ['x'.repeat(140), 'x'.repeat(140)],
  ['🦔'.repeat(70), '🦔'.repeat(70)],
  ['x'.repeat(141), /too long/],
  [7, /must be a string/],
  ['  ', /cannot be empty/],
  ['two\nlines', /single-line/],
  ["let's go", /looks like code/],
  ['malfunction found', /looks like code/],
  ['a => b', /looks like code/],
  ['Let us go', 'Let us go'],
  ['a letter', 'a letter'],
  ['functions run', 'functions run'],
  ['see https://example.org', /URL or path/],
  ['done: 1/2/3', /URL or path/],
  ['C:\\Users', /URL or path/],
  ['tea and/or coffee', 'tea and/or coffee'],
  ['Tokens left', /secret-like/],
  ['the API-key is here', /secret-like/],
  ['-----BEGIN RSA PRIVATE KEY-----', /secret-like/],
  ['-----BEGIN PRIVATE KEY-----', /secret-like/],
] as const)
  test(`a pet says ${JSON.stringify(line).slice(0, 40)}`, () => {
    if (typeof verdict === 'string') assert.equal(validateSayMessage(line), verdict);
    else assert.throws(() => validateSayMessage(line), { code: 'invalid_params', message: verdict });
  });

test('a reaction is one of the known words, in lower case', () => {
  assert.equal(validateReaction('testing'), 'testing');
  for (const value of ['Testing', 'dance', '', undefined, ['testing']])
    assert.throws(() => validateReaction(value), { message: 'Invalid pet reaction.' });
});
