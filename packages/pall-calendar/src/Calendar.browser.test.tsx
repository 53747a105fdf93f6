/*
 * Renders the calendar in a real browser and compares the text that its views show, then calls its
 * date and format helpers directly. The calendar holds neither view nor date, so a small owner
 * keeps both in state and fixes the present at noon on Sunday, January 31, 2027. That day is the
 * last of its month, which makes the steps between views show how dates are carried over.
 */
import { KitThemeProvider } from 'corvane-component';
import { tokens } from 'corvane-design-tokens';
import { setDeviceClock } from 'corvane-testing/device';
import dayjs from 'dayjs';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Calendar, type CalendarProps, dates } from './index.ts';
import { propContracts } from './propContracts.ts';

const { Navigate, move } = Calendar;
const localizer = Calendar.localeDataLocalizer(dayjs);
/**
 * A text with a time but no zone is read as local time, so the expected hours hold in whatever
 * zone the tests run.
 */
const at = (text: string) => new Date(`2027-${text}`);
const textsOf = (selector: string) =>
  Array.from(document.querySelectorAll(selector), ({ textContent }) => textContent);

const booking = (name: string, from: string, to: string, room?: string) => ({
  name,
  from: at(from),
  to: at(to),
  resourceId: room,
});

/**
 * The date starts undefined, which makes the calendar fall back to `getNow`. The props are spread
 * last, so a test that passes `view` pins it, and the buttons can't change it.
 */
function Owner(props: Partial<CalendarProps<ReturnType<typeof booking>>>) {
  const [view, setView] = useState('month');
  const [date, setDate] = useState<Date>();
  return (
    <KitThemeProvider tokens={tokens}>
      <Calendar
        toolbar
        style={{ height: 600 }}
        events={[]}
        localizer={localizer}
        titleAccessor="name"
        startAccessor="from"
        endAccessor={({ to }) => to}
        getNow={() => at('01-31T12:00')}
        views={['month', 'work_week', 'day', 'agenda']}
        view={view}
        date={date}
        onView={setView}
        onNavigate={setDate}
        {...props}
      />
    </KitThemeProvider>
  );
}

it('steps each view by its own period from the present day', async () => {
  await render(<Owner length={3} />);
  const label = () => textsOf('.vsg-toolbar > span').join();
  const labels = [label()];
  for (const name of ['Next', 'Work week', 'Back', 'Agenda', 'Next', 'Today', 'Day']) {
    await page.getByRole('button', { name, exact: true }).click();
    labels.push(label());
  }
  // One date runs through all the views. Next moves January 31 to February 28, a Sunday, whose
  // work week is March 1 to 5. Back goes a week to February 21, where the agenda starts, and its
  // Next adds the length of 3 days.
  expect(labels).toEqual([
    'January 2027',
    'February 2027',
    'March 01 - 05',
    'February 22 - 26',
    '02/21/2027 — 02/24/2027',
    '02/24/2027 — 02/27/2027',
    '01/31/2027 — 02/03/2027',
    'Sunday Jan 31',
  ]);
});

it('lists exactly its length of days in the agenda, or says that there is nothing', async () => {
  const events = [
    booking('Too late', '02-02T00:00', '02-02T01:00'),
    booking('Night', '01-31T22:00', '02-01T02:00'),
    booking('Early', '01-31T08:00', '01-31T09:00'),
  ];
  const { rerender } = await render(<Owner view="agenda" length={2} events={events} />);
  // The cells of a row are joined without a gap. Two days cover January 31 and February 1, so the
  // event that starts at midnight on February 2 is left out, while the one across midnight is
  // listed under both days.
  expect(textsOf('tbody tr')).toEqual([
    'Sun Jan 318:00 AM — 9:00 AMEarly',
    '10:00 PM —Night',
    'Mon Feb 01— 2:00 AMNight',
  ]);
  await rerender(<Owner view="agenda" messages={{ noEventsInRange: 'Nothing' }} />);
  expect(textsOf('.vsg-agenda-view')).toEqual(['Nothing']);
});

it('gives each resource its own columns, limited to the hours asked for', async () => {
  await render(
    <Owner
      view="day"
      min={at('01-01T08:00')}
      max={at('01-01T12:00')}
      resources={[{ id: 'north' }, { id: 'south' }]}
      events={[
        booking('Tug', '01-31T09:00', '01-31T10:00', 'south'),
        booking('Evening', '01-31T19:00', '01-31T20:00', 'north'),
        booking('Nowhere', '01-31T09:00', '01-31T10:00'),
      ]}
    />,
  );
  // The north column is empty because its event lies after 12:00. The event without a resource
  // appears in neither column.
  expect(textsOf('.vsg-day-column')).toEqual(['', '9:00 AM — 10:00 AMTug']);
  expect(textsOf('.vsg-time-label')).toEqual(['', '9:00 AM', '10:00 AM', '11:00 AM']);
});

it('returns whole weeks of distinct days where the clocks skip midnight', async () => {
  await setDeviceClock('America/Santiago', '2027-09-05T12:00');
  const days = dates.visibleDays(new Date(), { firstOfWeek: () => 0 });
  // Midnight doesn't exist on September 5 there, so that day starts at 1:00. Adding 24 hours per
  // day, or insisting on hour 0, could repeat or skip a day.
  expect(days.slice(6, 9).map((day) => dayjs(day).format('D H'))).toEqual(['4 0', '5 1', '6 0']);
  expect(days).toHaveLength(35);
});

it('formats through any library that knows cultures', () => {
  // The formatter echoes what it is given, so the result shows which culture and pattern arrived.
  const cultures = Calendar.cultureLocalizer({
    format: (value, pattern, culture) => `${culture}:${pattern}:${value.getDate()}`,
    culture: () => undefined,
    findClosestCulture: (name) => (name === 'de' ? { calendar: { firstDay: 1 } } : undefined),
  });
  const range = { start: at('01-28T00:00'), end: at('02-03T00:00') };
  expect(cultures.format(range, 'dayRangeHeaderFormat', 'de')).toBe('de:MMM dd:28 - de:MMM dd:3');
  expect(['de', 'xx', undefined].map((name) => cultures.firstOfWeek(name))).toEqual([1, 0, 0]);
});

it('rejects views that it does not know', () => {
  const date = new Date();
  // Going to a given date needs no view, so an unknown name does no harm there; a step needs the
  // view's period and throws.
  expect(move('year', { action: Navigate.DATE, date })).toBe(date);
  expect(() => move('year', { action: Navigate.NEXT, date })).toThrow('year');
  const views = [{ month: false }, { year: () => null }, { year: true }, ['year']];
  expect(views.map(propContracts.views)).toEqual([true, true, false, false]);
});
