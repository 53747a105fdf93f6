/*
 * Lists the reminders of a mailbox that are due soon, and dismisses or postpones them. The list is
 * worked out afresh from the stored events on each call, so what a client has handled must be
 * written back to the event. Both changing handlers do that through `handleReminder` and then
 * `writeEvent`.
 */
import { z } from 'zod';
import { toEventId } from '../../calendar/CalendarView.ts';
import { writeEvent } from '../../calendar/eventChanges.ts';
import { byStart, listInstances } from '../../calendar/occurrences.ts';
import { handleReminder, notifyTimeOf } from '../../calendar/reminders.ts';
import { dayMs, spanOf } from '../../calendar/wallClock.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { type Handlers, jsonText } from '../Handler.ts';
import { calendarHandler, opTarget } from './calendarStore.ts';
import { requireOwnEvent } from './eventHandlers.ts';

/**
 * Instances are sought this far ahead because a reminder can come long before its event. One that
 * starts in 14 days with a reminder 13.5 days earlier is due in half a day.
 */
const longestLeadMs = 15 * dayMs;

export const reminderHandlers: Handlers = {
  // The reminders that are due within a day, of events that have not ended.
  CalendarGetNotifyList: calendarHandler({}, (_, { calendars, mailbox }) => {
    const { email } = mailbox.account;
    const now = Date.now();
    const dataList = calendars
      .eventsOf(email)
      .flatMap((event) => listInstances(event, { start: now, end: now + longestLeadMs }))
      .sort(byStart)
      .flatMap((instance) => {
        const notifyTime = notifyTimeOf(instance);
        // There is no lower bound: a reminder whose time has passed stays listed as long as its
        // event is.
        if (notifyTime === undefined || notifyTime > now + dayMs) return [];
        const { subject, location, time } = instance.content;
        const id = toEventId(email, instance.event, instance.recurrenceId);
        const { allDay, timeZone } = time;
        return { id, subject, location, notifyTime, ...spanOf(time), allDay, timeZone };
      });
    return { dataList };
  }),

  CalendarNotifyClearList: calendarHandler(
    { op: z.literal('clear_notify'), opTarget },
    ({ opTarget: { items } }, call) => {
      // Ids of events that are gone are skipped, as there is nothing left to dismiss. Postponing
      // refuses them instead.
      for (const id of items.filter((item) => call.mailbox.calendar.findEvent(item))) {
        const found = requireOwnEvent(call, id);
        // `null` stands for no further reminder time; the event is written only if
        // `handleReminder` reports success.
        if (handleReminder(found, null)) writeEvent(call, found.event);
      }
      return {};
    },
  ),

  CalendarNotifySuspendList: calendarHandler(
    {
      op: z.literal('suspend_notify'),
      opTarget,
      opContext: jsonText(z.object({ suspendTime: z.number().positive() })),
    },
    ({ opTarget: { items }, opContext: { suspendTime } }, call) => {
      for (const id of items) {
        const found = requireOwnEvent(call, id);
        // `suspendTime` is in seconds: 300 moves the reminder to 300,000 milliseconds from now.
        if (!handleReminder(found, Date.now() + suspendTime * 1000)) {
          throw new ServiceRefusal('calendar.reminderNotFound', 'This reminder no longer exists.');
        }
        writeEvent(call, found.event);
      }
      return {};
    },
  ),
};
