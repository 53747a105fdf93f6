import type { EitherResult } from 'corvane-err-utils';
import type { RequestClient, RequestResponse } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import type { OutgoingMail } from '../outgoingMail/index.ts';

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

  return {
    async MailSendMail(parameters) {
      const mail = await mailSendSaveTransform(JSON.parse(parameters.mailJsonData), 'send');
      if (mail.isErr()) return mail;
      const mailJsonData = JSON.stringify(mail.value);
      return requestFromService('MailSendMail', { ...parameters, mailJsonData });
    },

    async MailSaveMail(parameters) {
      saveSequence += 1;
      const sequence = saveSequence;
      const mailData: OutgoingMail = JSON.parse(parameters.mailJsonData);
      const mail = await mailSendSaveTransform(mailData, 'save');
      if (mail.isErr()) return mail;
      const mailJsonData = JSON.stringify(mail.value);
      const res = await requestFromService('MailSaveMail', { ...parameters, mailJsonData });
      return postMailSaveMail({ mailData, sequence, res });
    },
  };
}
