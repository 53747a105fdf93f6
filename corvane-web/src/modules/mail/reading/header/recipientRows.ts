import type { IUserProfile, MailDetail, MailEventPerson } from 'corvane-core-sdk';
import type { ParseKeys } from 'i18next';

export type Mailbox = Pick<IUserProfile, 'displayName' | 'displayEmail'>;

export interface RecipientRow {
  key: string;
  labelKey: ParseKeys;
  users: readonly Mailbox[];
}

type AddressedMail = Pick<MailDetail, 'to' | 'cc' | 'bcc' | 'separatedSend' | 'calendar'>;

const toMailboxes = (people: readonly MailEventPerson[]) =>
  people.map(({ displayName, email }) => ({ displayName, displayEmail: email }));

export function getRecipientRows(mail: AddressedMail, isEventRequest: boolean): RecipientRow[] {
  const { to = [], cc = [], bcc = [], separatedSend } = mail;
  const event = mail.calendar?.event;
  const rows: RecipientRow[] = event
    ? [
        {
          key: 'requiredParticipants',
          labelKey: 'label.colon.required',
          users: toMailboxes(event.required),
        },
        {
          key: 'optionalParticipants',
          labelKey: 'label.colon.optional',
          users: toMailboxes(event.optional),
        },
        {
          key: 'meetingRoom',
          labelKey: 'label.colon.meeting.room',
          users: toMailboxes(event.meetingRoom),
        },
      ]
    : [
        { key: 'to', labelKey: separatedSend ? 'label.colon.spto' : 'label.colon.to', users: to },
        {
          key: 'cc',
          labelKey: isEventRequest ? 'label.colon.optional' : 'label.colon.cc',
          users: cc,
        },
        { key: 'bcc', labelKey: 'label.colon.bcc', users: bcc },
      ];
  return rows.filter(({ users }) => users.length > 0);
}
