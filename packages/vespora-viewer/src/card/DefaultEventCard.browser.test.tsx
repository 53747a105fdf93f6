/*
 * Drives the event card through the whole rendered viewer in a browser: a click on an event opens
 * the card, and the host's functions are stubs that record or reject calls. The first tests cover
 * responding, sharing and cancelling in the built-in card, and the last one puts a host's own card
 * in its place. The steps within a test build on each other, since each one starts from the card
 * that the previous one left.
 */
import { mouse } from 'corvane-testing/device';
import { useState } from 'react';
import { createPortal } from 'react-dom';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { EventInstance } from '../index.ts';
import { all, event, monthCell, renderViewer } from '../testing/renderViewer.tsx';

/**
 * A locator is looked up anew at each use, so this one serves before the card opens, while it is
 * open and after it has gone.
 */
const card = page.getByRole('dialog', { name: 'Event details' });
/**
 * Without `exact`, 'Accept' would match 'Accepted' too.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The defaults let the user respond: another sender, a right to operate and no answer yet. The
 * spread is shallow, so `acl: {}` in a test replaces the whole object and takes the right away.
 */
const invitation = (fields?: Partial<EventInstance>) =>
  event('Fair', '03-16', '03-17', {
    senderId: 'ingrid',
    selfStatus: 'notResponded',
    acl: { canOperate: true },
    ...fields,
  });
const respond = async ({ event: target }: { event: EventInstance }) => target;

it('shows a response at once but not a failed one, and closes on a click elsewhere', async () => {
  // Only the first call rejects. Later ones fall through to `respond`, so one open card goes
  // through a failure and then a success.
  const responseEvent = vi.fn(respond).mockRejectedValueOnce(new Error('Offline'));
  await renderViewer({ events: () => [invitation()], api: { responseEvent } });
  await button('Fair').click();
  await button('Decline').click();
  await expect.element(card.getByRole('alert')).toBeVisible();
  await button('Accept').click();
  await expect.element(button('Accepted')).toBeDisabled();
  await expect.element(button('Decline')).toBeEnabled();
  await mouse.click(monthCell(0, 0));
  await expect.element(card).not.toBeInTheDocument();
});

// The last two rows have the same sender and differ only in the attendees, which shows that being
// the sender doesn't rule out a response by itself.
it.each<[string, Partial<EventInstance>, boolean]>([
  ['a cancelled event', { status: 'cancelled' }, false],
  ['an event without the right', { acl: {} }, false],
  ["the user's personal event", { senderId: '123' }, false],
  ["the user's meeting", { senderId: '123', attendeeIds: ['123', 'ingrid'] }, true],
])('decides whether the user can respond to %s', async (_name, fields, isOffered) => {
  await renderViewer({ events: () => [invitation(fields)], api: { responseEvent: respond } });
  await button('Fair').click();
  await expect.element(card).toBeVisible();
  // `query()` gives null for a missing button instead of throwing, so one line checks both
  // outcomes. It doesn't wait, which is why the card has to be visible first.
  expect(button('Accept').query() !== null).toBe(isOffered);
});

it('shares and, after asking, cancels; a description can run no script', async () => {
  const [onShareEvent, deleteEvent] = [vi.fn(), vi.fn(respond)];
  await renderViewer({
    events: () => [
      invitation({
        senderId: '123',
        canDelete: true,
        description: '<b onclick="alert(1)">Agenda</b><script>alert(2)</script>',
        extension: { roomBookingId: '7' },
        meetingRoom: { roomName: 'Boardroom' },
      }),
    ],
    api: { deleteEvent },
    view: { onShareEvent },
  });
  await button('Fair').click();
  // The raw HTML shows that the bold tag survives while its `onclick` and the script element are
  // gone.
  expect(all('.union-event-card-content-row__text').map((cell) => cell.innerHTML)).toEqual([
    'Mar 16 Tuesday',
    'Boardroom',
    '<b>Agenda</b>',
  ]);
  await button('Share').hover();
  await button('Notify attendees').click();
  expect(onShareEvent).toHaveBeenCalledWith(expect.objectContaining({ id: 'Fair' }), 'receiver');

  await button('Cancel event').click();
  // The first click only opens the question. The request goes out once that is confirmed.
  expect(deleteEvent).not.toHaveBeenCalled();
  await page.getByText('Cancel event').last().click();
  await expect.element(card).not.toBeInTheDocument();
  expect(deleteEvent).toHaveBeenCalledOnce();
});

/**
 * Each step has its own key, so a click removes the very button that was clicked. From step 1 on,
 * the button also sits in the body, outside the card's DOM.
 */
function HostCard({ title }: { title: string }) {
  const [step, setStep] = useState(0);
  const next = (
    <button
      key={step}
      type="button"
      style={{ position: 'fixed', top: 0, zIndex: 20 }}
      onClick={() => setStep(step + 1)}
    >
      Step {step}
    </button>
  );
  return (
    <div style={{ width: 300, height: 300 }}>
      Card of {title}
      {step === 0 ? next : createPortal(next, document.body)}
    </div>
  );
}

it("keeps the host's card open through its own clicks, and works by keyboard", async () => {
  const onEventCardOpen = vi.fn();
  await renderViewer({
    events: () => [event('First', '03-01', '03-02'), event('Last', '04-03', '04-04')],
    view: {
      onEventCardOpen,
      eventCardRender: ({ eventInstance }) => <HostCard title={eventInstance.title} />,
    },
  });
  await button('First').click();
  await button('Step 0').click();
  await button('Step 1').click();
  await expect.element(button('Step 2')).toBeVisible();

  await button('Last').click();
  // 'Step 0' proves that the second event got a fresh `HostCard` and not the state of the first.
  await expect.element(card).toHaveTextContent('Card of LastStep 0');
  await expect.element(card).toBeInViewport({ ratio: 1 });
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Last')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(card).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(button('Step 0')).toHaveFocus();
  // Tabbing past the last control closes the card and gives the focus back to its event.
  await userEvent.keyboard('{Tab}');
  await expect.element(card).not.toBeInTheDocument();
  await expect.element(button('Last')).toHaveFocus();
  expect(onEventCardOpen.mock.calls.map(([opened]) => opened.event.id)).toEqual([
    'First',
    'Last',
    'Last',
  ]);
});
