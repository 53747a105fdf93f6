import {
  colleagueEmail,
  connectPageSdk,
  connectTestBackend,
  initialized,
  sampleEmail,
  type TestBackend,
  unwrap,
  uploadsOf,
} from 'corvane-testing/browser';
import type { BridgeProvider } from 'desktop-bridge';
import { expect, it } from 'vitest';

const labels = {
  from: 'From',
  to: 'To',
  cc: 'Cc',
  sendTime: 'Sent',
  subject: 'Subject',
  noSubject: '',
  forwardPrefix: 'Fwd: ',
  removePrefixList: [],
  confidentialPlaceholder: '',
  formatTime: () => 'noon',
  describeMeeting: () => [],
};

it('encrypts pictures that were uploaded or quoted before together with the text', async () => {
  const backend = await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
  const [own, colleague] = [await connectPageSdk(), await connectPageSdk(colleagueEmail)];
  const mailId = await backend.control.receiveMail({
    email: sampleEmail,
    from: { email: 'ann@hollin.example' },
    subject: 'Logo',
    body: '<p>Hello</p><img src="cid:logo.png">',
    pictureNames: ['logo.png'],
  });
  const forward = await initialized(own.sdk.mailSDK.createComposeForwardRM(mailId, labels));
  const upload = own.sdk.deps.createUploadFileToTemporaryStorageFn(own.sdk.deps);
  const picture = new Blob([Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a)]);
  const place = await new Promise<string>((resolve) =>
    upload(picture, { onFinish: (result) => resolve(unwrap(result)) }),
  );
  const uploaded = `<img src="/attachment/downloadex?et=normal&amp;n=a.png&amp;f=${encodeURIComponent(place)}&amp;t=2">`;
  forward.setBodyContent(`${uploaded}${forward.value.mailData.body.content}`);
  forward.setEndToEndEncrypted(true);
  forward.setTo([{ email: colleagueEmail, name: '' }]);
  unwrap(await forward.send());

  const receivedId = await findMailId(backend, colleagueEmail, 'Fwd: Logo');
  const mail = unwrap(await colleague.sdk.mailSDK.getMailDetailAsync({ mailId: receivedId }));
  expect(mail.body?.match(/<img src="data:image\/png;base64,/g)).toHaveLength(2);
  expect(mail.attachList).toEqual([]);
});

async function findMailId(backend: TestBackend, email: string, subject: string) {
  const parameters = { query: JSON.stringify({ folderId: '2' }), offset: 0, length: 20 };
  const { dataList } = await backend.requestAs(email, 'MailQueryMailList', parameters);
  return dataList.find((mail) => mail.subject === subject)?.mailId ?? '';
}

it.each([true, false])(
  'forwards an encrypted mail with a file that its new reader can open (still encrypted: %s)',
  async (isStillEncrypted) => {
    const backend = await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
    const [own, colleague] = [await connectPageSdk(), await connectPageSdk(colleagueEmail)];
    const mail = await initialized(
      own.sdk.mailSDK.createComposeNewMailRM({
        to: [{ email: sampleEmail, name: '' }],
        subject: 'Lease',
        body: { contentType: 'html', content: '<p>It ends in May</p>' },
      }),
    );
    mail.setEndToEndEncrypted(true);
    mail.appendAttachment(new File(['north pier'], 'plan.txt'));
    await uploadsOf(mail);
    unwrap(await mail.send());

    const mailId = await findMailId(backend, sampleEmail, 'Lease');
    const forward = await initialized(own.sdk.mailSDK.createComposeForwardRM(mailId, labels));
    expect(forward.value.mailData.endToEndEncrypted).toBe(true);
    if (!isStillEncrypted) forward.setEndToEndEncrypted(false);
    forward.setTo([{ email: colleagueEmail, name: '' }]);
    unwrap(await forward.send());

    const receivedId = await findMailId(backend, colleagueEmail, 'Fwd: Lease');
    const received = unwrap(await colleague.sdk.mailSDK.getMailDetailAsync({ mailId: receivedId }));
    expect(received.endToEndEncrypted).toBe(isStillEncrypted);
    expect(received.body).toContain('It ends in May');
    const [file] = received.attachList;
    // A file that can't be decrypted whole fails to download.
    const bridge: BridgeProvider = Reflect.get(globalThis, 'NorVo');
    const download = [colleagueEmail, file?.downloadUrl, 'plan.txt'];
    expect(await bridge.invoke('downloadFile', 'downloadAttachment', download)).toMatchObject({
      isErr: false,
    });
  },
);
