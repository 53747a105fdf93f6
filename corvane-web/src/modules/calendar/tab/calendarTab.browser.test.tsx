import { NumericBoolean, QueryMimeItemsStorageTypes } from 'corvane-interface';
import { colleagueEmail, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { mouse, pointIn, setDeviceClock } from 'corvane-testing/device';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { calendarTabConfig, composeCalendarEventTabConfig, openCalendarTab } from '../index.ts';
import { all, boxesOf, button, renderCalendar } from '../testing/renderCalendar.tsx';

const count = (subject: string) => expect.poll(() => boxesOf(subject).length);
const checkbox = (name: string) => page.getByRole('checkbox', { name });
const detail = () => page.getByRole('region', { name: 'Event details' });

async function openCard(subject: string, index = 0) {
  await expect.poll(() => boxesOf(subject).length).toBeGreaterThan(index);
  const find = () => boxesOf(subject)[index];
  find()?.scrollIntoView({ block: 'nearest' });
  // The card of another event follows the scrolling a frame later, and can cover this one until then.
  const isInFront = () => {
    const { x, y } = pointIn(find());
    return find()?.contains(document.elementFromPoint(x, y));
  };
  await expect.poll(isInFront).toBe(true);
  // A locator could not tell events apart that repeat with the same name and time.
  await mouse.click(pointIn(find()));
}

it('shows the selected calendars, and only the times of one shared as free/busy', async () => {
  await renderCalendar();
  await count('Choir').toBe(1);
  expect(await findAccessibilityFaults(document.body)).toEqual([]);
  await checkbox('Personal').click();
  await count('Choir').toBe(0);

  await checkbox('Mei Tanaka').click();
  await openCard('Busy');
  await expect.element(page.getByText(/only shows you when/)).toBeVisible();
  expect(boxesOf('Payment run')).toEqual([]);
});

it("doesn't mark a colleague's events as conflicts in the schedule", async () => {
  await renderCalendar();
  await checkbox('Jonas Adeyemi').click();
  await button('Schedule').click();
  // Few days may be left of this month.
  await button('Next month').click();
  const standUps = () => all('.schedule-row[title^="Operations stand-up"]');
  const colours = () => new Set(standUps().map((row) => row.getAttribute('style')));
  await expect.poll(() => colours().size).toBe(2);
  expect(standUps().at(-1)?.textContent).not.toContain('Conflict');
});

it('shows an event in the colour of its tag, and others in that of their calendar', async () => {
  const { sdk } = await renderCalendar();
  const { tags } = sdk.mailSDK.getNavigationRM().value;
  const colorOf = (subject: string) => () =>
    boxesOf(subject)[0]
      ?.closest<HTMLElement>('[style*="--vsg-event-color"]')
      ?.style.getPropertyValue('--vsg-event-color');
  const safety = tags.find(({ name }) => name === 'Safety');
  expect(safety?.color).toBeTruthy();
  await expect.poll(colorOf('Safety committee')).toBe(safety?.color);
  await expect.poll(colorOf('Choir')).toBe('rgba(155,89,208,1)');
});

it('creates, renames, recolours and deletes a calendar', async () => {
  const { sdk } = await renderCalendar();
  const choose = async (name: string, entry: string) => {
    await page.getByRole('listitem').filter({ hasText: name }).getByRole('button').click();
    await page.getByRole('menuitem', { name: entry, exact: false }).click();
  };
  await button('New calendar').click();
  await userEvent.keyboard('Tides{Enter}');
  await choose('Tides', 'Rename');
  await page.getByRole('textbox', { name: 'Name' }).fill('Locks');
  await userEvent.keyboard('{Enter}');
  await choose('Locks', 'Change colour');
  await page.getByRole('menuitem', { name: /^rgba/ }).click();
  await expect
    .poll(() => sdk.calendarSDK.getCalendarFolderRM().value.folders)
    .toContainEqual(expect.objectContaining({ name: 'Locks', color: '#979a9b' }));
  await choose('Locks', 'Delete');
  await button('Delete').click();
  await expect.element(checkbox('Locks')).not.toBeInTheDocument();
});

it('changes a response from the card, and can send it with a message', async () => {
  await renderCalendar();
  await openCard('Declined: Expenses tool');
  await expect.element(button('Declined')).toHaveAttribute('aria-pressed', 'true');
  expect(await findAccessibilityFaults(document.body)).toEqual([]);
  await button('Accept').click();
  await expect.element(button('Accepted')).toHaveAttribute('aria-pressed', 'true');
  await count('Declined: Expenses tool').toBe(0);
  await count('Expenses tool').toBe(1);

  await button('Respond with a message').click();
  await page.getByRole('menuitem', { name: /^Decline/ }).click();
  await expect
    .element(page.getByRole('textbox', { name: 'Subject' }))
    .toHaveValue('Declined: Expenses tool demonstration');
});

it('goes on with the response that is being written', async () => {
  await renderCalendar();
  const body = page.getByRole('textbox', { name: 'Message body' });
  async function decline() {
    openCalendarTab();
    await openCard('Declined: Expenses tool');
    await button('Respond with a message').click();
    await page.getByRole('menuitem', { name: /^Decline/ }).click();
    await expect.element(body).toHaveFocus();
  }
  await decline();
  await userEvent.keyboard('Sorry, ');
  await decline();
  await userEvent.keyboard('Clara');
  await expect.poll(() => body.element().textContent).toMatch(/^Sorry,\sClara/);
});

it('forwards an event as it is now, though an earlier forward is still open', async () => {
  await renderCalendar();
  const forward = async (name: string) => {
    openCalendarTab();
    await openCard(name);
    await button('Show details').click();
    await detail().getByRole('button', { name: 'Forward event' }).click();
    const subject = page.getByRole('textbox', { name: 'Subject' });
    await expect.element(subject).toHaveValue(`Fw: ${name}`);
  };
  await forward('Lunch with Omar');
  openCalendarTab();
  await openCard('Lunch with Omar');
  await button('Edit event').click();
  await page.getByRole('textbox', { name: 'Title' }).fill('Dinner with Omar');
  await button('Update').click();
  await forward('Dinner with Omar');
});

it('lets the last response count that is chosen while another one is being sent', async () => {
  const { backend } = await renderCalendar();
  await openCard('Declined: Expenses tool');
  await backend.control.hold({ request: 'MMSSaveMimeItem' });
  await button('Accept').click();
  await button('Tentative').click();
  // The name of a busy button says so.
  await page.getByRole('button', { name: /Tentative$/ }).click();
  await backend.control.release({ request: 'MMSSaveMimeItem' });
  await expect.element(button('Tentative')).toHaveAttribute('aria-pressed', 'true');
  const { MMSSaveMimeItem } = await backend.control.countRequests({});
  expect(MMSSaveMimeItem).toBe(2);
});

it('deletes one occurrence, then the series, and reports a failure', async () => {
  const { backend } = await renderCalendar();
  await count('Baltic feeder').toBe(2);
  await openCard('Baltic feeder');
  await expect.element(page.getByText(/^Every Monday and Thursday/)).toBeVisible();
  await backend.control.hold({ request: 'CalendarDeleteEvents' });
  await button('Delete event').click();
  await button('Delete').click();
  await expect.element(page.getByText('Delete event: working on it…')).toBeVisible();
  await backend.control.release({ request: 'CalendarDeleteEvents' });
  await count('Baltic feeder').toBe(1);
  await expect.poll(() => document.activeElement?.className).toContain('vsg-event');

  await openCard('Baltic feeder');
  await button('Show details').click();
  await expect.element(detail()).toHaveFocus();
  const deleteSeries = async () => {
    await detail().getByRole('button', { name: 'Delete event' }).click();
    await page.getByText('The whole series').click();
    await button('Delete').click();
  };
  await backend.control.failNext({ request: 'CalendarDeleteEvents', failure: { status: 500 } });
  await deleteSeries();
  await expect.element(page.getByText(/error code/)).toBeVisible();
  await deleteSeries();
  await expect.element(detail()).not.toBeInTheDocument();
  await expect.poll(() => document.activeElement?.className).toContain('vsg-event');
  await button('Month').click();
  await count('Choir').toBeGreaterThan(1);
  expect(boxesOf('Baltic feeder')).toEqual([]);
});

it('leaves the card of another event open when a deletion ends', async () => {
  const { backend } = await renderCalendar();
  await openCard('Baltic feeder');
  await backend.control.hold({ request: 'CalendarDeleteEvents' });
  await button('Delete event').click();
  await button('Delete').click();
  await expect.element(page.getByText('Delete event: working on it…')).toBeVisible();
  // On a busy machine, it takes a while to fade out, and covers the events.
  await expect.element(button('Delete')).not.toBeInTheDocument();
  await openCard('Expenses tool');
  await backend.control.release({ request: 'CalendarDeleteEvents' });
  await count('Baltic feeder').toBe(1);
  await expect.element(page.getByText('Delete event: working on it…')).not.toBeInTheDocument();
  await button('Accept').click();
  await expect.element(button('Accepted')).toHaveAttribute('aria-pressed', 'true');
});

it('keeps the card open when the user decides not to delete its event', async () => {
  await renderCalendar();
  await openCard('Expenses tool');
  await button('Delete event').click();
  await button('Keep').click();
  await expect.element(button('Keep')).not.toBeInTheDocument();
  await expect.element(button('Show details')).toBeVisible();
});

it("says that the organiser isn't told when an invitation is deleted, not declined", async () => {
  await renderCalendar({ accounts: [colleagueEmail] });
  const note = () => page.getByText(/undone\. The organiser isn't told\.$/);
  await openCard('Shift roster review');
  await button('Delete event').click();
  await expect.element(note()).toBeVisible();
  await button('Keep').click();
  await button('Decline').click();
  await expect.element(button('Declined')).toHaveAttribute('aria-pressed', 'true');
  await button('Delete event').click();
  await expect.element(page.getByText(/^The event is deleted.*undone\.$/)).toBeVisible();
  await button('Keep').click();
  await expect.element(button('Keep')).not.toBeInTheDocument();

  await openCard('One-to-one with Jonas');
  await button('Delete event').click();
  await expect.element(page.getByText(/^What.*The organiser isn't told\.$/)).toBeVisible();
});

it("shows another account's calendar, and closes a detail for another event's card", async () => {
  const accounts = [sampleEmail, colleagueEmail];
  const { tabController } = await renderCalendar({ accounts });
  await page.getByRole('combobox', { name: 'Account' }).click();
  await page.getByTitle(colleagueEmail).last().click();
  await openCard('Yard walk');
  await button('Show details').click();
  await expect.element(detail().getByText(colleagueEmail)).toBeVisible();
  expect(tabController.tabInfos.find(({ key }) => key.includes('calendar-main'))?.state).toEqual({
    eventId: expect.any(String),
    accountId: colleagueEmail,
  });
  expect(await findAccessibilityFaults(detail().element())).toEqual([]);

  await openCard('Yard walk', 1);
  await expect.element(detail()).not.toBeInTheDocument();
  await button('Show details').click();
  await button('Open in a new tab').click();
  await expect.element(page.getByRole('tab', { name: 'Yard walk', selected: true })).toBeVisible();
});

it("closes a colleague's event when its calendar is no longer shared", async () => {
  const { backend, sdk } = await renderCalendar();
  await checkbox('Jonas Adeyemi').click();
  await openCard('Yard walk');
  await button('Show details').click();
  await expect.element(detail().getByRole('heading', { name: 'Yard walk' })).toBeVisible();
  await backend.requestAs(colleagueEmail, 'CalendarFolderChangeShareTo', {
    storageOwner: colleagueEmail,
    storageType: QueryMimeItemsStorageTypes.Calendar,
    shareObject: '1',
    addresses: JSON.stringify([sampleEmail]),
    isClear: NumericBoolean.False,
    isShare: NumericBoolean.False,
    perm: '',
  });
  await sdk.calendarSDK.getCalendarFolderRM().reload({ isSilence: true });
  await expect.element(detail()).not.toBeInTheDocument();
});

it("opens an event from its card in the header's reminders", async () => {
  await renderCalendar();
  const subject = 'Berth planning for next week';
  await page.getByRole('button', { name: /^Reminders/ }).click();
  await page.getByRole('article', { name: subject }).getByRole('button', { name: 'Open' }).click();
  await expect.element(detail().getByRole('heading', { name: subject })).toBeVisible();
});

it('moves the grid to an event that is opened from elsewhere, but not to one opened in it', async () => {
  await renderCalendar();
  const eventId = 'crane-delivery';
  for (let time = 0; time < 2; time++) {
    for (let week = 0; week < 3; week++) await button('Next').click();
    await count('Crane delivery').toBe(0);
    openCalendarTab({ eventId });
    await count('Crane delivery').toBe(1);
    expect(boxesOf('Crane delivery')[0]?.className).toContain('vsg-selected');
  }
  await detail().getByRole('button', { name: 'Close' }).click();
  const selected = () => all('.mini-day.selected')[0]?.ariaLabel;
  const day = selected();
  await openCard('Operations stand-up', 3);
  await button('Show details').click();
  await expect
    .element(
      detail()
        .getByText(/Thursday|Thu,/)
        .first(),
    )
    .toBeVisible();
  expect(selected()).toBe(day);
});

it('stays on today when it is restored with the detail of an event', async () => {
  await renderCalendar();
  for (let week = 0; week < 3; week++) await button('Next').click();
  const day = () => all('.mini-day.selected')[0]?.ariaLabel;
  const shown = day();
  calendarTabConfig.showTab({ state: { eventId: 'crane-delivery' } });
  await expect.element(detail().getByRole('heading', { name: /^Crane delivery/ })).toBeVisible();
  expect(day()).toBe(shown);
});

it('marks the first occurrence of a series that is opened as a whole', async () => {
  await renderCalendar();
  openCalendarTab({ eventId: 'stand-up' });
  const selected = () => boxesOf('stand-up').map((box) => box.matches('.vsg-selected'));
  await expect.poll(selected).toContain(true);
  expect(selected()).toEqual(selected().map((_, index) => index === 0));
});

it('repeats a failed load until it succeeds', async () => {
  const backend = await connectTestBackend();
  await renderCalendar({ backend });
  await count('Choir').toBe(1);
  await button('Month').click();
  await backend.stopService();
  await button('Next').click();
  await expect.element(page.getByText("The events couldn't be loaded")).toBeVisible();
  await page.getByRole('alert').getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByText("The events couldn't be loaded")).toBeVisible();
  await backend.startService();
  await expect.poll(() => boxesOf('Choir').length).toBeGreaterThan(1);
  await expect.element(page.getByText("The events couldn't be loaded")).not.toBeInTheDocument();
});

it("shows the days and times of the account's zone on a device in another one", async () => {
  await setDeviceClock('America/New_York', '2027-03-10T11:20');
  const { addEvent, at } = await renderCalendar({ timeZone: 'Asia/Tokyo' });
  await addEvent('Holiday', '2027-03-10', '2027-03-10');
  await addEvent('Call', '2027-03-11 01:00', '2027-03-11 02:00');
  await count('Call').toBe(1);
  await count('Holiday').toBe(1);
  const isIn = (subject: string, weekday: number) => {
    const [box, column] = [boxesOf(subject)[0], all('.vsg-day-column')[weekday]];
    const { left = 0, right = 0 } = column?.getBoundingClientRect() ?? {};
    const middle = pointIn(box).x;
    return left < middle && middle < right;
  };
  expect([isIn('Holiday', 2), isIn('Call', 3)]).toEqual([true, true]);
  const gutter = all('[aria-hidden] > [data-zone]').map(
    (column) => column.children[11]?.textContent,
  );
  expect(gutter).toEqual(['11:00']);
  await openCard('Call');
  await expect.element(page.getByText('Thu, Mar 11, 2027, 01:00 – 02:00UTC+09:00')).toBeVisible();
  await userEvent.keyboard('{Escape}');

  await mouse.drag(
    pointIn(all('.vsg-day-column')[4], 0.5, 2.05 / 24),
    pointIn(all('.vsg-day-column')[4], 0.5, 2.8 / 24),
  );
  const composed = () =>
    composeCalendarEventTabConfig.findTabByProps(() => true)?.props.composeEventRM.value;
  await expect.poll(composed).toMatchObject({
    eventData: {
      allDay: false,
      startTimestamp: at('2027-03-12 02:00'),
      endTimestamp: at('2027-03-12 03:00'),
    },
  });
});

it("selects days of the account's zone in the month on a device in another one", async () => {
  await setDeviceClock('America/New_York', '2027-03-10T11:20');
  const { at } = await renderCalendar({ timeZone: 'Asia/Tokyo' });
  await button('Month').click();
  await expect.poll(() => all('.vsg-day-bg').length).toBeGreaterThan(27);
  const cell = (day: number) => pointIn(all('.vsg-day-bg')[day - 1], 0.5, 0.9);
  await mouse.drag(cell(16), cell(17), cell(18));
  await expect
    .poll(
      () => composeCalendarEventTabConfig.findTabByProps(() => true)?.props.composeEventRM.value,
    )
    .toMatchObject({
      eventData: {
        allDay: true,
        startTimestamp: at('2027-03-16 09:00'),
        endTimestamp: at('2027-03-18 10:00'),
      },
    });
});
