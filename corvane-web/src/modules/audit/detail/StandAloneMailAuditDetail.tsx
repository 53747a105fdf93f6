/*
 * Loads one held mail by its id and shows it in a tab. Until a result is there it shows the
 * loading image; after that, either the detail card or an error that offers to load again.
 */
import { useCallback } from 'react';
import { ErrorResult } from '#web/components/index.ts';
import { useAsyncResult, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { StandaloneModuleLayout, useTabTitle } from '#web/layout/index.ts';
import type { MailAuditDetailTabProps } from '#web/modules/mail/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import { Loading } from '../Loading.tsx';
import { MailAuditDetailCard } from './MailAuditDetailCard.tsx';

/** A held mail in a tab of its own. The tab provides the account that its props name. */
export function StandAloneMailAuditDetail({ tabProps }: TabViewProps<MailAuditDetailTabProps>) {
  return (
    <StandaloneModuleLayout>
      <MailAuditDetailContent mailId={tabProps.id} />
    </StandaloneModuleLayout>
  );
}

function MailAuditDetailContent({ mailId }: { mailId: string }) {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  // The callback stays the same function until the SDK or the mail changes, so a plain render
  // doesn't hand the hook a new loader.
  const { result, reload } = useAsyncResult(
    useCallback(() => mailSDK.getMailAuditDetail({ mailId }), [mailSDK, mailId]),
  );
  // Runs before the early returns, as hooks must. While loading, after a failure or without a
  // subject, the module's name is the title.
  useTabTitle({
    iconType: 'mail-audit',
    text: (result?.isOk() && result.value.subject) || t('shell.module.mailAudit'),
  });

  if (!result) return <Loading />;
  if (result.isOk()) return <MailAuditDetailCard mail={result.value} />;
  const { code, message, traceId } = result.value;
  return (
    <ErrorResult
      errorCode={code}
      errorMessage={message || undefined}
      traceId={traceId}
      reload={reload}
    />
  );
}
