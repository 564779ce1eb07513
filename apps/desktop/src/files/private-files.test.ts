import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isSystemFailure } from './private-files';

for (const [code, mayPass] of [
  ['ENOSPC', true],
  ['EAI_AGAIN', true],
  ['Unknown system error -122', true],
  ['UNKNOWN', true],
  ['ERR_INVALID_ARG_TYPE', false],
  ['picture_too_heavy', false],
] as const)
  test(`${code} ${mayPass ? 'may' : "won't"} pass`, () =>
    assert.equal(
      isSystemFailure(new Error('No luck', { cause: Object.assign(new Error(), { code }) })),
      mayPass,
    ));
