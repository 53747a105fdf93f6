import { CorVaneCheckbox, useRunningFn } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { useState } from 'react';
import { Banner, useFocusReturn } from '#web/components/index.ts';
import { useReportOutcome } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { useReceiptRequest, useResolveReadReceiptChoice } from './useMailSeen.ts';

/**
 * Asks whether the sender may know that the mail was read. It stands in the mail, since a dialog that
 * opens by itself takes the keys of somebody who is on the way to the next mail.
 */
export function ReadReceiptNotice({ mail }: { mail: MailDetail }) {
  const { isQuestion } = useReceiptRequest(mail);
  return isQuestion && <ReceiptQuestion key={mail.mailId} mail={mail} />;
}

function ReceiptQuestion({ mail }: { mail: MailDetail }) {
  const { t } = useTranslation();
  const resolveChoice = useResolveReadReceiptChoice();
  const report = useReportOutcome();
  const [isForAllMail, setIsForAllMail] = useState(false);
  // The pressed button goes with its question.
  useFocusReturn();

  // The question stays until the service has the answer.
  const [isAnswering, answer] = useRunningFn(async (doSend: boolean) => {
    const result = await resolveChoice(mail, { doSend, isForAllMail });
    report(result, { failureKey: 'misctext.operate.fail' });
  });
  const choose = (doSend: boolean) => ({
    'aria-disabled': isAnswering,
    onClick: () => isAnswering || answer(doSend),
  });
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
          <LinkButton {...choose(false)}>{t('mail.receipt.decline')}</LinkButton>
          <LinkButton {...choose(true)}>{t('mail.receipt.send')}</LinkButton>
        </>
      }
    />
  );
}
