/*
 * Runs the event views in a real browser against a test backend, through the calendar's side panel
 * and the event's own tab. The tests cover joining, attachments, mail to participants, labels and
 * events that can't be loaded. They observe the results on the page or in the calls and requests
 * that the backend has counted.
 */
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { previewTabConfig } from '#web/service/tabs/index.ts';
import { openCalendarEventDetailTab, openCalendarTab } from '../index.ts';
import { button, renderCalendar } from '../testing/renderCalendar.tsx';
import './EventContent.tsx';

it('joins an online meeting, downloads an attachment and previews it in a tab', async () => {
  const { backend, sdk } = await renderCalendar({ url: '/calendar?eventId=crane-delivery' });
  await button('Join the meeting').click();
  // The address is looked up after the click, so the call arrives late and has to be polled for.
  await expect
    .poll(() => JSON.stringify(backend.callsOf('shell.openInBrowser')))
    .toContain('https://meet.');
  // This is the link in the location. Unlike the join button it asks first, and the second
  // recorded call comes only after "Open link".
  await page.getByRole('link', { name: /^https:\/\/meet\./ }).click();
  await button('Open link').click();
  await expect.poll(() => backend.callsOf('shell.openInBrowser')).toHaveLength(2);

  const eventId = 'safety-committee';
  openCalendarTab({ eventId });
  await button('1 attachment').click();
  await page.getByText('Agenda.txt').hover();
  await button('Download').click();
  await expect.poll(() => document.body.textContent).toContain('Saved “Agenda.txt”');

  // The attachment's id is read from the model that the page has already loaded. The empty default
  // only satisfies the types.
  const [attachment] = sdk.calendarSDK.getEventDetailRM(eventId).value.detail?.attachList ?? [];
  const { attachmentId = '' } = attachment ?? {};
  const attachmentSourceInfo = { type: 'event-detail', eventId, attachmentId } as const;
  // Opens the preview tab directly, with the same kind of source that `EventAttachments` builds in
  // `getTabSource`.
  previewTabConfig.openTab({ props: { attachmentSourceInfo } }).focus();
  await expect.element(page.getByRole('tab', { name: 'Agenda.txt', selected: true })).toBeVisible();
});

it('forwards a meeting, and writes to its participants', async () => {
  await renderCalendar({ url: '/calendar?eventId=crane-delivery' });
  const subject = () => page.getByRole('textbox', { name: 'Subject' });
  await page.getByRole('button', { name: /^Forward/ }).click();
  await expect.element(subject()).toHaveDisplayValue(/^Fw.*crane/i);

  // Returns to the event, since forwarding has led to the composer.
  openCalendarTab({ eventId: 'crane-delivery' });
  await button('Write to attendees').click();
  await page.getByRole('menuitem').first().click();
  await expect.element(subject()).toHaveDisplayValue(/^Re.*crane/i);
});

it('leaves the whole label of a field readable', async () => {
  await renderCalendar({ url: '/calendar?eventId=crane-delivery' });
  const field = page.getByRole('group', { name: 'Organiser' });
  await expect.element(field).toBeVisible();
  // Relies on `EventField` rendering the label first and the content second.
  const [label, content] = field.element().children;
  // A range measures the text itself. The label's box has a maximum width, so text spilling out of
  // it would not show in the box's own measurements.
  const text = document.createRange();
  text.selectNodeContents(label as Element);
  const end = content?.getBoundingClientRect().left;
  expect(text.getBoundingClientRect().right).toBeLessThanOrEqual(end ?? 0);
});

it('labels the attendees as the editor does', async () => {
  await renderCalendar({ url: '/calendar?eventId=crane-delivery' });
  const field = page.getByRole('group', { name: 'Attendees' });
  await expect.element(field.getByText('Greta Halvorsen')).toBeVisible();
});

it('says so when an event no longer exists', async () => {
  await renderCalendar({ url: '/calendar?eventId=gone' });
  const detail = page.getByRole('region', { name: 'Event details' });
  await expect.element(detail.getByRole('alert')).toBeVisible();
  // Closing has to work even though the event never loaded.
  await detail.getByRole('button', { name: 'Close' }).click();
  await expect.element(detail).not.toBeInTheDocument();
});

it('does not fetch an event over and over when it cannot be loaded', async () => {
  const { backend } = await renderCalendar();
  // A request that was never sent has no entry, which counts as 0.
  const countLoads = async () =>
    (await backend.control.countRequests({})).CalendarGetCalendarEventDetail ?? 0;
  openCalendarEventDetailTab({ eventId: 'gone' });
  await expect.element(page.getByRole('alert')).toBeVisible();
  const loads = await countLoads();
  // Twenty round trips to the backend give a loop of repeated loading time to show itself. The
  // count taken after the alert must still hold afterwards.
  for (let round = 0; round < 20; round++) await countLoads();
  expect(await countLoads()).toBe(loads);
});
