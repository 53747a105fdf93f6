/*
 * Renders the small card of a calendar event in two forms. The full card looks the event up by id,
 * shows a load state until a loaded value is there, and then hands that one value to the header,
 * the fields, the reply toolbar and the footer. The busy card gets its event and folder from the
 * caller and uses neither the detail hook nor the event commands. Both share the frame and the
 * header. The close callback goes to the detail hook and to the commands too, so a command that
 * succeeds also closes the card.
 */
import type { CalendarEvent, CalendarFolder } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { CorVaneIconButtonGroup, type IconButtonGroupItem } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  eventResponses,
  getDisplayEventSubject,
  isLoadedEvent,
  type LoadedEvent,
  useEventDetail,
  useEventReplyActionToolbarNode,
} from '#web/modules/invitation/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { EventField } from './EventField.tsx';
import { EventLoadState, StaleEventWarning } from './EventLoadState.tsx';
import { FolderField, MainFields, TimeField } from './eventFields.tsx';
import { Fields, Note, Subject, TextLink } from './eventLayout.ts';
import { getCloseCommand, useEventCommands } from './useEventCommands.tsx';

/**
 * The width includes the padding, which leaves 360px for content. A long event scrolls inside the
 * card instead of outgrowing the window: at a window height of 800px the card ends at 704px.
 */
const Card = styled.div`
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  gap: 12px;
  width: 392px;
  max-height: calc(100vh - 96px);
  overflow-y: auto;
  padding: 16px;
`;

/**
 * The clamp to three lines reaches the subject through the `h2` selector, so it depends on
 * `Subject` rendering an `h2` as a direct child. The full text stays available in that element's
 * `title`.
 */
const Header = styled.div`
  display: flex;
  align-items: flex-start;
  gap: 8px;

  > h2 {
    display: -webkit-box;
    overflow: hidden;
    -webkit-box-orient: vertical;
    -webkit-line-clamp: 3;
  }
`;

const Footer = styled.div`
  display: flex;
  justify-content: space-between;
  gap: 16px;
  padding-top: 12px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

function CardHeader({
  event,
  commands,
}: {
  event: CalendarEvent;
  /**
   * A command that isn't available is passed as undefined and filtered out here, so callers can
   * list the commands in order without conditions.
   */
  commands: (IconButtonGroupItem | undefined)[];
}) {
  const subject = getDisplayEventSubject(event, useTranslation().t);
  return (
    <Header>
      <Subject title={subject}>{subject}</Subject>
      <CorVaneIconButtonGroup
        buttonSize={24}
        style={{ marginInlineEnd: -8 }}
        items={commands.filter((command) => command !== undefined)}
      />
    </Header>
  );
}

function AttendeeSummary({ event: { required, optional } }: { event: CalendarEvent }) {
  const { t } = useTranslation();
  const attendees = [...required, ...optional];
  if (attendees.length === 0) return null;
  // A status that nobody has adds an empty array, which `flatMap` drops. With three attendees, two
  // of one listed status and one whose `partStat` matches none, the total says 3 and the note
  // holds a single entry with count 2.
  const responses = eventResponses.flatMap(({ status, name }) => {
    const count = attendees.filter(({ partStat }) => partStat === status).length;
    return count > 0 ? t(`calendar.reply.${name}.count`, { count }) : [];
  });
  const content = (
    <>
      {t('calendar.field.attendees.count', { count: attendees.length })}
      <Note>{responses.join(listSeparator())}</Note>
    </>
  );
  return <EventField title={t('calendar.field.attendees')} content={content} />;
}

interface EventCardProps {
  eventId: string;
  /**
   * Without it, `getCloseCommand` returns undefined and the header has no close button.
   */
  onClose?: () => void;
  onShowDetail: () => void;
}

function LoadedCard({
  event,
  reload,
  onClose,
  onShowDetail,
}: Omit<EventCardProps, 'eventId'> & { event: LoadedEvent; reload: () => void }) {
  const { t } = useTranslation();
  // `onClose` serves as `onDone` here. `ctxHolder` belongs to the question about a series' scope
  // and has to be rendered with the card.
  const { edit, cancelOrDelete, mailParticipants, ctxHolder } = useEventCommands(event, onClose);
  const replyNode = useEventReplyActionToolbarNode(event);
  const { detail } = event;
  return (
    <>
      <CardHeader event={detail} commands={[edit, cancelOrDelete, getCloseCommand(onClose, t)]} />
      <Fields>
        <StaleEventWarning error={event.error} reload={reload} />
        <MainFields event={event} />
        <AttendeeSummary event={detail} />
        <FolderField folder={event.folder} />
      </Fields>
      {replyNode}
      <Footer>
        <TextLink onClick={onShowDetail}>{t('calendar.event.show.detail')}</TextLink>
        {mailParticipants && (
          <TextLink onClick={() => mailParticipants(false)}>
            {t(`calendar.event.mail.${event.isCurrentUserOrganizer ? 'attendees' : 'organizer'}`)}
          </TextLink>
        )}
      </Footer>
      {ctxHolder}
    </>
  );
}

/** The content of the popover that a click on an event opens. */
export function EventCard({ eventId, ...props }: EventCardProps) {
  // `value` can hold an error in both branches. If the event counts as loaded, it stays on show
  // and `StaleEventWarning` reports the error above its fields; otherwise `EventLoadState` takes
  // the place of the whole content.
  const { value, reload } = useEventDetail(eventId, props.onClose);
  return (
    <Card>
      {isLoadedEvent(value) ? (
        <LoadedCard {...props} event={value} reload={reload} />
      ) : (
        <EventLoadState error={value?.error} reload={reload} />
      )}
    </Card>
  );
}

/** The card of an event whose calendar is shared as free/busy only, so that it has no detail. */
export function BusyTimeCard({
  event,
  folder,
  onClose,
}: {
  event: CalendarEvent;
  folder: CalendarFolder | undefined;
  onClose: () => void;
}) {
  const { t } = useTranslation();
  // The label for an empty subject goes into a copy of the event, so `CardHeader` needs no special
  // case and the caller's object stays as it was.
  const subject = event.subject || t('calendar.event.busy');
  return (
    <Card>
      <CardHeader event={{ ...event, subject }} commands={[getCloseCommand(onClose, t)]} />
      <Fields>
        <TimeField event={event} />
        <FolderField folder={folder} />
      </Fields>
      <Note>{t('calendar.event.busy.hint')}</Note>
    </Card>
  );
}
