import { useComponentToImperativeAPI } from 'corvane-component';
import type { MeetingRoomCheckItem } from 'corvane-request-routes';
import { styled } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getEventTimeDescription } from '#web/modules/invitation/index.ts';

const Rooms = styled.ul`
  display: grid;
  gap: 8px;
  margin: 12px 0 0;
  padding: 0;
  list-style: none;

  div {
    color: ${({ theme }) => theme.colorTextSecondary};
  }
`;

interface FailedRooms {
  checkRoomInvalidResultItems: readonly MeetingRoomCheckItem[];
}

export function BookingRoomFailedModal({
  checkRoomInvalidResultItems,
  onCancel,
}: FailedRooms & { onCancel: () => void }) {
  const { t } = useTranslation();
  const zone = useTimeZone();

  function explain({ conflict }: MeetingRoomCheckItem) {
    if (!conflict) return t('meeting.room.booking.failed.unknown');
    const event = { ...conflict, isAllDay: false, userTimeZone: zone, eventTimeZone: zone };
    return t('meeting.room.booking.failed.taken', { time: getEventTimeDescription(event, t) });
  }

  return (
    <CorVaneModal
      open
      hideFooter
      size="S"
      titleOption={{ title: t('meeting.room.booking.failed.title'), closable: true }}
      onCancel={onCancel}
    >
      {t('meeting.room.booking.failed.hint')}
      <Rooms>
        {checkRoomInvalidResultItems.map((item) => (
          <li key={item.recipient.displayEmail}>
            <strong>{item.recipient.displayName || item.recipient.displayEmail}</strong>
            <div>{explain(item)}</div>
          </li>
        ))}
      </Rooms>
    </CorVaneModal>
  );
}

function AwaitedModal({ onFinish, ...rooms }: FailedRooms & { onFinish: () => void }) {
  return <BookingRoomFailedModal {...rooms} onCancel={() => onFinish()} />;
}

export function useBookingMeetingRoomFailedModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI<FailedRooms>(AwaitedModal);
  return { showFailedModal: show, contextHolder: ctxHolder };
}
