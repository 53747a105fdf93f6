import type { EitherResult } from 'corvane-err-utils';
import {
  colleagueEmail,
  connectTestSdk,
  startTestSdk,
  type TestSdk,
  unwrap,
  whenLoaded,
} from 'corvane-testing/node';
import type { ReactiveModel } from 'corvane-utils';
import { onTestFinished } from 'vitest';

type Account = Pick<TestSdk, 'client' | 'email'>;

export const errorCodeOf = (result: EitherResult<unknown>) =>
  result.isErr() ? result.value.code : 'no error';

/** Keeps a model observed, as an open page does, and resolves to it once it has loaded. */
export async function open<
  Model extends Pick<ReactiveModel<unknown, { isLoading: boolean }>, 'value' | 'onUpdate'>,
>(model: Model) {
  model.onUpdate(() => undefined);
  await whenLoaded(model);
  return model;
}

/** The stored mails with a subject, in all folders. */
export async function findMails({ client }: Account, subject: string) {
  const query = JSON.stringify({ keyword: subject });
  const { dataList } = unwrap(
    await client.request('MailQueryMailList', { query, offset: 0, length: 100 }),
  );
  return dataList.filter((mail) => mail.subject === subject);
}

export function sendMail({ client, email }: Account, to: string, subject: string, from = email) {
  const mail = { from: { email: from }, to: [{ email: to }], subject };
  return client.request('MailSendMail', { mailJsonData: JSON.stringify(mail) });
}

/** Two accounts on one service, which stops with the test. */
export async function startSettings() {
  const clara = await startTestSdk();
  const jonas = await connectTestSdk(clara.service, colleagueEmail);
  onTestFinished(async () => {
    jonas.dispose();
    await clara.stop();
  });
  const { control } = clara.service;
  return {
    clara,
    jonas,
    control,
    email: clara.email,
    settings: clara.sdk.settingsSDK,
    jonasSettings: jonas.sdk.settingsSDK,
    failNext: (request: Parameters<typeof control.failNext>[0]['request'], times = 1) =>
      control.failNext({ request, times, failure: { status: 422, body: { message: 'Refused' } } }),

    /** Lets a mail arrive in the first account and returns it as it was stored. */
    async receive(subject: string, from = 'ada@outside.example', fileNames: string[] = []) {
      control.receiveMail({ email: clara.email, from: { email: from }, subject, fileNames });
      return (await findMails(clara, subject))[0];
    },

    /** Opens the link of the confirmation mail that an outside forwarding target got. */
    async confirmForwarding(target: string) {
      const { body = '' } = control.readOutsideMails({}).find(({ to }) => to === target) ?? {};
      await fetch(/href="([^"]+)"/.exec(body)?.[1]?.replaceAll('&amp;', '&') ?? '');
    },
  };
}
