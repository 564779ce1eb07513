/*
 * Checks which voice reads a text, above all where scripts mix: 13 Latin letters count as 4⅓ and
 * lose to 8 Japanese characters, but 17 count as 5⅔ and win over 4 Hebrew ones.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { languageOfText } from './language-of-text';

for (const [text, own, language] of [
  ['Good morning.', 'en', 'en'],
  ['Buenos días.', 'es-419', 'es-419'],
  ['All tests pass.', 'ja', 'en'],
  ['שלום, מה שלומך?', 'en', 'he'],
  ['الطقس جميل اليوم', 'fr', 'ar'],
  ['GitHubのActionsが失敗しました。', 'en', 'ja'],
  ['今天天气很好。', 'en', 'zh'],
  ['晴天', 'ja', 'ja'],
  ['오늘 날씨가 좋습니다.', 'pt-BR', 'ko'],
  ['In Hebrew, people say “שלום”.', 'en', 'en'],
  ['42', 'ko', 'ko'],
] as const)
  test(`${text} is read to somebody who uses ${own} by a voice for ${language}`, () =>
    assert.equal(languageOfText(text, own), language));
