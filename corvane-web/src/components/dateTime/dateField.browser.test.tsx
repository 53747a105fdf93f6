import type { MailListQueryDateRange } from 'corvane-core-sdk';
import { setDeviceClock } from 'corvane-testing/device';
import { renderFeature } from 'corvane-testing/feature';
import { dayjs } from 'corvane-utils';
import type { Dayjs } from 'dayjs';
import { useEffect, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { CorVaneModal } from '../index.ts';
import { DateRangeSelect } from './DateRangeSelect.tsx';
import { DateField } from './DateTimePicker.tsx';
import { DayPicker } from './DayPicker.tsx';

it('begins its weeks on the day that the user has chosen', async () => {
  const timeZone = { timeZone: 'UTC', utcOffsetMinutes: 0 };
  const { sdk } = await renderFeature(
    <DateField name="Day" value={0} timeZone={timeZone} onChange={vi.fn()} />,
  );
  await page.getByRole('textbox', { name: 'Day' }).click();
  const rows = page.getByRole('row');
  for (const [weekStart, weekdays, days] of [
    [6, 'SaSuMoTuWeThFr', '272829303112'],
    [0, 'SuMoTuWeThFrSa', '28293031123'],
    [1, 'MoTuWeThFrSaSu', '2930311234'],
  ] as const) {
    sdk.globalConfigSDK.updateUserSetting({ weekStart });
    await expect.element(rows.first()).toHaveTextContent(weekdays);
    await expect.element(rows.nth(1)).toHaveTextContent(days);
  }
});

it("marks and offers the zone's today, where the device has another day", async () => {
  await setDeviceClock('Europe/Berlin', '2027-03-10T20:00');
  const onChange = vi.fn();
  await renderFeature(
    <DateField
      name="Day"
      value={Date.parse('2027-03-20T09:30+09:00')}
      timeZone={{ timeZone: 'Asia/Tokyo', utcOffsetMinutes: 540 }}
      onChange={onChange}
    />,
  );
  await page.getByRole('textbox', { name: 'Day' }).click();
  const isMarked = (day: string) =>
    page
      .getByRole('cell', { name: day, exact: true })
      .first()
      .element()
      .className.includes('today');
  expect(['10', '11'].map(isMarked)).toEqual([false, true]);
  await page.getByText('Today').click();
  expect(onChange).toHaveBeenCalledWith(Date.parse('2027-03-11T09:30+09:00'));
});

it('has a typed date at the click that follows at once', async () => {
  const timeZone = { timeZone: 'UTC', utcOffsetMinutes: 0 };
  const onSave = vi.fn();
  function Form() {
    const [value, setValue] = useState(Date.parse('2031-10-04T09:30Z'));
    return (
      <>
        <DateField name="Day" value={value} timeZone={timeZone} onChange={setValue} />
        <button type="button" onClick={() => onSave(new Date(value).toISOString())}>
          Save
        </button>
      </>
    );
  }
  await renderFeature(<Form />);
  await page.getByRole('textbox', { name: 'Day' }).fill('2031-10-05');
  await page.getByRole('button', { name: 'Save' }).click();
  expect(onSave).toHaveBeenCalledWith('2031-10-05T09:30:00.000Z');
});

it.each([['2031-10-15'], ['3/6/2031'], ['October 15, 2031{Enter}'], ['15.10.31']])(
  'takes a day as users type it: %s',
  async (typed) => {
    const onChange = vi.fn();
    await renderFeature(
      <DateField
        name="Day"
        value={Date.UTC(2031, 9, 4)}
        timeZone={{ timeZone: 'UTC', utcOffsetMinutes: 0 }}
        onChange={onChange}
      />,
    );
    await page.getByRole('textbox', { name: 'Day' }).click();
    await userEvent.keyboard(`{Control>}a{/Control}${typed}{Tab}`);
    await expect
      .poll(() => onChange.mock.lastCall)
      .toEqual([typed === '3/6/2031' ? Date.UTC(2031, 2, 6) : Date.UTC(2031, 9, 15)]);
  },
);

it.each(['soon', '31/31/2031', '2031-10-01'])(
  'says that it refuses a text, and saves nothing by the same click: %s',
  async (typed) => {
    const timeZone = { timeZone: 'UTC', utcOffsetMinutes: 0 };
    const [value, min] = [Date.UTC(2031, 9, 10), Date.UTC(2031, 9, 5)];
    const onSave = vi.fn();
    await renderFeature(
      <CorVaneModal open onOk={onSave}>
        <DateField name="Day" value={value} min={min} timeZone={timeZone} onChange={vi.fn()} />
      </CorVaneModal>,
    );
    const day = page.getByRole('textbox', { name: 'Day' });
    await day.fill(typed);
    await page.getByRole('button', { name: 'OK' }).click();
    await expect.element(page.getByText(`“${typed}” can't be used here`)).toBeVisible();
    await expect.element(day).toHaveValue('2031-10-10(Friday)');
    await expect.element(day).not.toHaveAttribute('aria-invalid', 'true');
    expect(onSave).not.toHaveBeenCalled();
    await page.getByRole('button', { name: 'OK' }).click();
    expect(onSave).toHaveBeenCalledOnce();
  },
);

it('has today at the click that follows at once, typed into an empty field', async () => {
  const onSave = vi.fn();
  function Form() {
    const [day, setDay] = useState<Dayjs | null>();
    return (
      <>
        <DayPicker aria-label="Day" value={day} onChange={setDay} />
        <button type="button" onClick={() => onSave(day?.format('YYYY-MM-DD'))}>
          Save
        </button>
      </>
    );
  }
  await renderFeature(<Form />);
  const today = dayjs().format('YYYY-MM-DD');
  await page.getByRole('textbox', { name: 'Day' }).fill(today);
  await page.getByRole('button', { name: 'Save' }).click();
  expect(onSave).toHaveBeenCalledWith(today);
});

function SearchForm({
  onSearch,
}: {
  onSearch: (value: MailListQueryDateRange | undefined) => void;
}) {
  const [value, setValue] = useState<MailListQueryDateRange | undefined>({
    start: { y: 2031, m: 10, d: 10 },
    end: { y: 2031, m: 10, d: 20 },
  });
  return (
    <>
      <DateRangeSelect value={value} onChange={setValue} />
      <button type="button" onClick={() => onSearch(value)}>
        Search
      </button>
    </>
  );
}

it('takes a later range from its calendar, and none that is called off', async () => {
  const onSearch = vi.fn();
  await renderFeature(<SearchForm onSearch={onSearch} />);
  const first = page.getByRole('textbox').first();
  const choose = (day: number) => page.getByTitle(`2031-10-${day}`).first().click();
  const search = page.getByRole('button', { name: 'Search' });
  await first.click();
  await choose(12);
  await userEvent.keyboard('{Escape}');
  await search.click();
  await first.click();
  await choose(25);
  await choose(28);
  await search.click();
  const toRange = (start: number, end: number) => ({
    start: { y: 2031, m: 10, d: start },
    end: { y: 2031, m: 10, d: end },
  });
  expect(onSearch.mock.calls).toEqual([[toRange(10, 20)], [toRange(25, 28)]]);
});

it('has the typed days of a range at the click that follows at once', async () => {
  const onSearch = vi.fn();
  await renderFeature(<SearchForm onSearch={onSearch} />);
  const [first, last] = [0, 1].map((index) => page.getByRole('textbox').nth(index));
  for (const [typed, start, end] of [
    [{ first: 2 }, 2, 20],
    [{ last: 25 }, 2, 25],
    [{ first: 28 }, 25, 28],
    [{ first: 11, last: 12 }, 11, 12],
  ] as const) {
    if ('first' in typed) await first?.fill(`2031-10-${String(typed.first).padStart(2, '0')}`);
    if ('last' in typed) await last?.fill(`2031-10-${typed.last}`);
    await page.getByRole('button', { name: 'Search' }).click();
    expect(onSearch).toHaveBeenLastCalledWith({
      start: { y: 2031, m: 10, d: start },
      end: { y: 2031, m: 10, d: end },
    });
  }
});

it('keeps a typed date while the form around it renders again', async () => {
  const timeZone = { timeZone: 'UTC', utcOffsetMinutes: 0 };
  const at = (day: string) => Date.parse(`${day}T09:30Z`);
  let renderAgain: (() => void) | undefined;
  function Form() {
    const [value, setValue] = useState(at('2031-10-04'));
    const [renders, setRenders] = useState(0);
    useEffect(() => {
      renderAgain = () => setRenders((count) => count + 1);
    }, []);
    return (
      <>
        <DateField name="Day" value={value} timeZone={timeZone} onChange={setValue} />
        <p>Renders: {renders}</p>
      </>
    );
  }
  await renderFeature(<Form />);
  const day = page.getByRole('textbox', { name: 'Day' });
  await day.fill('2031-10-05');
  renderAgain?.();
  await expect.element(page.getByText('Renders: 1')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(day).toHaveValue('2031-10-05(Sunday)');
});
