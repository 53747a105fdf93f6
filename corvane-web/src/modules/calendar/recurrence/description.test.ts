/*
 * Checks the sentences for recurrence rules against the app's own English and Portuguese texts.
 * The cases share one start in Tokyo and overlay a partial rule on a base rule, so they list just
 * what they vary. English is compared as a whole sentence, Portuguese by the part before the first
 * comma.
 */
import type { RecurrenceRule } from 'corvane-core-sdk';
import i18next from 'i18next';
import { expect, it } from 'vitest';
import { en } from '#web/translations/en/index.ts';
import portuguese from '#web/translations/pt_BR.json' with { type: 'json' };
import { getRecurrenceDescription } from './description.ts';
import { toWeekdayList } from './weekdays.ts';

const t = await i18next.init({ lng: 'en', resources: { en: { translation: en } } });
const zone = { timeZone: 'Asia/Tokyo', utcOffsetMinutes: 540 };
/**
 * A Tuesday, which is why the empty rule below reads "Every Tuesday" and a yearly one "June 4".
 */
const startTimestamp = Date.parse('2024-06-04T09:05+09:00');
const rest = '09:05 – 10:30, from Jun 4, 2024';

// Some lists are out of order on purpose: 5, 1, 3 must read Monday, Wednesday and Friday. Month
// days 31 and -1 with position 1 must read as day 31 alone.
it.each<[Partial<RecurrenceRule>, string]>([
  [{}, `Every Tuesday, ${rest}`],
  [{ byWeekdayList: toWeekdayList([5, 4, 3, 2, 1]) }, `Every working day, ${rest}`],
  [
    { interval: 2, byWeekdayList: toWeekdayList([5, 1, 3]) },
    `Every 2 weeks on Monday, Wednesday and Friday, ${rest}`,
  ],
  [
    { interval: 2, byWeekdayList: toWeekdayList([0, 1, 2, 3, 4, 5, 6]) },
    `Every 2 weeks on every day, ${rest}`,
  ],
  [{ freq: 'YEARLY' }, `Every year on June 4, ${rest}`],
  [
    { freq: 'YEARLY', byMonthList: [2], byMonthDayList: [29] },
    `Every year on February 29, ${rest}`,
  ],
  [{ freq: 'DAILY', count: 3 }, 'Every day, 09:05 – 10:30, 3 times from Jun 4, 2024'],
  [{ freq: 'MONTHLY', byMonthDayList: [31, -1], bySetPos: [1] }, `Every month on day 31, ${rest}`],
  [
    {
      freq: 'MONTHLY',
      byWeekdayList: [
        { weekday: 1, nth: 1 },
        { weekday: 1, nth: -1 },
      ],
    },
    `Every month on the first Monday and the last Monday, ${rest}`,
  ],
  [
    {
      freq: 'YEARLY',
      bySetPos: [-1],
      byWeekdayList: toWeekdayList([0, 6]),
      until: Date.parse('2030-01-01T00:00+09:00'),
    },
    `Every year on the last weekend day of June, ${rest} until Jan 1, 2030`,
  ],
])('describes %j', (rule, expected) => {
  // The case is spread last so that its `freq` can replace the weekly default.
  const recurrenceRule = { freq: 'WEEKLY' as const, interval: 1, weekStart: 1, ...rule };
  // 85 minutes after 09:05 gives the 10:30 in `rest`.
  const time = { startTimestamp, endTimestamp: startTimestamp + 85 * 60_000, isAllDay: false };
  expect(getRecurrenceDescription({ ...time, recurrenceRule }, zone, t)).toBe(expected);
});

it('makes the position agree with its day in Portuguese', async () => {
  const resources = { pt_BR: { translation: portuguese } };
  // A separate instance leaves the language of the shared English one alone.
  const instance = i18next.createInstance();
  const translate = await instance.init({ lng: 'pt_BR', resources });
  // Tuesday takes the feminine "1ª" and Saturday the masculine "último", so one sentence covers
  // both forms.
  const byWeekdayList = [
    { weekday: 2, nth: 1 },
    { weekday: 6, nth: -1 },
  ];
  const describe = (rule: Partial<RecurrenceRule>) => {
    const recurrenceRule = { freq: 'MONTHLY' as const, interval: 1, weekStart: 1, ...rule };
    const time = { startTimestamp, endTimestamp: startTimestamp, isAllDay: true, recurrenceRule };
    return getRecurrenceDescription(time, zone, translate).split(',')[0];
  };
  expect(describe({ byWeekdayList })).toBe('Todo mês na 1ª terça-feira e no último sábado');
  expect(describe({ byWeekdayList: toWeekdayList([1, 2, 3, 4, 5]), bySetPos: [-1] })).toBe(
    'Todo mês no último dia útil',
  );
  expect(describe({ byMonthDayList: [-1] })).toBe('Todo mês no último dia');
});
