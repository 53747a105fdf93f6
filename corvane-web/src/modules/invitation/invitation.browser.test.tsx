/*
 * Tests invitations in a browser, from the mail to the response, the event and the forwarded text.
 * Two tests render the main window and steer its test backend, to lose a confirmation or to let a
 * colleague send an invitation. The last one renders only the dialog with the options.
 */
import { NumericBoolean, QueryMimeItemsStorageTypes } from 'corvane-interface';
import { colleagueEmail, sampleEmail } from 'corvane-testing/browser';
import { renderFeature, renderMainWindow } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { RadioStyleSelectModal } from './RadioStyleSelectModal.tsx';

/**
 * Without exact, the name "Decline" would match the button "Declined" too.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

it("marks an invitation's conversation, responds from the mail and shows its event", async () => {
  const { backend, sdk } = await renderMainWindow();
  sdk.globalConfigSDK.updateUserSetting({ sessionMode: true });
  // Gives undefined until the list has loaded, so the test polls it before it uses the row.
  const findRow = () =>
    [...document.querySelectorAll('[data-session-id]')].find(({ textContent }) =>
      textContent.includes('Planning for quay 4'),
    );
  await expect.poll(findRow).toBeDefined();
  const row = page.elementLocator(findRow() as Element);
  await expect.element(row.getByRole('img', { name: 'Invitation' })).toBeInTheDocument();

  await row.click();
  // The service accepts the response, but its confirmation gets lost.
  await backend.control.failNext({ request: 'MMSSaveMimeItem', failure: 'badGateway' });
  // Keeps the request open, because the spinner appears only after a delay of 200 ms and a quick
  // answer would never show it.
  await backend.control.hold({ request: 'MMSSaveMimeItem' });
  const responses = page.getByRole('group', { name: 'Response' });
  await responses.getByRole('button', { name: 'Decline', exact: true }).click();
  await expect.element(responses.getByRole('button', { name: /loading.*Decline/ })).toBeVisible();
  await backend.control.release({ request: 'MMSSaveMimeItem' });
  await expect.element(button('Declined')).toHaveAttribute('aria-pressed', 'true');
  // Waits for the end of the sending. Before that, the missing error message on the next line
  // would prove nothing.
  await expect.element(responses).toHaveAttribute('aria-busy', 'false');
  expect(page.getByText(/response couldn't be sent/).query()).toBeNull();
  // The event's heading has to show the stored response as its prefix, although the request itself
  // reported a failure.
  await button('View event').click();
  await expect
    .element(page.getByRole('heading', { name: 'Declined: Planning for quay 4' }))
    .toBeVisible();
});

it('names the booked room of a meeting without another place, and passes it on with the date', async () => {
  const { backend } = await renderMainWindow();
  // Months count from 1 here: m: 3 is the March that the forwarded text must name.
  const day = { y: 2031, m: 3, d: 3, min: 0, sec: 0 };
  const time = { start: { ...day, hr: 9 }, end: { ...day, hr: 10 }, allDay: false };
  const itemData = {
    folderId: '1',
    method: 'REQUEST',
    subject: 'Tide review',
    time: { ...time, timeZone: { id: 'UTC', offset: 0 } },
    required: [{ email: sampleEmail }],
    meetingRoom: [{ email: 'room.harbour@northmere.example', displayName: 'Harbour View' }],
  };
  // The colleague saves the event in their own calendar and asks for a notification, which brings
  // the user the mail that is opened next.
  await backend.requestAs(colleagueEmail, 'CalendarSaveCalendarEvent', {
    storageOwner: colleagueEmail,
    storageType: QueryMimeItemsStorageTypes.Calendar,
    itemData: JSON.stringify(itemData),
    parameters: JSON.stringify({ needNotify: NumericBoolean.True }),
  });
  await page.getByText('Invitation: Tide review').first().click();
  await expect.element(page.getByText('Harbour View', { exact: true })).toBeVisible();
  await button('Forward').last().click();
  // The s flag lets the dot match line breaks, as time and location may stand on different lines.
  await expect
    .element(page.getByRole('textbox', { name: 'Message body' }))
    .toMatchTextContent(/Time: Monday, March 3, 2031 .*Location: Harbour View/s);
});

it('takes Enter for an answer unless it would destroy something', async () => {
  // The constant type keeps the two values as literals and the array as a tuple, which the options
  // of the dialog require.
  const options = [
    { value: 'current', label: 'This occurrence' },
    { value: 'all', label: 'The whole series' },
  ] as const;
  const [onEdit, onDelete] = [vi.fn(), vi.fn()];
  const { rerender } = await renderFeature(
    <RadioStyleSelectModal options={options} isDestructive onOk={onDelete} onCancel={vi.fn()} />,
  );
  await page.getByText('The whole series').click();
  await userEvent.keyboard('{Enter}');
  // The same component is rendered again, so it keeps "all" from the click above. The second Enter
  // therefore confirms "all" and not the default "current", while the first must have called
  // nothing.
  await rerender(<RadioStyleSelectModal options={options} onOk={onEdit} onCancel={vi.fn()} />);
  await userEvent.keyboard('{Enter}');
  expect(onEdit).toHaveBeenCalledExactlyOnceWith('all');
  expect(onDelete).not.toHaveBeenCalled();
});
