import { CorVaneCheckbox } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { useState } from 'react';
import { Banner, useFocusReturn } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { useReceiptRequest, useResolveReadReceiptChoice } from './useMailSeen.ts';

/**
 * Asks whether the sender may know that the mail was read. It stands in the mail, since a dialog that
 * opens by itself takes the keys of somebody who is on the way to the next mail.
 */
export function ReadReceiptNotice({ mail }: { mail: MailDetail }) {
  const { mailId } = mail;
  const { isQuestion } = useReceiptRequest(mail);
  const [answeredMailId, setAnsweredMailId] = useState<string>();
  if (!isQuestion || answeredMailId === mailId) return null;
  return <ReceiptQuestion key={mailId} mail={mail} onAnswer={() => setAnsweredMailId(mailId)} />;
}

function ReceiptQuestion({ mail, onAnswer }: { mail: MailDetail; onAnswer: () => void }) {
  const { t } = useTranslation();
  const resolveChoice = useResolveReadReceiptChoice();
  const [isForAllMail, setIsForAllMail] = useState(false);
  // The pressed button goes with its question.
  useFocusReturn();

  const choose = (doSend: boolean) => () => {
    onAnswer();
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
