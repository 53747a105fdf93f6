/*
 * Shows what users set for themselves on an event, its reminder and its tags, and saves changes
 * through the calendar SDK. Both fields name the event by a reference made from its detail and
 * report a failed update as a message. The reminder has more steps: it may ask which part of a
 * series is meant, and it waits for the detail to settle after saving.
 */
import { createCalendarEventReference, isEventOccurrence } from 'corvane-core-sdk';
import { getReactiveValueUntil } from 'corvane-utils';
import { useCoreSDK, useSavedChoice, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type LoadedEvent,
  useSelectRecurrenceEventOperateOption,
} from '#web/modules/invitation/index.ts';
import { AlarmSelect, getAlarmText } from '../tags/AlarmSelect.tsx';
import { EventCategoryTags } from '../tags/EventCategoryTags.tsx';
import {
  canEditEventReminder,
  useEventReminderEditEnabled,
  useEventReminderUpdater,
} from '../tags/eventReminder.ts';
import { useCalendarEventTagEnabled, useEventTagsUpdater } from '../tags/eventTags.ts';
import { EventField } from './EventField.tsx';

export function ReminderField({ event }: { event: LoadedEvent }) {
  const { t } = useTranslation();
  const { updateEventReminders, getEventDetailRM } = useCoreSDK().calendarSDK;
  const { message } = useUserAgent();
  const scope = useSelectRecurrenceEventOperateOption();
  const { detail, isCurrentUserOrganizer } = event;
  const eventReference = createCalendarEventReference(detail.id, detail);
  // An event that carries an error may be out of date, so it is passed as not current.
  const isEditable = canEditEventReminder({
    enabled: useEventReminderEditEnabled(eventReference),
    isCurrent: !event.error,
    isCurrentUserOrganizer,
    eventReference,
    detail,
  });
  const update = useEventReminderUpdater({
    eventReference,
    updateCurrentAfterSeries: true,
    updateEventReminders,
    // For a series the update may succeed in part, which gets its own message.
    reportUpdateError: (partialSuccess) =>
      void message.error(t(`calendar.reminder.update.${partialSuccess ? 'partial' : 'failed'}`)),
  });

  async function change(minutes: number) {
    // Only an occurrence leads to the question about the scope. A whole series is updated with
    // "all", and a single event, having no rule, passes no scope.
    if (!isEventOccurrence(detail)) return update(minutes, detail.recurrenceRule && 'all');
    // If the question is dismissed there is no option, and the falsy result tells the caller that
    // nothing was saved.
    const { option } = await scope.select({ operateType: 'reminder' });
    return option && update(minutes, option);
  }

  const { reminder } = detail;
  // Any state other than "enabled" leaves the value undefined, which is not the same as 0 minutes
  // before the start.
  const saved = reminder.state === 'enabled' ? reminder.minutesBeforeStart : undefined;
  // The comparison with undefined lets a choice of 0 minutes through. After a successful update
  // the callback waits until the detail has stopped loading, so the save is finished only once the
  // model has settled.
  const [minutes, choose] = useSavedChoice(saved, async (chosen) => {
    if (chosen === undefined || !(await change(chosen))) return;
    await getReactiveValueUntil(getEventDetailRM(detail.id), ({ isLoading }) => !isLoading);
  });
  // An unknown reminder that can't be edited has nothing to tell. The return comes after all
  // hooks, as React needs the same hooks in each render.
  if (reminder.state === 'unknown' && !isEditable) return null;
  return (
    <>
      <EventField
        title={t('calendar.field.reminder')}
        style={{ alignItems: 'center' }}
        content={
          isEditable ? <AlarmSelect value={minutes} onChange={choose} /> : getAlarmText(minutes, t)
        }
      />
      {scope.contextHolder}
    </>
  );
}

export function TagsField({ event: { detail } }: { event: LoadedEvent }) {
  const { t } = useTranslation();
  const { updateEventTags } = useCoreSDK().calendarSDK;
  const { message } = useUserAgent();
  const update = useEventTagsUpdater({
    eventReference: createCalendarEventReference(detail.id, detail),
    tagIds: detail.tagIds,
    updateEventTags,
    reportUpdateError: () => void message.error(t('calendar.tags.update.failed')),
  });
  // This hook is the last one called, so returning here skips none.
  if (!useCalendarEventTagEnabled()) return null;
  return (
    <EventField
      title={t('mail.navigate.mail.tags')}
      content={<EventCategoryTags tagIds={detail.tagIds} onChangeTagIds={update} />}
    />
  );
}
