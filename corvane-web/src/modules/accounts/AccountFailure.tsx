import { CorVaneButton } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { ErrorResult, type ErrorResultProps, Result } from '#web/components/index.ts';
import { CentringWrapper } from '#web/components/text/fragments.ts';
import { useAccountManagement } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Fills a view whose account isn't available, with the action that brings it back. */
export function AccountFailure({
  accountId,
  error: { code, traceId },
  onRetry,
  extraActions = [],
}: {
  accountId: string | undefined;
  error: BasicError;
  onRetry: () => void;
  extraActions?: ErrorResultProps['extraActions'];
}) {
  const { t } = useTranslation();
  const { accounts, accountActions } = useAccountManagement();
  const expired = accounts.find(
    (account) => account.accountId === accountId && account.status === 'reauth_required',
  );
  if (!expired) {
    return (
      <ErrorResult
        errorCode={code}
        traceId={traceId}
        errorMessage={t('mail.account.load.failed')}
        reload={onRetry}
        extraActions={extraActions}
      />
    );
  }
  return (
    <CentringWrapper role="alert" style={{ padding: '0 24px' }}>
      <Result
        type="exception"
        maxWidth={440}
        title={t('mail.account.settings.reauthRequired')}
        subTitle={expired.email}
        extra={
          <>
            <CorVaneButton
              type="primary"
              onClick={() => accountActions.onReverifyAccount(expired.accountId)}
            >
              {t('mail.account.settings.relogin')}
            </CorVaneButton>
            {extraActions.map(({ title, onClick }) => (
              <CorVaneButton key={title} onClick={() => onClick()}>
                {title}
              </CorVaneButton>
            ))}
          </>
        }
      />
    </CentringWrapper>
  );
}
