/*
 * Checks the exact FTS5 expression for keywords in several scripts, and the segmented fields that
 * a whole mail gives.
 */
import { expect, it } from 'vitest';
import { buildFtsKeywordExpression, segmentText, transformToSearchableMail } from './index.ts';

it.each([
  ['quarterly, rep!', '{subject body} : "quarterly rep"*', true],
  ['财务报告', '{subject body} : "财务 报告"*', true],
  ['การประชุมประจำเดือน', '{subject body} : "การ ประชุม ประจำ เดือน"*', true],
  ['会議の議事録', '{subject body} : "会議 の 議事 録"*', true],
  ['צה"ל', '{subject body} : "צה""ל"*', true],
  ['"*!', '{subject body} : ""*', false],
  ['ПОЛЁТ', '{subject body} : ("ПОЛЕТ"* OR "ПОЛЁТ"*)', true],
])('turns the keyword %s into %s', (keyword, expression, hasWords) => {
  expect(buildFtsKeywordExpression(keyword, ['subject', 'body'])).toEqual({ expression, hasWords });
});

// The joined text is far longer than the 1000 characters that the segmenter takes at once, so a
// cut inside a word would show up as an extra blank.
it('does not cut words of a long text', () => {
  const words = Array.from({ length: 2000 }, (_, index) => `word${index}`);
  expect(segmentText(words.join(', '))).toBe(words.join(' '));
});

it('segments each field of a mail and leaves out empty ones', () => {
  const searchable = transformToSearchableMail({
    id: 7,
    subject: '',
    fromName: 'Ann',
    toRecipients: [{ name: 'Bo, Jr', email: 'bo@x' }],
    attachments: [{ fileName: 'a' }, {}, { fileName: 'b' }],
    bodyHtml: '<h1>See</h1><a href="https://target.example">this</a><img alt="picture" src="x">',
    bodyPlain: 'ignored',
  });
  // `toEqual` ignores keys that are undefined, so the empty subject and the missing cc and bcc
  // need no mention. The address becomes "bo x" because "@" is no word.
  expect(searchable.value).toEqual({
    id: 7,
    from: 'Ann',
    to: 'Bo Jr bo x',
    attachmentNames: 'a b',
    body: 'See this',
  });
});
