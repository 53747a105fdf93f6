import { CorVaneCheckbox } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { useState } from 'react';
import { Banner } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { useReceiptRequest, useResolveReadReceiptChoice } from './useMailSeen.ts';

/**
 * Asks whether the sender may know that the mail was read. It stands in the mail, since a dialog that
 * opens by itself takes the keys of somebody who is on the way to the next mail.
 */
export function ReadReceiptNotice({ mail }: { mail: MailDetail }) {
  const { t } = useTranslation();
  const { isQuestion } = useReceiptRequest(mail);
  const resolveChoice = useResolveReadReceiptChoice();
  const [isForAllMail, setIsForAllMail] = useState(false);
  const [answeredMailId, setAnsweredMailId] = useState<string>();
  if (!isQuestion || answeredMailId === mail.mailId) return null;

  const choose = (doSend: boolean) => () => {
    setAnsweredMailId(mail.mailId);
    void resolveChoice(mail, { doSend, isForAllMail });
  };
  return (
    <Banner
      message={
        <>
          {t('mail.receipt.prompt', {
            sender: mail.from.displayName || mail.from.displayEmail,
          })}
          <div>
            <CorVaneCheckbox
              checked={isForAllMail}
              onChange={({ target }) => setIsForAllMail(target.checked)}
            >
              {t('mail.receipt.remember')}
            </CorVaneCheckbox>
          </div>
        </>
      }
      action={
        <>
          <LinkButton onClick={choose(false)}>{t('mail.receipt.decline')}</LinkButton>
          <LinkButton onClick={choose(true)}>{t('mail.receipt.send')}</LinkButton>
        </>
      }
    />
  );
}
