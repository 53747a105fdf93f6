import { AddIcon, EmailGroupLOutlinedIcon, GroupIcon } from 'corvane-component';
import { isSameEmail } from 'corvane-spec';
import { styled } from 'styled-components';
import {
  CentringWrapper,
  ErrorResult,
  NavigationEntry,
  NavigationPrimaryButton,
  SpinLoading,
} from '#web/components/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ModuleLayout, useLayoutColumnWidthSetting, useTabTitle } from '#web/layout/index.ts';
import { useGroupList } from '#web/modules/drive/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import { useCreateGroup } from './editing/useCreateGroup.tsx';
import { GroupPage } from './GroupPage.tsx';
import { DefaultNavType, type GroupTabState } from './groupTabConfig.ts';

const Groups = styled.nav`
  flex: 1;
  min-height: 0;
  padding: 0 8px 12px;
  overflow: hidden auto;
`;

const Welcome = styled(CentringWrapper)`
  gap: 8px;
  padding: 24px;
  color: ${({ theme }) => theme.colorTextSecondary};
  text-align: center;

  h2 {
    margin: 8px 0 0;
    color: ${({ theme }) => theme.colorTextPrimary};
    font-size: ${({ theme }) => theme.fontSizeXL};
    font-weight: 600;
  }
`;

function CreateGroupButton({ onClick }: { onClick: () => void }) {
  const { t } = useTranslation();
  return (
    <NavigationPrimaryButton icon={<AddIcon size={16} />} onClick={onClick}>
      {t('group.create.group')}
    </NavigationPrimaryButton>
  );
}

function GroupEmptyWelcomePage({ onCreateGroupMenuClick }: { onCreateGroupMenuClick: () => void }) {
  const { t } = useTranslation();
  return (
    <Welcome>
      <GroupIcon size={80} />
      <h2>{t('group.empty.welcome.tips1')}</h2>
      <div>{t('group.empty.welcome.tips2')}</div>
      <div>{t('group.empty.welcome.tips3')}</div>
      <div style={{ marginTop: 16, minWidth: 160 }}>
        <CreateGroupButton onClick={onCreateGroupMenuClick} />
      </div>
    </Welcome>
  );
}

export function GroupModule({
  tabState,
  pushState,
  replaceState,
}: TabViewProps<object, GroupTabState>) {
  const { t } = useTranslation();
  const title = t('shell.module.group');
  useTabTitle({ iconType: 'group', text: title });
  const { navigationWidth, updateNavigationWidth } = useLayoutColumnWidthSetting();
  const { groupListReactiveValue, reload } = useGroupList();
  const { groupList, isLoading, error } = groupListReactiveValue;
  const { startCreateGroup, ctxHolder } = useCreateGroup((groupEmail) =>
    pushState({ groupEmail, navType: DefaultNavType }),
  );

  const named = groupList.find(({ email }) => isSameEmail(email, tabState.groupEmail));
  // A group that was just created is in the list only once that has reloaded.
  const shown = named ?? (tabState.groupEmail && (isLoading || error) ? undefined : groupList[0]);
  const navType = (named && tabState.navType) || DefaultNavType;
  const leaveGroup = useStableCallback((groupEmail: string) => {
    if (groupEmail === shown?.email) replaceState({});
  });

  function renderPage() {
    if (shown) {
      const { email: groupEmail, name: groupName } = shown;
      return (
        <GroupPage
          key={groupEmail}
          groupEmail={groupEmail}
          groupName={groupName}
          navType={navType}
          onNavigate={(page) => pushState({ groupEmail, navType: page })}
          onGone={() => leaveGroup(groupEmail)}
        />
      );
    }
    if (isLoading) return <SpinLoading />;
    if (error)
      return <ErrorResult errorCode={error.code} traceId={error.traceId} reload={reload} />;
    return <GroupEmptyWelcomePage onCreateGroupMenuClick={startCreateGroup} />;
  }

  const navigation = groupList.length > 0 && (
    <>
      <div style={{ padding: '12px 12px 8px' }}>
        <CreateGroupButton onClick={startCreateGroup} />
      </div>
      <Groups aria-label={t('group.mine')}>
        {groupList.map(({ email, name }) => (
          <NavigationEntry
            key={email}
            icon={<EmailGroupLOutlinedIcon size={16} />}
            name={name}
            isActive={email === shown?.email}
            onClick={() => pushState({ groupEmail: email, navType })}
          />
        ))}
      </Groups>
    </>
  );
  return (
    <section aria-label={title} style={{ height: '100%' }}>
      <ModuleLayout
        navigation={navigation}
        list={renderPage()}
        navigationWidth={navigationWidth}
        onNavigationWidthChange={updateNavigationWidth}
      />
      {ctxHolder}
    </section>
  );
}
