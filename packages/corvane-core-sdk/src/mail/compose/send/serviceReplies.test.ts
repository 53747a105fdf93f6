import {
  colleagueEmail,
  findMailBySubject,
  startTestSdk,
  type TestSdk,
  unwrap,
} from 'corvane-testing/node';
import { expect, it } from 'vitest';

const person = (email: string) => ({ email, name: '' });

async function send(t: TestSdk, mail: object) {
  const mailJsonData = JSON.stringify({ from: person(t.email), ...mail });
  unwrap(await t.sdk.deps.requestClient.request('MailSendMail', { mailJsonData }));
}

it('names each recipient of a reply to all once, and leaves the user out', async () => {
  await using t = await startTestSdk();
  const { requestClient } = t.sdk.deps;
  const [colleague, outsider] = [person(colleagueEmail), person('pilot@harbour.example')];
  const to = [colleague, person(t.email)];
  await send(t, { subject: 'Berth plan', to, cc: [colleague, outsider] });
  const { mailId } = await findMailBySubject(requestClient, 'Berth plan');

  expect(
    unwrap(await requestClient.request('MailGetReplyAllReceipients', { mailId })),
  ).toMatchObject({ to: [{ email: colleague.email }], cc: [{ email: outsider.email }] });
});

it('moves the other recipients of a reply to all to Cc if the user has chosen so', async () => {
  await using t = await startTestSdk();
  const { settingsSDK, deps } = t.sdk;
  unwrap(await settingsSDK.settingsV2.update({ replyAllMode: 'TO2CC' }));
  const [colleague, outsider] = [person(colleagueEmail), person('pilot@harbour.example')];
  const mail = { from: outsider, to: [colleague, person(t.email)], subject: 'Berth plan' };
  const mailId = await t.service.control.receiveMail({ email: t.email, ...mail });
  expect(
    unwrap(await deps.requestClient.request('MailGetReplyAllReceipients', { mailId })),
  ).toMatchObject({ to: [{ email: outsider.email }], cc: [{ email: colleague.email }] });
});

it('keeps a reply in its conversation when the original was moved while it was written', async () => {
  await using t = await startTestSdk();
  const { mailSDK, deps } = t.sdk;
  await send(t, { subject: 'Berth plan', to: [person(t.email)], saveToSendFolder: false });
  const { mailId, sessionId = '' } = await findMailBySubject(deps.requestClient, 'Berth plan');
  unwrap(await mailSDK.deleteMail({ type: 'mail', ids: [mailId] }));

  await send(t, { subject: 'Agreed', to: [person(colleagueEmail)], repliedMailId: mailId });

  const reply = await findMailBySubject(deps.requestClient, 'Agreed');
  expect(reply.sessionId).toBe(sessionId);
});
