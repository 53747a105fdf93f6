/*
 * Runs the readers of model output on text cut off at awkward places: the partial JSON reader on a
 * table of documents, the fence stripper, the digest handler on each prefix of one digest, and the
 * tag parser on unusable input. The table pins what the low-level reader returns by itself, while
 * the digest tests go through the handler, which trims open escapes before it calls that reader.
 */
import { expect, it } from 'vitest';
import { parseMailAiAdditionalTags } from './additionalTags.ts';
import { createConversationDigestMessageHandler } from './conversationDigest.ts';
import { type ObjectSchema, parsePartialJson, stripCodeBlockMarkers } from './partialJson.ts';

const behavior = { partial: true };
/**
 * The name text occurs at the top, in inner and in rows, so a lookup that ignored nesting would
 * return the wrong value.
 */
const schema: ObjectSchema = {
  type: 'object',
  behavior,
  properties: {
    text: { type: 'string', behavior },
    whole: { type: 'string', behavior: { partial: false } },
    count: { type: 'number', behavior },
    isDone: { type: 'boolean', behavior },
    names: { type: 'array', behavior, items: { type: 'string', behavior } },
    inner: { type: 'object', behavior, properties: { text: { type: 'string', behavior } } },
    rows: {
      type: 'array',
      behavior,
      items: {
        type: 'object',
        behavior,
        properties: { text: { type: 'string', behavior }, count: { type: 'number', behavior } },
      },
    },
  },
};

it.each([
  ['nothing before the brace', '  ', undefined],
  ['a half-written string', '{"text":"Dear Jo', { text: 'Dear Jo' }],
  ['a string that must be whole', '{"whole":"Dear Jo', {}],
  ['a cut escape', '{"text":"a\\', { text: 'a\\' }],
  ['a cut unicode escape', '{"text":"a\\u20', { text: 'au20' }],
  ['escapes', '{"text":"\\u2019\\n\\"}", "whole":"]"}', { text: '’\n"}', whole: ']' }],
  ['a field without its value', '{"text": ', {}],
  ['a number that may go on', '{"count":12', {}],
  ['primitives', '{"count":-1.5e2 ,"isDone":true}', { count: -150, isDone: true }],
  ['a word that only starts like a boolean', '{"isDone":trueish}', {}],
  ['strings without the empty one', '{"names":["a","","b', { names: ['a', 'b'] }],
  ['a closed empty list', '{"names":[],"rows":[', { names: [] }],
  [
    'a half-written row',
    '{"rows":[{"text":"}"},{"count":1,"text":"b',
    { rows: [{ text: '}' }, { count: 1, text: 'b' }] },
  ],
  [
    'a field of the same name deeper down',
    '{"inner":{"text":"in"},"rows":[{"text":"row"}]}',
    {
      inner: { text: 'in' },
      rows: [{ text: 'row' }],
    },
  ],
])('reads %s', (_name, document, expected) => {
  const result = parsePartialJson(document, schema);
  if (!expected) return expect(result).toBeUndefined();
  expect(result).toEqual(expected);
});

it('removes only the fences around a document', () => {
  // The backticks inside the string stay, as only the two ends are looked at. The next case keeps
  // JSON, because the language tag is matched in lower case.
  expect(stripCodeBlockMarkers('```json\n{"a":"```b"}\n```')).toBe('{"a":"```b"}');
  expect(stripCodeBlockMarkers('```JSON {}```')).toBe('JSON {}');
});

/**
 * The values hold what could mislead a scanner: quotes, a line break, braces, and a backslash
 * before a t that must not become a tab.
 */
const digest = {
  summary: 'Mei’s figures: "best" month\nso far {19,870}',
  conversations: [{ name: 'Mei', content: 'See \\table' }],
  todoItems: [{ content: 'Comment on them', dueDate: 'Thursday' }, { content: 'Reply' }],
};

it('grows steadily with each letter of a digest, and never fails', () => {
  // JSON.stringify leaves ’ as it is, so its six-character escape is put in to get prefixes that
  // end inside one.
  const document = JSON.stringify(digest, null, 1).replace('’', '\\u2019');
  const read = createConversationDigestMessageHandler();
  let summary = '';
  for (let length = 0; length <= document.length; length += 1) {
    const result = read(`\`\`\`json\n${document.slice(0, length)}`);
    if (result.isErr()) throw new Error(result.value.reason);
    const next = result.value.summary ?? '';
    // A character that is shown for a moment and then taken back would fail here.
    expect(next.startsWith(summary)).toBe(true);
    expect(digest.summary.startsWith(next)).toBe(true);
    summary = next;
  }
  expect(read(`\`\`\`json\n${document}\n\`\`\``).value).toEqual(digest);
  // The null fails the strict shape, so the partial reader takes over, finds no bracket for
  // conversations and leaves it out. The handler then drops the empty summary and fills in the
  // empty list.
  expect(read('{"summary":"","conversations":null,"todoItems":[{"content":"x"}]}').value).toEqual({
    conversations: [],
    todoItems: [{ content: 'x' }],
  });
  expect(read('Sorry, I can not do that.').value).toEqual({ conversations: [], todoItems: [] });
});

it('reads the additional tags of a mail', () => {
  expect(parseMailAiAdditionalTags('["urgent","other",7]')).toEqual({ urgent: true });
  expect(['{"urgent":true}', '[', '', undefined].map(parseMailAiAdditionalTags)).toEqual([
    {},
    {},
    {},
    {},
  ]);
});
