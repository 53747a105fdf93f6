import type { ParseKeys } from 'i18next';
import { CorVaneButton, Result } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { assetsResolver } from '#web/service/assets/index.ts';
import { mailCryptoFailureTexts } from '#web/service/mailCrypto/failureTexts.ts';

/** The failures that the user can fix, by adding a key or turning S/MIME on, and then retry. */
const fixableMessages = new Map<string, ParseKeys>([
  ['no-key', 'mail.encrypted.mail.no.key.to.decrypt'],
  ['need-decrypt', 'mail.encrypted.mail.not.enable.smime'],
]);

export function MailDecryptionFailedNotice({
  decryptedStatus,
  onRetry,
}: {
  /** The outcome of an S/MIME check, or the code of a failure of end-to-end encryption. */
  decryptedStatus: string;
  onRetry?: () => void;
}) {
  const { t } = useTranslation();
  const failure = mailCryptoFailureTexts[decryptedStatus];
  const fixable = failure?.canRetry ? failure.key : fixableMessages.get(decryptedStatus);
  return (
    <div style={{ padding: '32px 0', textAlign: 'center' }}>
      <img src={assetsResolver.resolve('image/encrypted.png')} width={120} height={120} alt="" />
      <Result
        noImage
        type="exception"
        maxWidth={400}
        title={t('mail.encrypted.mail.title')}
        subTitle={t(fixable ?? failure?.key ?? 'mail.encrypted.mail.decrypt.unknown.error')}
        extra={
          fixable &&
          onRetry && (
            <CorVaneButton type="primary" onClick={() => onRetry()}>
              {t('misctext.retry')}
            </CorVaneButton>
          )
        }
      />
    </div>
  );
}
