import type { MailSDK } from 'corvane-core-sdk';
import type { TFunction } from 'i18next';
import type { UserAgent } from '#web/hooks/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';

/**
 * Shows the organisation's warning about what the mail says, if there is one. The check only warns, so
 * the mail may leave when it fails.
 */
export async function confirmPolicyTip(
  composer: Composer,
  {
    mailSDK,
    confirm,
    t,
    sheetRecipients,
  }: {
    mailSDK: MailSDK;
    t: TFunction;
    /** The email addresses to which a mail merge goes. */
    sheetRecipients?: readonly string[];
  } & Pick<UserAgent, 'confirm'>,
): Promise<boolean> {
  const { mailData, attachmentsPayload: attachments } = composer.value;
  const toRecipients =
    sheetRecipients?.map((email) => ({ email, name: '' })) ?? mailData.toRecipients;
  if (!mailData.from) return true;
  const checked = await mailSDK.quickCheckMail({
    senderEmail: mailData.from.email,
    mailData: { ...mailData, toRecipients, attachments },
  });
  const tip = checked.isOk() ? checked.value.policyTip : undefined;
  if (!tip) return true;
  const { isConfirmed } = await confirm({
    title: t('misctext.prompt'),
    content: tip.content,
    okText: t('compose.send.anyway'),
    isFinal: true,
  });
  return isConfirmed;
}
