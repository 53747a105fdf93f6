/*
 * Renders the print entry of the compose options, which can be clicked only while the access
 * policy reports printing as allowed.
 */
import { CorVaneTooltip, PrintIcon } from 'corvane-component';
import { useAccessPolicyPermissions } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ButtonInMoreOptions } from './ButtonInMoreOptions.tsx';

export function PrintMailButton({ onClick }: { onClick: () => void }) {
  const { t } = useTranslation();
  // While this is 'loading', the button is disabled and marked busy but has no tooltip. Only
  // 'denied' gives a reason.
  const { mailPrint } = useAccessPolicyPermissions();
  return (
    <CorVaneTooltip title={mailPrint === 'denied' && t('iam.operation.denied.tooltip')}>
      <span>
        <ButtonInMoreOptions
          aria-label={t('misctext.mail.print')}
          aria-busy={mailPrint === 'loading'}
          disabled={mailPrint !== 'allowed'}
          onClick={onClick}
        >
          <PrintIcon size={12} />
          {t('misctext.mail.print')}
        </ButtonInMoreOptions>
      </span>
    </CorVaneTooltip>
  );
}
