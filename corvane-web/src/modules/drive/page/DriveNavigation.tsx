import {
  CorVaneOverflowTooltipText,
  EmailGroupLOutlinedIcon,
  FolderLOutlinedIcon,
  InboxLOutlinedIcon,
  RecentlyUsedLOutlinedIcon,
  SendLOutlinedIcon,
} from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import { useIsGroupEnable } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { DriveTabState } from '../driveTabConfig.ts';
import { useGroupList } from '../groupDrives.ts';
import { PlainButton } from '../picker/pickerStyles.ts';
import {
  getDriveNameByNavigationTypeNonGroup,
  getRootTabState,
  getShownNavigationType,
} from './navigationTypes.ts';

const Entries = styled.nav`
  flex: 1;
  min-height: 0;
  padding: 0 8px 12px;
  overflow: hidden auto;

  h2 {
    margin: 16px 12px 4px;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 500;
  }
`;

const EntryButton = styled(PlainButton)`
  display: grid;
  grid-template-columns: 18px minmax(0, 1fr);
  align-items: center;
  gap: 8px;
  width: 100%;
  height: 32px;
  padding: 0 12px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  outline-offset: -2px;
  color: ${({ theme }) => theme.colorTextPrimary};

  &&&[aria-current] {
    background: ${({ theme }) => theme.colorBackgroundTagActivePrimary};
    color: ${({ theme }) => theme.colorTagActivePrimary};
    font-weight: 500;
  }
`;

const drives = [
  ['personal', FolderLOutlinedIcon],
  ['share-in', InboxLOutlinedIcon],
  ['share-out', SendLOutlinedIcon],
  ['transfer-station', RecentlyUsedLOutlinedIcon],
] as const;

interface DriveNavigationProps {
  tabState: DriveTabState;
  onItemClick: (state: DriveTabState) => void;
}

function Entry(props: { icon: ReactNode; name: string; isActive: boolean; onClick: () => void }) {
  return (
    <EntryButton
      type="button"
      aria-current={props.isActive ? 'page' : undefined}
      onClick={props.onClick}
    >
      {props.icon}
      <CorVaneOverflowTooltipText>{props.name}</CorVaneOverflowTooltipText>
    </EntryButton>
  );
}

function GroupEntries({ tabState, onItemClick }: DriveNavigationProps) {
  const { t } = useTranslation();
  const { groupListReactiveValue, reload } = useGroupList();
  const { groupList, error } = groupListReactiveValue;
  const isGroup = getShownNavigationType(tabState) === 'group';
  if (groupList.length === 0 && !error) return null;
  return (
    <>
      <h2>{t('disk.label.group')}</h2>
      {groupList.map(({ email, name }) => (
        <Entry
          key={email}
          icon={<EmailGroupLOutlinedIcon size={16} />}
          name={name}
          isActive={isGroup && tabState.activeGroupOwner === email}
          onClick={() => onItemClick(getRootTabState('group', email))}
        />
      ))}
      {error && (
        <div role="alert" style={{ paddingInline: 12 }}>
          {t('misctext.loadFailed')}
          <CorVaneButton type="link" onClick={reload}>
            {t('misctext.retry')}
          </CorVaneButton>
        </div>
      )}
    </>
  );
}

export function DriveNavigation(props: DriveNavigationProps) {
  const { t } = useTranslation();
  const shownType = getShownNavigationType(props.tabState);
  const hasGroups = useIsGroupEnable();
  return (
    <Entries aria-label={t('drive.navigation')}>
      {drives.map(([type, Icon]) => (
        <Entry
          key={type}
          icon={<Icon size={16} />}
          name={getDriveNameByNavigationTypeNonGroup(type, t)}
          isActive={type === shownType}
          onClick={() => props.onItemClick(getRootTabState(type))}
        />
      ))}
      {hasGroups && <GroupEntries {...props} />}
    </Entries>
  );
}
