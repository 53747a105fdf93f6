/*
 * Scans a mail's ordinary attachments and reports the outcome in one line. Nothing shows until
 * there is a result; a failed scan gives a warning with a retry, and a successful one either an
 * all-clear or an alert that names the risky files.
 */
import { EmailGuardIcon } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { styled, useTheme } from 'styled-components';
import { useAsyncResult, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator, quoteName } from '#web/utils/strings.ts';
import { LinkButton } from '../../shared/LinkButton.ts';

const Indicator = styled.span`
  display: inline-flex;
  align-items: center;
  gap: 4px;
  min-width: 0;
  overflow-wrap: anywhere;
`;

export function MailNormalAttachmentsSecurityScan({ mailData }: { mailData: MailDetail }) {
  const { t } = useTranslation();
  const theme = useTheme();
  const { mailSDK } = useCoreSDK();
  // biome-ignore lint/correctness/useExhaustiveDependencies: reading or tagging the mail changes its data, but not its attachments.
  const scan = useCallback(() => mailSDK.scanMailAttachments(mailData), [mailSDK, mailData.mailId]);
  // `scan` stays the same function until the SDK or the mail's ID changes, so a render with newer
  // data of the same mail gives the hook nothing new to run.
  const { result, reload } = useAsyncResult(scan);
  const shield = (color: string) => <EmailGuardIcon size={14} style={{ color, flex: 'none' }} />;
  if (!result) return null;
  if (result.isErr()) {
    return (
      <Indicator>
        {shield(theme.colorWarning)}
        {t('mail.attachment.scan.failed')}
        <LinkButton onClick={reload}>{t('misctext.retry')}</LinkButton>
      </Indicator>
    );
  }
  const { riskAttachmentIdList: riskIds } = result.value;
  if (riskIds.length === 0) {
    return (
      <Indicator>
        {shield(theme.colorSuccess)}
        {t('mail.attachment.scan.safe')}
      </Indicator>
    );
  }
  // The scan returns only IDs, so the names come from the mail, in its own order. With files a and
  // b and the risk list [b], only b is named.
  const names = mailData.attachList
    .filter(({ attachmentId }) => riskIds.includes(attachmentId))
    .map(({ fileName }) => quoteName(fileName))
    .join(listSeparator());
  return (
    <Indicator role="alert" style={{ color: theme.colorTextError }}>
      {shield(theme.colorError)}
      {t('mail.attachment.scan.dangerous', { names })}
    </Indicator>
  );
}
