import { setDeviceClock } from 'corvane-testing/device';
import { renderFeature } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DateField } from './DateTimePicker.tsx';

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

it('offers “Today” only while it is the same day in both time zones', async () => {
  await setDeviceClock('Europe/Berlin', '2027-03-10T20:00');
  const renderIn = (timeZone: string) => (
    <DateField
      name="Day"
      value={Date.now()}
      timeZone={{ timeZone, utcOffsetMinutes: 0 }}
      onChange={vi.fn()}
    />
  );
  const { rerender } = await renderFeature(renderIn('Europe/Berlin'));
  await page.getByRole('textbox', { name: 'Day' }).click();
  await expect.element(page.getByText('Today')).toBeVisible();
  // There it is the 11th already.
  rerender(renderIn('Asia/Tokyo'));
  await expect.element(page.getByText('Today')).not.toBeInTheDocument();
});
