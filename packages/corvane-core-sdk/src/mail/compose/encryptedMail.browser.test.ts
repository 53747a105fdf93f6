import {
  colleagueEmail,
  connectPageSdk,
  connectTestBackend,
  initialized,
  sampleEmail,
  unwrap,
  uploadsOf,
} from 'corvane-testing/browser';
import type { BridgeProvider } from 'desktop-bridge';
import { expect, it } from 'vitest';

const labels = {
  ...{ from: 'From', to: 'To', cc: 'Cc', sendTime: 'Sent', subject: 'Subject', noSubject: '' },
  ...{ forwardPrefix: 'Fwd: ', removePrefixList: [], confidentialPlaceholder: '' },
  formatTime: () => 'noon',
};

it.each([true, false])(
  'forwards an encrypted mail with a file that its new reader can open (still encrypted: %s)',
  async (isStillEncrypted) => {
    const backend = await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
    const [own, colleague] = [await connectPageSdk(), await connectPageSdk(colleagueEmail)];
    async function findMailId(email: string, subject: string) {
      const query = JSON.stringify({ folderId: '2' });
      const parameters = { query, offset: 0, length: 20 };
      const { dataList } = await backend.requestAs(email, 'MailQueryMailList', parameters);
      return dataList.find((mail) => mail.subject === subject)?.mailId ?? '';
    }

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

    const mailId = await findMailId(sampleEmail, 'Lease');
    const forward = await initialized(own.sdk.mailSDK.createComposeForwardRM(mailId, labels));
    expect(forward.value.mailData.endToEndEncrypted).toBe(true);
    if (!isStillEncrypted) forward.setEndToEndEncrypted(false);
    forward.setTo([{ email: colleagueEmail, name: '' }]);
    unwrap(await forward.send());

    const receivedId = await findMailId(colleagueEmail, 'Fwd: Lease');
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
