import type { ParseKeys } from 'i18next';
import { type PageDialogs, useCoreSDK, useFeatureSet, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { createCertificateCheck, isUsable } from '../options/smime/createCertificateCheck.ts';
import { loadSenderIdentity } from '../options/smime/loadSenderIdentity.ts';
import { agreeOnSmime, resolveSmimeSend } from '../options/smime/smimeSend.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { confirmPolicyTip } from './confirmPolicyTip.ts';
import { handleSendMailResult } from './handleSendMailResult.tsx';
import { getAllRecipients } from './sendChecks.ts';
import { useSendDelay } from './useSendDelay.ts';
import { useSendWithUndo } from './useSendWithUndo.ts';

/**
 * Returns a function that sends a mail which no compose page shows, with the account's S/MIME defaults,
 * warnings and undo time. It resolves to whether the mail was sent. The questions come in `dialogs`.
 */
export function useDirectSend({ alert, confirm }: Pick<PageDialogs, 'alert' | 'confirm'>) {
  const { t } = useTranslation();
  const { mailSDK, peopleSDK, settingsSDK } = useCoreSDK();
  const { getOnBeforeSendMailFn } = useFeatureSet();
  const { message } = useUserAgent();
  const { loadSendDelaySeconds } = useSendDelay();
  const sendWithUndo = useSendWithUndo();

  async function haveAllCertificates(composer: Composer): Promise<boolean> {
    const check = createCertificateCheck((emails) => peopleSDK.getContactSMIMEPublicKeys(emails));
    const emails = getAllRecipients(composer.value.mailData).map(({ email }) => email);
    const checked = await check(emails);
    return checked.isOk() && checked.value.every(isUsable);
  }

  return async (composer: Composer, successKey: ParseKeys): Promise<boolean> => {
    const { from, smimeChoice: userChoice } = composer.value.mailData;
    const smime = await resolveSmimeSend({
      userChoice,
      loaded: await loadSenderIdentity(settingsSDK, from?.email ?? ''),
      haveAllCertificates: () => haveAllCertificates(composer),
    });
    const smimeConfig = await agreeOnSmime(smime, { t, message, alert, confirm });
    if (!smimeConfig || !(await confirmPolicyTip(composer, { mailSDK, confirm, t }))) return false;
    const sendDelaySeconds = await loadSendDelaySeconds();
    const verdict = await getOnBeforeSendMailFn?.()({ composeOptions: {} });
    if (verdict?.canSend === false) return false;
    const options = {
      smimeConfig: smimeConfig.signatureEnabled ? smimeConfig : undefined,
      customExtendHeaders: verdict?.extendHeaders,
    };
    const sendResult = await sendWithUndo(composer, options, { sendDelaySeconds, successKey });
    return handleSendMailResult({ sendResult, t, message, alert });
  };
}
