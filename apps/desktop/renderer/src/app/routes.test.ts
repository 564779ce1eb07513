/*
 * Checks how a place to show is read from outside, in two ways. A query string is read leniently:
 * a detail that doesn't fit is dropped, and an unknown route ends at the dashboard. A pushed
 * target gets no such help, and one bad field refuses it whole.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isRouteTarget } from '../../../protocol/control-center-route';
import { readInitialRouteTarget } from './routes';

for (const [query, target] of [
  ['?route=pets&petId=fern', { route: 'pets', petId: 'fern' }],
  ['?route=pets&petId=Bad', { route: 'pets' }],
  ['?route=assistant&assistantTab=providers', { route: 'assistant', assistantTab: 'providers' }],
  ['?route=assistant&assistantTab=history', { route: 'assistant' }],
  ['?route=teams&invitation=broken', { route: 'teams', invitation: 'broken' }],
  ['?route=store&petId=fern', { route: 'dashboard' }],
  ['', { route: 'dashboard' }],
] as const)
  test(`the page opened with "${query}"`, () => assert.deepEqual(readInitialRouteTarget(query), target));

// The pair of 64 and 65 letters pins down the longest pet id. A `petId` of null isn't the same as
// none.
for (const [target, isTaken] of [
  [{ route: 'pets', petId: 'f'.repeat(64) }, true],
  [{ route: 'pets', petId: 'f'.repeat(65) }, false],
  [{ route: 'pets', petId: null }, false],
  [{ route: 'settings', petId: 'fern' }, false],
  [{ route: 'assistant', assistantTab: 'providers' }, true],
  [{ route: 'assistant', assistantTab: 'chat' }, false],
  ['pets', false],
] as const)
  test(`a pushed target ${JSON.stringify(target).slice(0, 60)} ${isTaken ? 'is taken' : 'is refused whole'}`, () =>
    assert.equal(isRouteTarget(target), isTaken));
