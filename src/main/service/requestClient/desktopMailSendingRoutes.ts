import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { RequestClient, RequestParameters } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import { createKeyedQueue, waitUpTo } from 'corvane-utils';
import type { DraftIds, OutgoingMail } from '../outgoingMail/index.ts';

/** Each save that waits longer fails, and its page keeps the mail on this computer until the next one. */
const longestSendWaitMs = 2000;

/** Hooks around saving and sending a mail. */
export interface SendingHooks {
  /** Returns the mail as it goes out, with its inline pictures and its protection. */
  mailSendSaveTransform(
    mail: OutgoingMail,
    purpose: 'save' | 'send',
  ): Promise<EitherResult<OutgoingMail>>;
  draftIds: DraftIds;
}

/** Sending mail and saving drafts. */
export function createDesktopMailSendingRoutes(
  requestFromService: RequestClient['request'],
  { mailSendSaveTransform, draftIds }: SendingHooks,
): Partial<RequestRoutes> {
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

  async function save(mailData: OutgoingMail, parameters: RequestParameters<'MailSaveMail'>) {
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
    return requestFromService('MailSaveMail', { ...parameters, mailJsonData });
  }

  return {
    async MailSendMail(parameters) {
      const mailData: OutgoingMail = JSON.parse(parameters.mailJsonData);
      const sending = send(mailData, parameters);
      void runningSends(getKeys(mailData), () => Promise.allSettled([sending]));
      return sending;
    },

    async MailSaveMail(parameters) {
      const mailData: OutgoingMail = JSON.parse(parameters.mailJsonData);
      const saving = save(mailData, parameters);
      if (mailData.mailId) draftIds.noteSave(mailData.mailId, saving);
      return saving;
    },
  };
}
