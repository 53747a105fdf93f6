import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { RequestClient, RequestParameters, RequestResponse } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import { createKeyedQueue, waitUpTo } from 'corvane-utils';
import type { OutgoingMail } from '../outgoingMail/index.ts';

/** Each save that waits longer fails, and its page keeps the mail on this computer until the next one. */
const longestSendWaitMs = 2000;

/** Hooks around saving and sending a mail. */
export interface SendingHooks {
  /** Returns the mail as it goes out, with its inline pictures and its protection. */
  mailSendSaveTransform(
    mail: OutgoingMail,
    purpose: 'save' | 'send',
  ): Promise<EitherResult<OutgoingMail>>;
  /** Receives the result of a save and returns the page's response; `sequence` grows with each save. */
  postMailSaveMail(saved: {
    mailData: OutgoingMail;
    sequence: number;
    res: EitherResult<RequestResponse<'MailSaveMail'>>;
  }): Promise<EitherResult<RequestResponse<'MailSaveMail'>>>;
}

/** Sending mail and saving drafts. */
export function createDesktopMailSendingRoutes(
  requestFromService: RequestClient['request'],
  { mailSendSaveTransform, postMailSaveMail }: SendingHooks,
): Partial<RequestRoutes> {
  let saveSequence = 0;
  /** A send outlives a crash of its page, and the next page saves the mail to learn whether it has left. */
  const runningSends = createKeyedQueue();
  const getKeys = ({ composeKey }: OutgoingMail) =>
    typeof composeKey === 'string' ? composeKey : [];

  async function send(mailData: OutgoingMail, parameters: RequestParameters<'MailSendMail'>) {
    const mail = await mailSendSaveTransform(mailData, 'send');
    if (mail.isErr()) return mail;
    const mailJsonData = JSON.stringify(mail.value);
    return requestFromService('MailSendMail', { ...parameters, mailJsonData });
  }

  return {
    async MailSendMail(parameters) {
      const mailData: OutgoingMail = JSON.parse(parameters.mailJsonData);
      const sending = send(mailData, parameters);
      void runningSends(getKeys(mailData), () => Promise.allSettled([sending]));
      return sending;
    },

    async MailSaveMail(parameters) {
      saveSequence += 1;
      const sequence = saveSequence;
      const mailData: OutgoingMail = JSON.parse(parameters.mailJsonData);
      const whenSent = runningSends(getKeys(mailData), async () => true);
      if (!(await waitUpTo(longestSendWaitMs, whenSent))) {
        return err({
          code: GlobalErrCode.REQUEST_TIMEOUT,
          reason: 'The mail is still being sent.',
        });
      }
      const mail = await mailSendSaveTransform(mailData, 'save');
      if (mail.isErr()) return mail;
      const mailJsonData = JSON.stringify(mail.value);
      const res = await requestFromService('MailSaveMail', { ...parameters, mailJsonData });
      return postMailSaveMail({ mailData, sequence, res });
    },
  };
}
