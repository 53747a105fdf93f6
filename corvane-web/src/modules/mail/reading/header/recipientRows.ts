import type { MailDetail } from 'corvane-core-sdk';
import { type Person, participantToPerson, profileToPerson } from 'corvane-spec';
import type { ParseKeys } from 'i18next';

export interface RecipientRow {
  key: string;
  labelKey: ParseKeys;
  users: readonly Person[];
}

type AddressedMail = Pick<MailDetail, 'to' | 'cc' | 'bcc' | 'separatedSend' | 'calendar'>;

export function getRecipientRows(mail: AddressedMail, isEventRequest: boolean): RecipientRow[] {
  const { to = [], cc = [], bcc = [], separatedSend } = mail;
  const event = mail.calendar?.event;
  const rows: RecipientRow[] = event
    ? [
        {
          key: 'requiredParticipants',
          labelKey: 'label.colon.required',
          users: event.required.map(participantToPerson),
        },
        {
          key: 'optionalParticipants',
          labelKey: 'label.colon.optional',
          users: event.optional.map(participantToPerson),
        },
        {
          key: 'meetingRoom',
          labelKey: 'label.colon.meeting.room',
          users: event.meetingRoom.map(participantToPerson),
        },
      ]
    : [
        {
          key: 'to',
          labelKey: separatedSend ? 'label.colon.spto' : 'label.colon.to',
          users: to.map(profileToPerson),
        },
        {
          key: 'cc',
          labelKey: isEventRequest ? 'label.colon.optional' : 'label.colon.cc',
          users: cc.map(profileToPerson),
        },
        { key: 'bcc', labelKey: 'label.colon.bcc', users: bcc.map(profileToPerson) },
      ];
  return rows.filter(({ users }) => users.length > 0);
}
