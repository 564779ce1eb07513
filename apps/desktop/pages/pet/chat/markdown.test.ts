/*
 * Compares the markup that `renderMarkdown` returns with an exact string, in one test for each row
 * of a table. A row holds the end of the test's name, the text as it was written and the HTML
 * expected from it. No row leaves anything behind for the next, so their order is free, and none
 * needs a page, for strings are compared with strings. A renamed class or another `<br>` fails
 * here, too.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { renderMarkdown } from './markdown';

// Text after a fence counts as language in two ways. With a line break behind it, the whole word
// goes, signs included, as in `c++` or `<s>`. Without one, only letters, digits, underscores and
// hyphens do: of "sh ls -l" the pattern takes "sh", and " ls -l" is trimmed to "ls -l".
for (const [what, written, shown] of [
  ['nothing', '', ''],
  ['stress', 'a **word** and *another* one', 'a <strong>word</strong> and <em>another</em> one'],
  [
    'code within stress',
    '**run `a*b*c`**',
    '<strong>run <code class="chat-code-inline">a*b*c</code></strong>',
  ],
  ['a sum', '2 * 3 * 4 = 24', '2 * 3 * 4 = 24'],
  [
    'a code block',
    'So:\n\n```js\n  a * b * c;\n- no list\n```\nDone',
    'So:<pre class="chat-code-block"><code>  a * b * c;\n- no list</code></pre>Done',
  ],
  [
    'a code block of one line, whose first word counts as its language',
    '```sh ls -l```',
    '<pre class="chat-code-block"><code>ls -l</code></pre>',
  ],
  ['a language with signs', '```c++\nint x;\n```', '<pre class="chat-code-block"><code>int x;</code></pre>'],
  ['a fence that stays open', '```js\nx', '```js<br>x'],
  [
    'a list between sentences',
    'First\n\n- one\n- *two*\n\nThen',
    'First<ul dir="auto"><li>one</li><li><em>two</em></li></ul>Then',
  ],
  ['a list with stars', '* one\n* two', '<ul dir="auto"><li>one</li><li>two</li></ul>'],
  [
    'a heading, a quotation and a link, in words',
    '## The **plan**\n> Be kind.\n\n---\nSee [the docs](https://a.example/b) or <https://a.example>',
    '<strong>The plan</strong><br>Be kind.<br><br>See the docs (https://a.example/b) or https://a.example',
  ],
  [
    'a table as a list',
    'Two:\n\n| Day | From | Room |\n|:---|:---:|---|\n| **Monday** | 10:00 | A\\|B |\n| Friday | 9:00 | |\n\nGood?',
    'Two:<ul dir="auto"><li><strong>Monday</strong>: From: 10:00 · Room: A|B</li><li><strong>Friday</strong>: From: 9:00</li></ul>Good?',
  ],
  [
    'what stands in code as it was written',
    '```sh\n# a comment\n[a](b)\n```',
    '<pre class="chat-code-block"><code># a comment\n[a](b)</code></pre>',
  ],
  ['an empty line', 'one\n\ntwo', 'one<br><br>two'],
  [
    'markup of its own, wherever it hides',
    '<b onclick="x()">**<i>** `<u>` \n- <a>\n```<s>\n</code><script>```',
    '&lt;b onclick=&quot;x()&quot;&gt;<strong>&lt;i&gt;</strong> <code class="chat-code-inline">&lt;u&gt;</code><ul dir="auto"><li>&lt;a&gt;</li></ul><pre class="chat-code-block"><code>&lt;/code&gt;&lt;script&gt;</code></pre>',
  ],
] as const)
  test(`an answer shows ${what}`, () => assert.equal(renderMarkdown(written), shown));
