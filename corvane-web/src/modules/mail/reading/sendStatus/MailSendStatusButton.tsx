import type { MailDetail } from 'corvane-core-sdk';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { EventShield } from '../../shared/EventShield.tsx';
import { LinkButton } from '../../shared/LinkButton.ts';
import { isSendStatusOutdated } from './useMailSendStatus.ts';
import { useMailSendStatusModal } from './useMailSendStatusModal.tsx';

export function MailSendStatusButton({ mailData }: { mailData: MailDetail }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { ctxHolder, show } = useMailSendStatusModal();
  return (
    <>
      <LinkButton
        onClick={(event) => {
          event.preventDefault();
          event.stopPropagation();
          if (isSendStatusOutdated(mailData.timestamp))
            void message.warning(t('mail.read.status.prompt.timeout'));
          else show(mailData);
        }}
      >
        {t('mail.poststatus.check')}
      </LinkButton>
      <EventShield>{ctxHolder}</EventShield>
    </>
  );
}
