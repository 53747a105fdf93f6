import { CorVaneButton } from 'corvane-component';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import { norvo } from '../../norvo.ts';
import { BrandMark } from '../shared/BrandMark.tsx';
import { TitleBar } from '../shared/TitleBar.ts';
import { WindowButtons } from '../shared/WindowButtons.tsx';
import { AccountStatus } from './AccountStatus.tsx';
import { AppMenu } from './AppMenu.tsx';
import { Inbox } from './Inbox.tsx';
import { NewMailRequest } from './NewMailRequest.tsx';
import { useAccount } from './useAccount.ts';
import { useComposeRequest } from './useComposeRequest.ts';

const Frame = styled.div`
  display: flex;
  flex-direction: column;
  box-sizing: border-box;
  height: 100vh;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
`;

const Bar = styled(TitleBar)`
  gap: 16px;
  padding: 8px 8px 8px 16px;
  background: ${({ theme }) => theme.colorBackgroundLayout};

  @media (max-width: 560px) {
    > svg {
      display: none;
    }
  }
`;

const Person = styled.div`
  flex: 1;
  min-width: 0;

  h1 {
    overflow: hidden;
    margin: 0;
    font-size: ${({ theme }) => theme.fontSizeML};
    font-weight: 600;
    line-height: 20px;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
`;

const Content = styled.main`
  flex: 1;
  overflow-y: auto;
  padding: 24px;
  background: ${({ theme }) => theme.colorBackgroundDefault};
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

/** The main window's page of a signed-in user. */
export function HomePage() {
  const { t } = useTranslation();
  const account = useAccount();
  const isReady = account?.status === 'ready';
  const [newMail, closeNewMail] = useComposeRequest(isReady);
  return (
    <Frame>
      <Bar>
        <BrandMark size={32} />
        <Person>
          <h1 title={account?.displayName}>{account?.displayName}</h1>
          {account && <AccountStatus account={account} />}
        </Person>
        {account && (
          <CorVaneButton onClick={() => norvo.accountManager.logoutAccount(account.accountId)}>
            {t('account.logout')}
          </CorVaneButton>
        )}
        <AppMenu />
        <WindowButtons isMaximizable />
      </Bar>
      <Content>
        {newMail && <NewMailRequest mail={newMail} onClose={closeNewMail} />}
        {isReady && <Inbox accountId={account.accountId} />}
      </Content>
    </Frame>
  );
}
