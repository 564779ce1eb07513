/*
 * Runs two tables through `readTime` and `readDate`, with one test for each row that is named
 * after what was typed. The third place of a date row, and the second of a time row, is the
 * expected text, or undefined where the input must be refused.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readDate, readTime } from './TimeField';

// `630` has too few digits for two hours and two minutes, so the pattern falls back to 6 and 30.
// `063` splits the same way into 0 and 63, and 63 minutes are refused.
for (const [typed, time] of [
  ['0630', '06:30'],
  ['6:30', '06:30'],
  ['630', '06:30'],
  [' 22.05 ', '22:05'],
  ['7', '07:00'],
  ['13h30', '13:30'],
  ['13 H', '13:00'],
  ['1:30 pm', '13:30'],
  ['12:05 a. m.', '00:05'],
  ['１９：３０', '19:30'],
  ['7時05分', '07:05'],
  ['13h70', undefined],
  ['13 pm', undefined],
  ['063', undefined],
  ['24:00', undefined],
  ['12:60', undefined],
  ['noon', undefined],
] as const)
  test(`"${typed}" is ${time ?? 'no time'}`, () => assert.equal(readTime(typed), time));

// Four digits in front mean year first in any locale; `27/1/3` has only two, so there the Chinese
// order decides and `20` is put before the year.
for (const [locale, typed, date] of [
  ['fr', '2027-01-31', '2027-01-31'],
  ['fr', '2027/2/3', '2027-02-03'],
  ['fr', '3/1/2027', '2027-01-03'],
  ['pt-BR', '03.01.27', '2027-01-03'],
  ['en', '3/1/2027', '2027-03-01'],
  ['ko', '2027. 1. 3.', '2027-01-03'],
  ['ja', '２０２７年1月3日', '2027-01-03'],
  ['zh-Hans', '27/1/3', '2027-01-03'],
  ['fr', '2027-02-31', undefined],
  ['fr', '3/1/202', undefined],
  ['fr', '2027-1', undefined],
  ['fr', 'demain', undefined],
] as const)
  test(`"${typed}" is ${date ?? 'no date'} in ${locale}`, () => assert.equal(readDate(typed, locale), date));
