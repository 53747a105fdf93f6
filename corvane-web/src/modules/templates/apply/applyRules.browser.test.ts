import type { TFunction } from 'i18next';
import { expect, it } from 'vitest';
import {
  hasContentToLose,
  mergeTemplateWithSignatureAndQuote,
  removeSignatureAndQuote,
} from './templateBody.ts';
import {
  applyTemplateToMailFields,
  type ComposeFields,
  describeLosses,
} from './useApplyTemplateToCompose.tsx';

const signature = '<div class="corvane-signature"><blockquote>Clara</blockquote></div>';
const quote = `<blockquote>Old ${signature}</blockquote>`;
const classQuote = '<div class="corvane-quote"><blockquote>Older</blockquote></div>';
const separator =
  '<div style="clear: both; color: red;"><span style="color: red"><br></span></div>';

it.each([
  ['typed text only', '<p>Typed</p>', ''],
  ['a reply', `<p>Typed</p>${quote}${signature}after`, separator + signature + quote],
  ['two signatures', `<div>${signature}${signature}</div>`, separator + signature + signature],
  ['a wrapped quote', classQuote, separator + classQuote],
  ['two kinds of quote', classQuote + quote, separator + quote],
])('merges a template into %s', (_, existingEditorContent, kept) => {
  const template = { templateContent: '<p>T</p>', editorFontStyle: { color: 'red' } };
  expect(mergeTemplateWithSignatureAndQuote({ ...template, existingEditorContent })).toBe(
    `<p>T</p>${kept}`,
  );
});

it.each([
  [`<div>&nbsp;<br></div>${signature}<p></p>${quote}`, false],
  [`<img src="a.png">${signature}`, true],
  [`${signature}<p>P.S.</p>${quote}`, true],
  [`<blockquote>My own</blockquote>${quote}`, true],
])('finds content to lose in %s: %s', (html, isLost) => {
  expect(hasContentToLose(html)).toBe(isLost);
});

it('cuts a body at its first signature, keeping the ancestors', () => {
  expect(removeSignatureAndQuote(`<div id="a">Hi${signature}x</div>y`)).toBe(
    '<div id="a">Hi</div>',
  );
});

const t = ((key: string, values: object | undefined) =>
  values ? `: ${Object.values(values).join(' > ')}` : key.replace(/^.*\./, '')) as TFunction;

const listOf = (...names: string[]) => names.map((name) => ({ email: `${name}@x.example`, name }));

it.each([
  [{ subject: 'New' }, [], ['setSubject']],
  [{ to: [], cc: listOf('Cy'), isSeparatedSend: false }, [], ['setCc']],
  [{ to: listOf('Bo'), isSeparatedSend: true }, ['to: Al > Bo'], ['setTo', 'setSeparatedSend']],
  [{ to: [{ email: 'AL@x.example', name: 'Albert' }] }, [], ['setTo']],
  [
    { to: [{ email: 'al@home.example', name: 'Al' }] },
    ['to: Al@x.example > al@home.example'],
    ['setTo'],
  ],
  [
    { bcc: listOf('A', 'B', 'C', 'D'), body: 'T' },
    ['bcc: Di > A, B, C, …', 'insert'],
    ['setBcc', 'setEditorContent'],
  ],
  [{ body: 'T' }, ['insert'], ['setEditorContent']],
])(
  'writes only what the template %j has, and tells what it replaces',
  (templateDetail, losses, expectedWrites) => {
    const writes: string[] = [];
    const note = (name: string) => () => writes.push(name);
    const fields: ComposeFields = {
      templateDetail,
      to: listOf('Al'),
      cc: [],
      bcc: listOf('Di'),
      subject: ' ',
      setTo: note('setTo'),
      setCc: note('setCc'),
      setBcc: note('setBcc'),
      setSubject: note('setSubject'),
      setSeparatedSend: note('setSeparatedSend'),
      setEditorContent: note('setEditorContent'),
      getEditorContent: () => 'Typed',
    };
    expect(describeLosses(fields, t)).toEqual(losses);
    applyTemplateToMailFields({ ...fields, editorFontStyle: undefined });
    expect(writes).toEqual(expectedWrites);
  },
);
