import { expect, it } from 'vitest';
import { joinSentences } from './strings.ts';

it.each([
  [
    ['Deleted 1 of 2 items.', undefined, 'The disk is full.'],
    'Deleted 1 of 2 items. The disk is full.',
  ],
  [
    ['2 件中 1 件を削除しました。', '元に戻せません。'],
    '2 件中 1 件を削除しました。元に戻せません。',
  ],
  [
    ['削除できなかった項目：Plan.txt', 'ディスクがいっぱいです。'],
    '削除できなかった項目：Plan.txt ディスクがいっぱいです。',
  ],
])('joins the sentences %j', (sentences, text) => {
  expect(joinSentences(...sentences)).toBe(text);
});
