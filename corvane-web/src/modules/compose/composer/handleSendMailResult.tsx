import type { SendMailResult } from 'corvane-core-sdk';
import { type EitherResult, GlobalErrCode, isNetworkFailure } from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import { ErrorMessage } from '#web/components/index.ts';
import type { UserAgent } from '#web/hooks/index.ts';
import { NameList } from './NameList.tsx';

/** A quoted picture can't be read any more, because its mail or imported mailbox is gone. */
const missingPictureCodes: ReadonlySet<string> = new Set([
  GlobalErrCode.ACCOUNT_NOT_FOUND,
  GlobalErrCode.ATTACHMENT_EMBEDDED_MAIL_NOT_FOUND,
  GlobalErrCode.ATTACHMENT_EMBEDDED_RESOURCE_NOT_FOUND,
]);

/** Reports a failed send or refused recipients. Resolves to true if the mail was sent. */
export async function handleSendMailResult({
  sendResult,
  t,
  message,
  alert,
}: { sendResult: EitherResult<SendMailResult>; t: TFunction } & Pick<
  UserAgent,
  'message' | 'alert'
>): Promise<boolean> {
  if (sendResult.isOk()) {
    const { failedRecipients } = sendResult.value;
    if (failedRecipients.length > 0) {
      void alert({
        type: 'error',
        title: t('compose.send.refused.title'),
        content: <NameList intro={t('compose.send.refused')} names={failedRecipients} />,
      });
    }
    return true;
  }

  const { code, traceId, message: serverText } = sendResult.value;
  if (code === GlobalErrCode.MAIL_SEND_MAIL_ATTACHMENT_UPLOAD_NOT_FINISHED) {
    void message.warning(t('compose.send.wait.for.attach'));
    return false;
  }
  const text = missingPictureCodes.has(code)
    ? t('compose.send.failed.picture')
    : serverText || t('compose.send.failed.unknown');
  await alert({
    type: 'error',
    title: t('compose.send.failed.title'),
    content: isNetworkFailure(code) ? (
      t('compose.send.failed.network')
    ) : (
      <ErrorMessage message={text} code={code} traceId={traceId} t={t} />
    ),
  });
  return false;
}
