import {
  CorVaneButton,
  NetworkDisconnectIcon,
  textEllipsisCss,
  useRunningFn,
  WarningIcon,
} from 'corvane-component';
import { css, styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { accountStatusKeys } from './accountEntries.ts';

const card = css`
  gap: 12px;
  padding: 12px 16px;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundDefault};
`;

const Row = styled.div<{ $isCompact: boolean }>`
  display: flex;
  gap: 8px;
  align-items: center;
  padding: 4px 8px;
  ${({ $isCompact }) => !$isCompact && card}

  > svg {
    color: ${({ theme }) => theme.iconColorWarnSecondary};
  }
`;

const Texts = styled.div`
  flex: 1;
  min-width: 0;

  > div:first-child {
    ${textEllipsisCss}
    font-weight: 500;
  }

  small {
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

const Status = styled.div`
  display: flex;
  flex-wrap: wrap;
  column-gap: 8px;
  align-items: center;
`;

/** An account that can't be used at the moment, with the action that brings it back. */
export function AbnormalAccountRow({
  accountId,
  email,
  reason,
  reasonMessage,
  compact = false,
  onAction,
}: {
  accountId: string;
  email: string;
  reason: 'offline' | 'reauth_required';
  reasonMessage?: string;
  compact?: boolean;
  onAction: (accountId: string) => Promise<void>;
}) {
  const { t } = useTranslation();
  const [isRunning, run] = useRunningFn(onAction);
  const isOffline = reason === 'offline';
  const Icon = isOffline ? NetworkDisconnectIcon : WarningIcon;
  const action = (
    <CorVaneButton
      type={compact ? 'link' : 'default'}
      size={compact ? 'small' : undefined}
      style={compact ? { paddingInline: 0 } : undefined}
      loading={isRunning}
      onClick={() => run(accountId)}
    >
      {t(isOffline ? 'misctext.retry' : 'mail.account.settings.relogin')}
    </CorVaneButton>
  );
  return (
    <Row role="group" aria-label={email} $isCompact={compact}>
      <Icon size={compact ? 16 : 20} />
      <Texts>
        <div title={email}>{email}</div>
        <Status>
          <small>{(!compact && reasonMessage) || t(accountStatusKeys[reason])}</small>
          {compact && action}
        </Status>
      </Texts>
      {!compact && action}
    </Row>
  );
}
