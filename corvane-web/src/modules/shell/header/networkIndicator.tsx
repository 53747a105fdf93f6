/*
 * Turns the network state into the header's tag, or into nothing while connected. The hook at the
 * end picks the panel's content by the state's type: a plain notice for 'disconnected', or one row
 * per account for 'unreachable'. Both share one frame with a heading and a closing hint. A retry
 * goes from a row's button up to onRetryAccount with that row's account id. Nothing here changes
 * the state, so the tag stays until the caller passes a new one.
 */
import {
  CorVaneButton,
  NetworkDisconnectIcon,
  textEllipsisCss,
  useRunningFn,
} from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { FunctionalItem } from './FunctionalArea.tsx';
import { HeaderPanel } from './HeaderPanel.tsx';

type UnreachableAccounts = {
  accounts: readonly { accountId: string; email: string }[];
  onRetryAccount: (accountId: string) => Promise<void>;
};

/**
 * Only 'unreachable' carries accounts and a retry function, so the type has to be checked before
 * they are read.
 */
export type NetworkIndicatorState =
  | { type: 'connected' }
  | { type: 'disconnected' }
  | ({ type: 'unreachable' } & UnreachableAccounts);

const Frame = styled.div`
  display: flex;
  flex-direction: column;
  gap: 8px;
  width: 320px;
  padding: 4px;

  > strong {
    display: flex;
    gap: 8px;
    align-items: center;
    font-weight: 600;
  }

  svg {
    color: ${({ theme }) => theme.iconColorWarnSecondary};
  }

  > small {
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

/**
 * A long address is cut with an ellipsis to leave room for the button, so the row also sets it as
 * a title.
 */
const AccountRow = styled.div`
  display: flex;
  align-items: center;
  justify-content: space-between;

  > span {
    ${textEllipsisCss}
  }
`;

function NetworkTips(props: { title: string; tip: string; children?: ReactNode }) {
  return (
    <Frame>
      <strong>
        <NetworkDisconnectIcon size={16} />
        {props.title}
      </strong>
      {props.children}
      <small>{props.tip}</small>
    </Frame>
  );
}

function NetworkDisconnectTips() {
  const { t } = useTranslation();
  return (
    <NetworkTips
      title={t('desktop.network.disconnected')}
      tip={t('desktop.network.disconnect.tips')}
    />
  );
}

/**
 * Each row has its own running flag, so retrying one account doesn't show the other rows as
 * loading.
 */
function UnreachableAccount({ email, onRetry }: { email: string; onRetry: () => Promise<void> }) {
  const { t } = useTranslation();
  const [isRetrying, retry] = useRunningFn(onRetry);
  return (
    <AccountRow role="group" aria-label={email}>
      <span title={email}>{email}</span>
      <CorVaneButton type="link" size="small" loading={isRetrying} onClick={retry}>
        {t('misctext.retry')}
      </CorVaneButton>
    </AccountRow>
  );
}

/**
 * The accountId key keeps a running flag with its account when the list changes, say when the
 * first of three accounts drops out.
 */
function AccountsUnreachableTips({
  title,
  accounts,
  onRetryAccount,
}: UnreachableAccounts & { title: string }) {
  const { t } = useTranslation();
  return (
    <NetworkTips title={title} tip={t('desktop.network.unreachable.tips')}>
      {accounts.map(({ accountId, email }) => (
        <UnreachableAccount
          key={accountId}
          email={email}
          onRetry={() => onRetryAccount(accountId)}
        />
      ))}
    </NetworkTips>
  );
}

/** The header's "Offline" tag, which exists only while something can't be reached. */
export function useNetworkStatusIndicator(
  state: NetworkIndicatorState,
): FunctionalItem | undefined {
  // Stays above the early return because React needs the same hooks in the same order on each
  // render.
  const { t } = useTranslation();
  if (state.type === 'connected') return undefined;

  const title = t('mail.account.settings.offline');
  const tips =
    state.type === 'unreachable' ? (
      <AccountsUnreachableTips title={t('desktop.network.unreachable')} {...state} />
    ) : (
      <NetworkDisconnectTips />
    );
  return {
    key: 'network',
    type: 'tag',
    title,
    icon: <NetworkDisconnectIcon size={16} />,
    wrapper: (entrance) => (
      <HeaderPanel label={title} content={tips}>
        {entrance}
      </HeaderPanel>
    ),
  };
}
