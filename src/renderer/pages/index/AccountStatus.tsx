import { TextStyleButton } from 'corvane-component';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import type { AccountInfo } from '#common/bridge/accountManager.ts';
import { norvo } from '../../norvo.ts';
import { useNetworkStatus } from './useNetworkStatus.ts';

type State = 'checking' | 'online' | 'offline' | 'reauth_required';

const Line = styled.div`
  display: flex;
  gap: 8px;
  align-items: center;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: 13px;
  white-space: nowrap;
`;

const Words = styled.span`
  overflow: hidden;
  text-overflow: ellipsis;
`;

const Dot = styled.span<{ $state: State }>`
  flex: none;
  width: 8px;
  height: 8px;
  border-radius: 50%;
  background: ${({ $state, theme }) =>
    ({
      checking: theme.colorTextDisabled,
      online: theme.colorSuccess,
      offline: theme.colorTextTertiary,
      reauth_required: theme.colorWarning,
    })[$state]};
`;

const Action = styled(TextStyleButton)`
  color: ${({ theme }) => theme.colorLink};
`;

/** Says how an account is doing, with what the user can do about it. */
export function AccountStatus({ account }: { account: AccountInfo }) {
  const { t } = useTranslation();
  const network = useNetworkStatus();
  const state = findState(account, network);
  const { accountManager } = norvo;
  const { accountId, status } = account;

  return (
    <Line role="status">
      <Dot $state={state} />
      <Words>{t(`desktop.home.status.${state}`)}</Words>
      {state === 'offline' && (
        <Action
          onClick={() =>
            status === 'offline'
              ? accountManager.retryAccount(accountId)
              : accountManager.retryAccountConnection(accountId)
          }
        >
          {t('misctext.retry')}
        </Action>
      )}
      {state === 'reauth_required' && (
        <Action onClick={() => accountManager.reverifyAccount(accountId)}>
          {t('mail.account.settings.relogin')}
        </Action>
      )}
    </Line>
  );
}

function findState({ status }: AccountInfo, network: ReturnType<typeof useNetworkStatus>): State {
  if (status !== 'ready') return status;
  if (network === 'abnormal') return 'offline';
  return network === 'normal' ? 'online' : 'checking';
}
