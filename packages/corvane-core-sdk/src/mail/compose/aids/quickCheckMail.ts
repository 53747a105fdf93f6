import type { EitherResult } from 'corvane-err-utils';
import { uniqueByEmail } from 'corvane-spec';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { ComposeMailData } from '../sendMailData.ts';

type CheckedMail = Pick<
  ComposeMailData,
  'toRecipients' | 'ccRecipients' | 'bccRecipients' | 'subject' | 'body' | 'endToEndEncrypted'
> & { attachments: readonly { filename: string; size: number }[] };

/** Checks a mail against the organisation's data-loss-prevention policy before it is sent. */
export async function quickCheckMail(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  { senderEmail, mailData }: { senderEmail: string; mailData: CheckedMail },
): Promise<EitherResult<{ policyTip?: { content: string } }>> {
  const { toRecipients, ccRecipients, bccRecipients, subject, body, attachments } = mailData;
  const recipients = uniqueByEmail([...toRecipients, ...ccRecipients, ...bccRecipients]);
  // Only one form, so that the body counts once toward the mail's size.
  const content =
    body.contentType === 'html' ? { bodyHtml: body.content } : { bodyPlain: body.content };
  const response = await requestClient.request('MailDlpQuickCheck', {
    sender: senderEmail,
    recipients: recipients.map(({ email }) => email),
    subject,
    // The service must not see the text of an encrypted mail.
    ...(!mailData.endToEndEncrypted && content),
    attachments: attachments.map(({ filename, size }) => ({ filename, sizeBytes: size })),
  });
  return response.applyOnOk(({ dispositions = [] }) => {
    const tip = dispositions.find(({ notification }) => notification?.policyTipEnabled);
    return tip ? { policyTip: { content: tip.notification?.policyTip ?? '' } } : {};
  });
}
