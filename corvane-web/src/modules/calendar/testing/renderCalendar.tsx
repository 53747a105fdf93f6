import { connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { dayjs } from 'corvane-utils';
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { calendarTabs } from '../index.ts';

await Promise.all(calendarTabs.map((tab) => tab.preload()));

export const button = (name: string) => page.getByRole('button', { name, exact: true });
export const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];

/** The boxes in the grid whose text includes a subject. */
export const boxesOf = (subject: string) =>
  all('.vsg-event').filter((box) => box.textContent.includes(subject) && !box.closest('[inert]'));

/** The main window on its calendar tab. With `timeZone`, the account is in that zone and has no events. */
export async function renderCalendar({
  timeZone: accountZone,
  ...options
}: Parameters<typeof renderMainWindow>[0] & { timeZone?: string } = {}) {
  const backend = options.backend ?? (await connectTestBackend({ accounts: options.accounts }));
  if (accountZone) {
    await backend.control.setEvents({ email: sampleEmail, events: [] });
    const settings = { disableTimeZoneChangeReminder: true };
    await backend.requestAs(sampleEmail, 'SettingsV2UpdateSettings', { settings });
  }
  const window = await renderMainWindow({ url: '/calendar', ...options, backend });
  const { calendarSDK, globalConfigSDK } = window.sdk;
  if (accountZone) {
    unwrap(await globalConfigSDK.updateUserSettingAsync({ timeZoneIdV2: accountZone }));
  }
  await expect.element(page.getByRole('checkbox', { name: 'My calendar' })).toBeVisible();

  const timeZone = { timeZone: accountZone ?? 'UTC', utcOffsetMinutes: 0 };
  const at = (time: string) => dayjs.safeTz(time, timeZone).valueOf();
  return {
    ...window,
    at,
    /** Takes times in the account's zone. An event whose start has no time of day lasts all day. */
    async addEvent(subject: string, start: string, end: string) {
      const time = { startTimestamp: at(start), endTimestamp: at(end), allDay: !/:/.test(start) };
      const initialValue = { subject, body: '', ...time };
      const composer = calendarSDK.getComposeEventRM({ initialValue });
      unwrap(await composer.init({ timeZone }));
      unwrap(await composer.send());
    },
  };
}
