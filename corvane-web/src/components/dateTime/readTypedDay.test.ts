import 'dayjs/locale/de.js';
import { dayjs } from 'corvane-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import {
  appLanguageResource,
  convertLangToDateLocale,
  patchDateLocale,
} from '#web/service/i18n/index.ts';
import { readTypedDay, readWholeDay } from './readTypedDay.ts';

const languages = Object.entries(appLanguageResource);
await Promise.all(languages.map(([, resource]) => resource.loadLocale()));
for (const [language] of languages) patchDateLocale(language);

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
  ['es', '6 mar 2031', '2031-03-06'],
  ['es', '7 oct 2031 mar.', '2031-10-07'],
  ['fr', '6 jui 2031', undefined],
  ['ru', '6 марта 2031 г.', '2031-03-06'],
  ['ru', 'март 6 2031', '2031-03-06'],
  ['ru', '6.3.31', '2031-03-06'],
  ['th', '6 มี.ค. 2031', '2031-03-06'],
  ['th', '6 มีนาคม 2031', '2031-03-06'],
  ['th', '6 มี.ค. 2569', '2026-03-06'],
  ['th', '6/3/69', undefined],
  ['vi', 'T5, 03/06/2031', '2031-06-03'],
  ['vi', '3 tháng 6 năm 2031', '2031-06-03'],
  ['zh-cn', '2031年3月6日', '2031-03-06'],
  ['zh-cn', '3/6/2031', '2031-03-06'],
  ['zh-cn', '31年3月6日', '2031-03-06'],
  ['ja', '26/10/07', '2026-10-07'],
  ['ko', '26.10.7.', '2026-10-07'],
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

it.each([
  ['3/6/55', '1955-03-06'],
  ['6 Mar 31', '2031-03-06'],
  ['3/7/31', '1931-03-07'],
  ['3/7/2031', '2031-03-07'],
])('reads a day of the past: %s', (text, day) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2031, 2, 6) });
  onTestFinished(() => void vi.useRealTimers());
  expect(readTypedDay(text, { isPast: true })?.format('YYYY-MM-DD')).toBe(day);
});

it.each(languages)(
  'reads the shown day after a change of its number: %s',
  async (language, resource) => {
    dayjs.locale(convertLangToDateLocale(language));
    onTestFinished(() => void dayjs.locale('en'));
    const format = (await resource.loadCatalogue())['datetime.format.ymdwd'];
    const wrong = Array.from({ length: 12 * 7 }, (_, index) => {
      const shown = dayjs(new Date(2026, index % 12, 13 + Math.floor(index / 12)));
      const typed = shown.format(format).replace(`${shown.date()}`, `${shown.date() + 9}`);
      const read = readTypedDay(typed);
      return read?.isSame(shown.add(9, 'day'), 'day')
        ? []
        : `${typed}: ${read?.format('YYYY-MM-DD')}`;
    });
    expect(wrong.flat()).toEqual([]);
  },
);

it.each(['2031-1', '2031-1-1', '3/6/20', '3/6/203', '2031-10-1(Friday)', 'T5, 1/10/2031'])(
  'waits for the rest of a text that may go on: %s',
  (text) => expect(readWholeDay(text)).toBeUndefined(),
);
