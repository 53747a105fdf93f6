import { colleagueEmail, connectTestSdk, startTestRuntime, unwrap } from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';
import { startInbox } from '../mailList/testing/startInbox.ts';

it('loads the latest version of a draft that the desktop’s cache already holds', async () => {
  const { service } = await startInbox(1);
  const runtime = await startTestRuntime(service);
  const { requestClient } = await runtime.signIn(colleagueEmail);
  const { sdk, dispose } = await connectTestSdk(service, colleagueEmail, {
    host: { requestClient },
  });
  onTestFinished(async () => {
    dispose();
    await runtime.stop();
  });

  let mailId: string | undefined;
  for (const body of ['First', 'Second', 'Third']) {
    const draft = { mailId, from: { email: colleagueEmail, name: '' }, html: false, body };
    const mailJsonData = JSON.stringify(draft);
    mailId = unwrap(await requestClient.request('MailSaveMail', { mailJsonData })).data?.mailId;
    const loaded = unwrap(await sdk.mailSDK.getMailDetailAsync({ mailId: mailId ?? '' }));
    expect(loaded.body).toBe(body);
    unwrap(await sdk.mailSDK.getMailListRMV2({ folderId: '5' }, 50, 'to').loadNextPage());
  }
});
