/*
 * Checks the corrected date names and the joined "e-mail" spellings. The locale imports register
 * what patchDateLocale changes; without them it would return early.
 */
import dayjs from 'dayjs';
import 'dayjs/locale/pt.js';
import 'dayjs/locale/ru.js';
import 'dayjs/locale/tr.js';
import 'dayjs/locale/zh-hk.js';
import { expect, it } from 'vitest';
import { convertLangToDateLocale, patchDateLocale } from './dateLocale.ts';
import { keepEmailTogether } from './keepEmailTogether.ts';

it.each([
  ['pt_PT', 'Seg 28 Dez'],
  ['ru_RU', 'пн 28 дек.'],
  ['tr_TR', 'Pzt 28 Ara'],
  ['zh_HK', '星期一 28 12月'],
])('has the usual short date names of %s', (lang, text) => {
  patchDateLocale(lang);
  const day = dayjs('2026-12-28').locale(convertLangToDateLocale(lang));
  expect(day.format('ddd D MMM')).toBe(text);
});

it('joins the parts of "e-mail" in all but short texts', () => {
  const sentence = 'Yalnızca bu e-postayı bekliyorsanız devam edin.';
  // The column title has 14 characters, under the limit of 20; the last key is exempt by name.
  // Only the 47-character sentence changes.
  const texts = { column: 'E-posta adresi', sentence, 'setting.autoReply.defaultText': sentence };
  expect(keepEmailTogether(texts)).toEqual({
    ...texts,
    sentence: sentence.replace('e-', 'e-\u2060'),
  });
});
