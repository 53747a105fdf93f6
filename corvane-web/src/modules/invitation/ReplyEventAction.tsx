/*
 * Offers the responses to an invitation as buttons, sends the chosen one and marks the current
 * one. A press first settles which event or series it concerns and then puts the request in a
 * queue. After a success, or a failure behind which the response turns out to be stored, an event
 * on the global bus announces the change; other failures are shown to the user. The menu next to
 * the buttons settles the target in the same way, but hands the response over for a reply with a
 * message.
 */
import { CorVaneButton, Dropdown, IconButton, MoreIcon, useRunningFn } from 'corvane-component';
import type { CalendarEvent } from 'corvane-core-sdk';
import { type BasicError, mayHaveArrived } from 'corvane-err-utils';
import type { CalendarReplyEventActionType } from 'corvane-interface';
import { createSerialQueue } from 'corvane-utils';
import { useState } from 'react';
import { styled } from 'styled-components';
import { useApp, useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type EventResponse, eventResponses } from './replyIcons.tsx';
import { useSelectRecurrenceEventOperateOption } from './useSelectRecurrenceEventOperateOption.tsx';

/** A quick response shouldn't make the button flicker. */
const spinnerDelayMs = 200;

const Buttons = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;

  &&& > [aria-pressed='true'] {
    border-color: ${({ theme }) => theme.colorLinkPrimary};
    color: ${({ theme }) => theme.colorLinkPrimary};
    font-weight: 500;
  }
`;

/** Shows the user's response to an invitation and changes it. The organizer is told by mail. */
export function ReplyEventAction({
  eventId,
  currentReplyActionType,
  disableActions,
}: {
  eventId: string;
  currentReplyActionType: CalendarReplyEventActionType | undefined;
  disableActions: boolean;
}) {
  const { t } = useTranslation();
  const { calendarSDK, deps } = useCoreSDK();
  const { replyToEventWithMessage } = useApp().calendar;
  const scope = useSelectRecurrenceEventOperateOption();
  const showError = useShowError();

  // Without loaded details it uses the given id and asks nothing. Otherwise the target has an
  // eventId for a single event or occurrence, or a primaryId for a series. Cancelling gives
  // undefined, on which both callers stop.
  async function selectEventId() {
    const { detail } = calendarSDK.getEventDetailRM(eventId).value;
    if (!detail) return eventId;
    const target = await scope.selectTarget(detail, 'reply');
    return target?.eventId ?? target?.primaryId;
  }

  /** The connection may have broken after the service had accepted the response. */
  async function hasArrived(error: BasicError, id: string, { status }: EventResponse) {
    if (!mayHaveArrived(error)) return false;
    // Looks at the id that was answered, which may be the series and not the event shown. If the
    // reload fails too, the response counts as not arrived and the first error is shown.
    const model = calendarSDK.getEventDetailRM(id);
    const reloaded = await model.reload({ isSilence: true });
    return reloaded.isOk() && model.value.detail?.replyStatus === status;
  }

  // The function is passed without a call, so that React creates the queue with the state and
  // later renders reuse it. With a new queue for each render, an Accept and a Decline pressed soon
  // after it could overtake each other.
  const [inOrder] = useState(createSerialQueue);
  const [isSending, send] = useRunningFn((id: string, response: EventResponse) =>
    inOrder(async () => {
      const reply = { needNotify: true, replyActionType: response.status };
      const result = await calendarSDK.replyCalendarEvent(id, reply);
      if (result.isErr() && !(await hasArrived(result.value, id, response))) {
        // Leaves before the update below, since nothing has changed.
        return showError(result.value, 'calendar.reply.failed');
      }
      // The grid and the other occurrences show the response too, and shouldn't wait for the push.
      const update = { updateEventIds: [id], updatePrimaryEventIds: [id] };
      // The id can be that of an event or of a series, so it goes into both lists.
      deps.globalEventBus.emit('CalendarEventUpdate', update);
    }),
  );

  // Keeps its value after the request has ended, so it tells of a running one only together with
  // isSending. The entries of eventResponses are constants, which lets them be compared by
  // identity.
  const [chosen, setChosen] = useState<EventResponse>();

  // If Accept is running, a second Accept returns at once. A Decline differs from the chosen
  // response, so it takes over the spinner and is sent after the Accept.
  async function respond(response: EventResponse) {
    // An impatient second press sends nothing, but a change of mind does.
    if (isSending && response === chosen) return;
    const id = await selectEventId();
    if (!id) return;
    setChosen(response);
    await send(id, response);
  }

  async function respondWithMessage({ status }: EventResponse) {
    const id = await selectEventId();
    // Read once the question is answered, and from the event shown even if the user has picked the
    // whole series.
    const sequence = calendarSDK.getEventDetailRM(eventId).value.detail?.sequence;
    if (id) replyToEventWithMessage?.({ eventId: id, sequence, replyActionType: status });
  }

  const items = eventResponses.map((response) => ({
    key: response.name,
    label: t(`calendar.reply.${response.name}.message`),
    onClick: () => respondWithMessage(response),
  }));

  return (
    <Buttons role="group" aria-label={t('calendar.reply.label')} aria-busy={isSending}>
      {eventResponses.map((response) => {
        const isCurrent = response.status === currentReplyActionType;
        return (
          <CorVaneButton
            key={response.name}
            size="small"
            icon={response.icon}
            aria-pressed={isCurrent}
            disabled={disableActions}
            loading={isSending && response === chosen && { delay: spinnerDelayMs }}
            onClick={() => respond(response)}
          >
            {t(`calendar.reply.${response.name}${isCurrent ? '.done' : ''}`)}
          </CorVaneButton>
        );
      })}
      {!disableActions && replyToEventWithMessage && (
        <Dropdown trigger={['click']} menu={{ items }}>
          <IconButton size={24} title={t('calendar.reply.more')} icon={<MoreIcon size={16} />} />
        </Dropdown>
      )}
      {scope.contextHolder}
    </Buttons>
  );
}

/**
 * Gives undefined, not an element that renders nothing, so a caller can leave out its own wrapper
 * as well. With only canViewReplyStatus, the buttons appear disabled and still mark the response.
 */
export function useEventReplyActionToolbarNode({
  detail,
  canReply = false,
  canViewReplyStatus = false,
}: {
  detail?: Pick<CalendarEvent, 'id' | 'replyStatus'>;
  canReply?: boolean;
  canViewReplyStatus?: boolean;
}) {
  if (!detail?.id || !(canReply || canViewReplyStatus)) return undefined;
  return (
    <ReplyEventAction
      eventId={detail.id}
      currentReplyActionType={detail.replyStatus}
      disableActions={!canReply}
    />
  );
}
