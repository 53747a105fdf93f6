import { Tabs } from 'antd';
import { CorVaneButton, textEllipsisCss } from 'corvane-component';
import { RootDirectoryIdInRequestParams } from 'corvane-core-sdk';
import { type ReactNode, Suspense, useState } from 'react';
import { styled } from 'styled-components';
import { ErrorMessage, MailGroupAvatar, SpinLoading } from '#web/components/index.ts';
import { useApp } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type FolderStep, GroupDrive } from '#web/modules/drive/index.ts';
import { walkTo } from './folderPath.ts';
import { GroupMail } from './GroupMail.tsx';
import { GroupPortal } from './GroupPortal.tsx';
import { type Group, useGroupInfo } from './groupHooks.ts';
import { type GroupNavigationType, isGroupNavigationType } from './groupTabConfig.ts';
import { GroupSettings } from './settings/GroupSettings.tsx';

const Header = styled.div`
  display: grid;
  flex: none;
  grid-template-columns: auto minmax(0, 1fr) auto;
  align-items: center;
  gap: 12px;
  padding: 16px 24px 0;

  h2 {
    ${textEllipsisCss}
    margin: 0;
    font-size: ${({ theme }) => theme.fontSizeXL};
    font-weight: 600;
  }

  p {
    min-height: 20px;
    margin: 0;
    color: ${({ theme }) => theme.colorTextSecondary};
    line-height: 20px;
  }
`;

const Pages = styled(Tabs)`
  && {
    flex: 1;
    min-height: 0;
  }

  && > .ant-tabs-nav {
    margin: 0;
    padding: 0 24px;
  }

  && div:has([role='tabpanel']),
  && [role='tabpanel'] {
    height: 100%;
  }
`;

const Page = styled.div`
  display: flex;
  flex-direction: column;
  height: 100%;
  overflow: auto;
`;

function GroupMemberNumberInfo({ groupEmail }: { groupEmail: string }) {
  const { t } = useTranslation();
  const { value } = useGroupInfo(groupEmail);
  if (value?.error) {
    const message = t('group.load.group.info.failed');
    return <ErrorMessage code={value.error.code} message={message} t={t} />;
  }
  if (!value?.info || value.isLoading) return null;
  const { memberNumber } = value.info;
  return t('group.member.number', { memberNumber, count: memberNumber });
}

export function GroupPage({
  navType,
  onNavigate,
  onGone,
  ...group
}: Group & {
  navType: GroupNavigationType;
  onNavigate: (page: GroupNavigationType) => void;
  /** The user has left or deleted the group. */
  onGone: () => void;
}) {
  const { t } = useTranslation();
  const { startCompose } = useApp().mail;
  const { groupEmail, groupName } = group;
  const [subFolderList, setSubFolderList] = useState<readonly FolderStep[]>([]);
  const handleFolderClick = (folder: FolderStep) => setSubFolderList(walkTo(subFolderList, folder));

  const page = (key: GroupNavigationType, content: ReactNode) => ({
    key,
    label: t(`group.page.${key}`),
    children: (
      <Page>
        <Suspense fallback={<SpinLoading />}>{content}</Suspense>
      </Page>
    ),
  });
  const pages = [
    page('portal', <GroupPortal {...group} />),
    page('mail', <GroupMail {...group} />),
    page(
      'drive',
      <GroupDrive
        {...group}
        folderId={subFolderList.at(-1)?.id ?? RootDirectoryIdInRequestParams}
        subFolderList={subFolderList}
        onFolderClick={handleFolderClick}
        onRootFolderClick={() => setSubFolderList([])}
      />,
    ),
    page('settings', <GroupSettings {...group} onCloseSettingPage={onGone} />),
  ];

  return (
    <>
      <Header>
        <MailGroupAvatar size={44} />
        <div>
          <h2 title={groupName}>{groupName}</h2>
          <p>
            <GroupMemberNumberInfo groupEmail={groupEmail} />
          </p>
        </div>
        {startCompose && (
          <CorVaneButton
            onClick={() => startCompose({ to: [{ name: groupName, email: groupEmail }] })}
          >
            {t('people.action.send.mail')}
          </CorVaneButton>
        )}
      </Header>
      <Pages
        destroyOnHidden
        items={pages}
        activeKey={navType}
        onChange={(key) => isGroupNavigationType(key) && onNavigate(key)}
      />
    </>
  );
}
