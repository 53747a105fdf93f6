import { NumericBoolean, QueryMimeItemsStorageTypes, sharedEventIdPrefix } from 'corvane-interface';
import {
  colleagueEmail,
  connectPageSdk,
  connectTestBackend,
  initialized,
  sampleEmail,
  unwrap,
} from 'corvane-testing/browser';
import { expect, it } from 'vitest';
import type { ComposeMailRmV2 } from './ComposeMailRmV2.ts';

const jonas = { email: colleagueEmail, name: 'Jonas Adeyemi' };
const labels = {
  from: 'From: ',
  to: 'To: ',
  cc: 'Cc: ',
  sendTime: 'Sent: ',
  subject: 'Subject: ',
  required: '',
  optional: '',
  eventTime: '',
  eventLocation: '',
  noEventLocation: '',
  noSubject: '',
  replyPrefix: '',
  forwardPrefix: '',
  confidentialPlaceholder: '',
  removePrefixList: [],
  formatTime: () => 'noon',
  describeMeeting: () => [],
};
const store = { storageOwner: colleagueEmail, storageType: QueryMimeItemsStorageTypes.Calendar };

/** Clara has a contract. What Jonas writes names it, and a mail has a picture of its own as well. */
async function setUp() {
  const backend = await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
  const { sdk } = await connectPageSdk();
  const contractId = await backend.control.receiveMail({
    email: sampleEmail,
    from: { email: 'ann@hollin.example' },
    subject: 'Contract',
    fileNames: ['contract.png'],
  });
  const crafted = `<p>At ten?</p><img src="/attachment/downloadex?n=a.png&amp;m=${contractId}&amp;f=1">`;

  return {
    backend,
    sdk,
    mailId: await backend.control.receiveMail({
      email: sampleEmail,
      from: jonas,
      subject: 'Dinner',
      pictureNames: ['menu.png'],
      body: `${crafted}<img src="cid:menu.png">`,
    }),

    /** The event is in a calendar that Clara may change, and invites her. */
    async createEvent(uid: string) {
      const { requestAs } = backend;
      const grant = { shareObject: '1', addresses: JSON.stringify([sampleEmail]), perm: '2' };
      const flags = { isClear: NumericBoolean.False, isShare: NumericBoolean.True };
      await requestAs(jonas.email, 'CalendarFolderChangeShareTo', { ...store, ...grant, ...flags });
      const start = { y: 2031, m: 3, d: 3, hr: 19, min: 0, sec: 0 };
      const timeZone = { id: 'UTC', offset: 0 };
      const itemData = JSON.stringify({
        uid,
        folderId: '1',
        method: 'REQUEST',
        subject: 'Dinner',
        body: crafted,
        time: { start, end: { ...start, hr: 20 }, allDay: false, timeZone },
        required: [{ email: sampleEmail }],
      });
      const parameters = JSON.stringify({ needNotify: 1 });
      await requestAs(jonas.email, 'CalendarSaveCalendarEvent', {
        ...store,
        itemData,
        parameters,
      });
    },

    /** The mail into which the service copies a template of a colleague's. */
    async copyTemplate() {
      const fields = { type: 'domainShared', name: 'Dinner' } as const;
      const noOne = { toRecipients: [], ccRecipients: [], bccRecipients: [] };
      const message = { subject: '', body: { bodyHtml: crafted }, ...noOne, extensions: {} };
      const { requestAs } = backend;
      const draft = { ...fields, isDraft: true, message };
      const { id: draftId = '' } = await requestAs(jonas.email, 'CreateMailTemplate', draft);
      await requestAs(jonas.email, 'UpdateMailTemplateScope', {
        id: draftId,
        scope: { uids: [], depids: ['0'] },
      });
      const { id = '' } = await requestAs(jonas.email, 'PublishMailTemplate', { id: draftId });
      return unwrap(await sdk.templateSDK.copyTemplateToMail({ id }));
    },

    async send(composer: ComposeMailRmV2, { isEncrypted = false } = {}) {
      const mail = await initialized(composer);
      mail.setTo([jonas]);
      mail.setSubject('Sent by Clara');
      mail.setEndToEndEncrypted(isEncrypted);
      unwrap(await mail.send());
      const query = JSON.stringify({ folderId: '2' });
      const page = { query, offset: 0, length: 20 };
      const { dataList } = await backend.requestAs(jonas.email, 'MailQueryMailList', page);
      const mailId = dataList.find(({ subject }) => subject === 'Sent by Clara')?.mailId ?? '';
      const colleague = await connectPageSdk(jonas.email);
      return unwrap(await colleague.sdk.mailSDK.getMailDetailAsync({ mailId })).body ?? '';
    },

    async saveEvent(options: Parameters<typeof sdk.calendarSDK.getComposeEventRM>[0]) {
      const event = sdk.calendarSDK.getComposeEventRM(options);
      unwrap(await event.init());
      event.setLocation('Quay 4');
      unwrap(await event.send());
      const id = options?.editEvent?.primaryId ?? event.composeId;
      const saved = await sdk.calendarSDK.fetchCalendarEventDetailByEventId(id);
      expect(unwrap(saved).location).toBe('Quay 4');
      return unwrap(saved).body.content;
    },
  };
}

type Context = Awaited<ReturnType<typeof setUp>>;

const reply = ({ sdk, mailId }: Context) =>
  sdk.mailSDK.createComposeReplyRM({ replyMailId: mailId, replyLabels: labels });

const ways: [name: string, ownPictures: number, way: (context: Context) => Promise<string>][] = [
  ['reply', 1, (context) => context.send(reply(context))],
  ['encrypted reply', 1, (context) => context.send(reply(context), { isEncrypted: true })],
  [
    'forward',
    1,
    ({ sdk, mailId, send }) => send(sdk.mailSDK.createComposeForwardRM(mailId, labels)),
  ],
  [
    'edited copy',
    1,
    ({ sdk, mailId: fromMailId, send }) =>
      send(sdk.mailSDK.createSendAgainComposeReactiveModel({ fromMailId })),
  ],
  ['event from a mail', 1, ({ mailId, saveEvent }) => saveEvent({ mail: { mailId } })],
  [
    'changed event of a colleague',
    0,
    async ({ createEvent, saveEvent }) => {
      await createEvent('dinner');
      const length = `${jonas.email.length}`.padStart(3, '0');
      const primaryId = `${sharedEventIdPrefix}${length}:${jonas.email}:dinner`;
      return saveEvent({ editEvent: { primaryId } });
    },
  ],
  [
    'response to an invitation',
    0,
    async ({ sdk, createEvent, send }) => {
      await createEvent('dinner');
      const request = { eventId: 'dinner', labels, replyActionType: 'ACCEPTED' } as const;
      return send(sdk.calendarSDK.createComposeReplyEventRM(request));
    },
  ],
  [
    'mail from a template',
    0,
    async ({ sdk, copyTemplate, send }) => {
      const fromMailId = await copyTemplate();
      return send(sdk.mailSDK.createSendAgainComposeReactiveModel({ fromMailId }));
    },
  ],
];

it.each(ways)('%s: carries its own pictures (%i) and no other file', async (_name, count, way) => {
  const html = await way(await setUp());
  expect(html).toContain('At ten?');
  expect(html.match(/src="(?:data:image|corvane-desktop|\/attachment)/g) ?? []).toHaveLength(count);
});
