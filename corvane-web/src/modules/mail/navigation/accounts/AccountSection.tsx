/*
 * Lays out one account among several and provides the loading boundary its content needs.
 * InAccount makes the account available through RouteAccount and shows a spinner, or an error with
 * a retry, until the children can render. AccountSection picks between the normal row with its
 * navigation and a compact row for an account that isn't ready. The navigation and the capacity
 * panel each get their own InAccount.
 */
import type { BasicError } from 'corvane-err-utils';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton, ErrorMessage, SpinLoading } from '#web/components/index.ts';
import {
  type DesktopAccountInfo,
  RouteAccount,
  useAccountManagement,
  useLocalState,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { AbnormalAccountRow } from '#web/modules/accounts/index.ts';
import { AccountRow } from './AccountRow.tsx';
import { CapacityPanel } from './CapacityPanel.tsx';

/**
 * The sibling selector puts the line between sections and not above the first one, as long as the
 * sections are adjacent in the DOM.
 */
const Section = styled.div`
  & + & {
    margin-top: 8px;
    padding-top: 8px;
    border-top: 1px solid ${({ theme }) => theme.colorLineLight};
  }
`;

const Notice = styled.div`
  display: grid;
  justify-items: center;
  gap: 8px;
  padding: 24px 8px;
  color: ${({ theme }) => theme.colorTextSecondary};
  overflow-wrap: anywhere;
`;

/** Renders its children for an account; the surrounding account needs no loading. */
export function InAccount({
  accountId,
  fallback,
  children,
}: {
  accountId: string;
  /** Replaces the spinner and the error. */
  fallback?: ReactNode;
  children: ReactNode;
}) {
  const { t } = useTranslation();
  // Because of ??, a fallback of null still leads to the spinner or the error; false replaces them
  // with nothing.
  const renderLoading = () =>
    fallback ?? (
      <Notice>
        <SpinLoading />
      </Notice>
    );
  const renderError = ({ message, code, traceId }: BasicError, retry: () => void) =>
    fallback ?? (
      <Notice role="alert">
        <div>
          <ErrorMessage
            message={message ?? t('mail.account.load.failed')}
            code={code}
            traceId={traceId}
            t={t}
          />
        </div>
        <CorVaneButton size="small" onClick={retry}>
          {t('misctext.retry')}
        </CorVaneButton>
      </Notice>
    );
  return (
    <RouteAccount
      routeAccountId={accountId}
      renderLoading={renderLoading}
      renderError={renderError}
    >
      {children}
    </RouteAccount>
  );
}

/** One of several accounts: its row, and below it its navigation, which stays mounted. */
export function AccountSection({
  account,
  children,
}: {
  account: DesktopAccountInfo;
  children: ReactNode;
}) {
  const { accountId, email, status } = account;
  const { onRetryAccount, onReverifyAccount } = useAccountManagement().accountActions;
  // The stored flag means collapsed, so an account without a stored value starts expanded. The
  // toggle stores the current isExpanded: true when an open section is about to close.
  const collapsed = useLocalState(`mail-account-collapsed:${accountId}`);
  const isExpanded = !collapsed.value;

  // Here the children are not rendered at all, so the navigation loses its local state, unlike
  // when it is collapsed. Offline accounts offer a retry; each other status leads to verifying
  // again.
  if (status !== 'ready') {
    return (
      <Section>
        <AbnormalAccountRow
          compact
          accountId={accountId}
          email={email}
          reason={status}
          onAction={status === 'offline' ? onRetryAccount : onReverifyAccount}
        />
      </Section>
    );
  }
  // The hidden attribute keeps a collapsed navigation mounted. The row lies outside the InAccount
  // around the children, so the panel brings its own.
  return (
    <Section>
      <AccountRow
        account={account}
        isExpanded={isExpanded}
        onToggle={() => collapsed.setValue(isExpanded)}
        capacityPanel={
          <InAccount accountId={accountId}>
            <CapacityPanel />
          </InAccount>
        }
      />
      <div hidden={!isExpanded}>
        <InAccount accountId={accountId}>{children}</InAccount>
      </div>
    </Section>
  );
}
