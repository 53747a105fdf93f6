import {
  colleagueEmail,
  initialized,
  sampleEmail,
  setUpCompose,
  unwrap,
} from 'corvane-testing/browser';
import { getReactiveValueUntil } from 'corvane-utils';
import { expect, it } from 'vitest';
import { SystemFolderIds } from '../../mail/constants/index.ts';

const labels = {
  from: 'From: ',
  subject: 'Subject: ',
  required: 'Required: ',
  optional: 'Optional: ',
  eventTime: 'When: ',
  eventLocation: 'Where: ',
  noSubject: '',
  noEventLocation: '',
  removePrefixList: [],
  forwardPrefix: 'Fw: ',
  replyPrefix: 'Re: ',
};
const mei = 'mei.tanaka@northmere.example';
const invitationId = 'quay-4-planning@northmere.example';

it('invites the recipient of a forwarded event, who gets its attachment', async () => {
  const { sdk, findMails, readAttachments } = await setUpCompose();
  const eventId = 'safety-committee';
  const detail = sdk.calendarSDK.getEventDetailRM(eventId);
  const mail = await initialized(sdk.calendarSDK.createComposeForwardEventRM({ eventId, labels }));
  expect(mail.value.mailData.body.content).toContain('Where: Harbour View');
  mail.setTo([{ email: colleagueEmail, name: 'Jonas' }]);
  unwrap(await mail.send());

  await getReactiveValueUntil(detail, (value) => value.detail?.optional.length === 1);
  const [received] = await findMails(SystemFolderIds.inbox, 'Fw: Safety committee', colleagueEmail);
  expect(received?.calendar?.method).toBe('REQUEST');
  expect(await readAttachments(received)).toEqual([
    ['Agenda.txt', expect.stringContaining('Near misses')],
  ]);
});

it('writes to the organizer or to everyone, and responds with a message', async () => {
  const { calendarSDK } = (await setUpCompose()).sdk;
  const recipients = async (sendToAllEventParticipants: boolean) => {
    const request = { eventId: invitationId, labels, sendToAllEventParticipants };
    const mail = await initialized(calendarSDK.createReplyToEventParticipantsRM(request));
    return mail.value.mailData.toRecipients.map(({ name }) => name);
  };
  expect(await recipients(false)).toEqual(['Jonas Adeyemi']);
  expect(await recipients(true)).toEqual(['Jonas Adeyemi', 'Mei Tanaka']);

  const request = { eventId: invitationId, labels, replyActionType: 'TENTATIVE' } as const;
  unwrap(await (await initialized(calendarSDK.createComposeReplyEventRM(request))).send());
  const event = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(invitationId));
  expect(event.replyStatus).toBe('TENTATIVE');
});

it.each([
  { name: 'an alias', organizer: 'operations@northmere.example', to: [colleagueEmail] },
  { name: "a colleague's name", organizer: mei, to: [mei, colleagueEmail] },
])('writes to the attendees of an event that was organized under $name', async (test) => {
  const { calendarSDK } = (await setUpCompose()).sdk;
  const initialValue = { subject: 'Dock tour', body: '' };
  const event = calendarSDK.getComposeEventRM({ initialValue });
  unwrap(await event.init());
  event.setRequiredParticipants([{ email: colleagueEmail, displayName: 'Jonas' }]);
  const sender = { email: sampleEmail, name: '' };
  event.setOrganizerAndSender({ organizer: { email: test.organizer }, sender });
  unwrap(await event.send());

  const request = { eventId: event.composeId, labels, sendToAllEventParticipants: false };
  const mail = await initialized(calendarSDK.createReplyToEventParticipantsRM(request));
  expect(mail.value.mailData.toRecipients.map(({ email }) => email)).toEqual(test.to);
});
