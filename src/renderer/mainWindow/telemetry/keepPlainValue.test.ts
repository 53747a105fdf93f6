/*
 * Checks which event fields get through: words and the plain entries of JSON records stay, while
 * ids, addresses, lists and broken JSON are dropped.
 */
import { expect, it } from 'vitest';
import { keepPlainValue } from './keepPlainValue.ts';

it.each([
  ['MailListGoToNextItem', 'MailListGoToNextItem'],
  ['mk3a9x-5f-0', undefined],
  ['ann@x.example', undefined],
  [
    '{"enabled":true,"itemCount":2,"operation":"add","tagIds":["1004"]}',
    '{"enabled":true,"itemCount":2,"operation":"add"}',
  ],
  ['{"repliedMailId":"mk3a9x-5f-0"}', undefined],
  ['{broken', undefined],
  [undefined, undefined],
])('keeps of %s what names nothing', (field, expected) => {
  expect(keepPlainValue(field)).toBe(expected);
});
