import { useReactiveValue } from 'corvane-component';
import { findAccessibilityFaults, renderFeature } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useCoreSDK } from '#web/hooks/index.ts';
import { EventCategoryTags } from './EventCategoryTags.tsx';
import { canEditEventReminder } from './eventReminder.ts';
import { useCalendarEventTagEnabled, useEventTagsUpdater } from './eventTags.ts';

const eventId = 'safety-committee';

it("changes an event's tags, leaves out a deleted one, and takes a failed change back", async () => {
  const reportUpdateError = vi.fn();
  function Tags() {
    const { calendarSDK } = useCoreSDK();
    const { detail } = useReactiveValue(calendarSDK.getEventDetailRM(eventId)).value;
    const tagIds = [...(detail?.tagIds ?? []), 'deleted'];
    const onChangeTagIds = useEventTagsUpdater({
      tagIds,
      reportUpdateError,
      updateEventTags: calendarSDK.updateEventTags,
      eventReference: calendarSDK.createCalendarEventReference(eventId, detail),
    });
    return (
      useCalendarEventTagEnabled() && (
        <EventCategoryTags tagIds={tagIds} onChangeTagIds={onChangeTagIds} />
      )
    );
  }
  const { backend, container } = await renderFeature(<Tags />);
  const remove = (name: string) => page.getByRole('button', { name: `Remove the tag “${name}”` });
  await remove('Safety').click();
  await page.getByRole('button', { name: 'Tags', exact: true }).click();
  await page.getByText('Customer').click();
  await userEvent.keyboard('{Escape}');
  const writes = async () =>
    (await backend.control.countRequests({})).CalendarGetCalendarEventDetail;
  await expect.poll(writes).toBeGreaterThan(2);
  await expect.element(remove('Safety')).not.toBeInTheDocument();
  expect(reportUpdateError).not.toHaveBeenCalled();

  await backend.control.failNext({ request: 'CalendarUpdateEventTags', failure: { status: 500 } });
  await remove('Customer').click();
  await expect.poll(() => reportUpdateError.mock.calls).toEqual([[]]);
  await expect.element(remove('Customer')).toBeVisible();
  expect(await findAccessibilityFaults(container)).toEqual([]);
});

it.each([
  [true, 'Cancelled', 'REQUEST', undefined, false],
  [true, 'Confirmed', 'REQUEST', undefined, true],
  [false, 'Confirmed', 'PUBLISH', undefined, true],
  [false, 'Confirmed', 'REQUEST', 'ACCEPTED', true],
  [false, 'Confirmed', 'REQUEST', 'TENTATIVE', false],
] as const)(
  'organizer %s, %s %s, response %s: may edit the reminder: %s',
  (isCurrentUserOrganizer, status, method, replyStatus, expected) => {
    const eventReference = { source: 'mms', detailKey: eventId } as const;
    const event = { enabled: true, isCurrent: true, isCurrentUserOrganizer, eventReference };
    expect(canEditEventReminder({ ...event, detail: { status, method, replyStatus } })).toBe(
      expected,
    );
  },
);
