import 'dayjs/locale/de.js';
import 'dayjs/locale/es.js';
import 'dayjs/locale/fr.js';
import 'dayjs/locale/vi.js';
import 'dayjs/locale/zh-cn.js';
import { dayjs } from 'corvane-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { readTypedDay, readWholeDay } from './readTypedDay.ts';

it.each([
  ['en-US', '3/6/2031', '2031-03-06'],
  ['en-GB', '3/6/2031', '2031-06-03'],
  ['en-US', '15/10/2031', '2031-10-15'],
  ['en-US', '6.3.31', '2031-03-06'],
  ['en-US', 'Mar 6, 2031', '2031-03-06'],
  ['en-GB', '6 march 1985', '1985-03-06'],
  ['en-US', '2031-10-12(Friday)', '2031-10-12'],
  ['de', '3. März 2031', '2031-03-03'],
  ['fr', '3/6/2031', '2031-06-03'],
  ['es', '6 de marzo de 2031', '2031-03-06'],
  ['vi', 'T5, 03/06/2031', '2031-06-03'],
  ['zh-cn', '2031年3月6日', '2031-03-06'],
  ['zh-cn', '3/6/2031', '2031-03-06'],
  ['en-US', '2/30/2031', undefined],
  ['en-US', '3/6', undefined],
  ['en-US', '3/6/203', undefined],
  ['en-US', 'soon', undefined],
])('reads in %s: %s', (language, text, day) => {
  dayjs.locale(language.startsWith('en') ? 'en' : language);
  onTestFinished(() => void dayjs.locale('en'));
  vi.spyOn(navigator, 'languages', 'get').mockReturnValue([language]);
  expect(readTypedDay(text)?.format('YYYY-MM-DD')).toBe(day);
});

it.each(['2031-1', '2031-1-1', '3/6/20', '3/6/203', '2031-10-1(Friday)', 'T5, 1/10/2031'])(
  'waits for the rest of a text that may go on: %s',
  (text) => expect(readWholeDay(text)).toBeUndefined(),
);
