import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Returns a function that asks first: on paper, the text of an encrypted mail is open to all. */
export function useConfirmEncryptedPrint(): () => Promise<boolean> {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  return async () => {
    const { isConfirmed } = await confirm({
      title: t('mail.print.encrypted.title'),
      content: t('mail.print.encrypted.content'),
      okText: t('mail.print.encrypted'),
    });
    return isConfirmed;
  };
}
