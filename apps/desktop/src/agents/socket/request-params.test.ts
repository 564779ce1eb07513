/*
 * Drives the request checks through one table: a row pairs a check with an input and its outcome,
 * and the loop at the end makes each row a test of its own. An outcome that is a RegExp means the
 * check must throw; any other value, undefined included, must be what it returns. The rows share
 * no state, so their order is free and a new rule needs just a new row. Several rows sit at either
 * side of a limit, such as 120 and 121 characters for a lease id.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  validateClientPid,
  validateInstallLocalKind,
  validateInstallLocalPath,
  validateInstallPetId,
  validateLeaseId,
  validateMediaClickUrl,
  validateMediaDurationMs,
  validateMediaPath,
  validateOptionalLeaseId,
  validateRequestedPetId,
  validateSessionNonce,
  validateSpeaker,
} from './request-params';

/**
 * Padded with spaces it must come back trimmed; with a control character at its end, which trim()
 * leaves in place, it must be refused.
 */
const url = 'https://example.org/run/7';

/** `undefined` for a value that is dropped in silence, an error's words for one that is refused. */
const cases: (readonly [validate: (value: unknown) => unknown, value: unknown, answer: unknown])[] = [
  [validateInstallPetId, 'fern', 'fern'],
  [validateInstallPetId, '../fern', /Invalid pet id/],
  [validateLeaseId, 'a', 'a'],
  [validateLeaseId, undefined, /required/],
  [validateOptionalLeaseId, undefined, undefined],
  [validateOptionalLeaseId, 'x'.repeat(120), 'x'.repeat(120)],
  [validateOptionalLeaseId, 'x'.repeat(121), /Invalid lease id/],
  [validateOptionalLeaseId, '', /Invalid lease id/],
  [validateOptionalLeaseId, 'a\nb', /Invalid lease id/],
  [validateOptionalLeaseId, 7, /Invalid lease id/],
  [validateRequestedPetId, ' fern ', 'fern'],
  [validateRequestedPetId, ' ', undefined],
  [validateRequestedPetId, 'é'.repeat(64), 'é'.repeat(64)],
  [validateRequestedPetId, 'é'.repeat(65), /outside CLI bounds/],
  [validateRequestedPetId, 'a/b', /outside CLI bounds/],
  [validateRequestedPetId, 'a\\b', /outside CLI bounds/],
  [validateRequestedPetId, 'a\u0007b', /outside CLI bounds/],
  [validateRequestedPetId, 7, /must be a string/],
  [validateSessionNonce, ' one ', 'one'],
  [validateSessionNonce, 'x'.repeat(128), 'x'.repeat(128)],
  ...['', 'x'.repeat(129), 'a\nb', 7].map(value => [validateSessionNonce, value, undefined] as const),
  [validateClientPid, 7, 7],
  ...[0, -1, '7', undefined].map(value => [validateClientPid, value, undefined] as const),
  [validateSpeaker, { pid: 7, terminal: 0, more: 1 }, { pid: 7, terminal: 0 }],
  ...[7, { pid: 7 }, { pid: 0, terminal: 1 }].map(value => [validateSpeaker, value, undefined] as const),
  [validateInstallLocalPath, ' /a b/c.zip ', '/a b/c.zip'],
  [validateInstallLocalPath, '', /cannot be empty/],
  [validateInstallLocalPath, 'a/b', /must be absolute/],
  [validateInstallLocalPath, `/${'é'.repeat(1024)}`, /too long/],
  [validateInstallLocalPath, '/a\u001bb', /control characters/],
  [validateInstallLocalPath, 7, /must be a string/],
  [validateInstallLocalKind, 'zip', 'zip'],
  [validateInstallLocalKind, 'tar', /must be zip or folder/],
  [validateMediaPath, '/a/B.PNG', '/a/B.PNG'],
  [validateMediaPath, '/etc/passwd', /extension must be one of/],
  [validateMediaClickUrl, undefined, undefined],
  [validateMediaClickUrl, ` ${url} `, url],
  ...['', 'a b', 'x'.repeat(2049), `${url}\u0007`].map(
    value => [validateMediaClickUrl, value, /Click URL is invalid/] as const,
  ),
  [validateMediaClickUrl, '/run/7', /must be an absolute URL/],
  [validateMediaClickUrl, 7, /must be a string/],
  ...[
    'http://example.org',
    'file:///etc/passwd',
    'JavaScript:alert(1)',
    'data:text/html,x',
    'search-ms:x',
  ].map(value => [validateMediaClickUrl, value, /scheme is not allowed/] as const),
  [validateMediaDurationMs, undefined, undefined],
  [validateMediaDurationMs, 5000.4, 5000],
  ...[0, 1e9, Number.NaN, '5000'].map(
    value => [validateMediaDurationMs, value, /must be a number between/] as const,
  ),
];

// An arrow function takes the name of its constant, so validateClientPid shows up in its titles
// too. JSON.stringify answers undefined for undefined, hence the optional call, and the cut at 40
// keeps inputs of thousands of characters out of the titles.
for (const [validate, value, answer] of cases)
  test(`${validate.name}: ${JSON.stringify(value)?.slice(0, 40)}`, () => {
    // The code must match exactly, so a TypeError thrown by accident fails the row. The strict
    // import makes deepEqual strict as well: an extra key such as `more` in the speaker row would
    // fail.
    if (answer instanceof RegExp)
      assert.throws(() => validate(value), { code: 'invalid_params', message: answer });
    else assert.deepEqual(validate(value), answer);
  });
