/*
 * Renders the side navigation of the drive page: the fixed drives first, then one entry per group
 * where groups are enabled. Nothing here holds the selection. The highlighted entry is worked out
 * from the tab state passed in, and a click hands a fresh root state to onItemClick, so the
 * highlight moves only when the parent passes that state back.
 */
import {
  EmailGroupLOutlinedIcon,
  FolderLOutlinedIcon,
  InboxLOutlinedIcon,
  RecentlyUsedLOutlinedIcon,
  SendLOutlinedIcon,
} from 'corvane-component';
import { styled } from 'styled-components';
import { NavigationEntry, RetryNotice } from '#web/components/index.ts';
import { useIsGroupEnable } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { DriveTabState } from '../driveTabConfig.ts';
import { useGroupList } from '../groupDrives.ts';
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

/**
 * The order here is the order on screen. "as const" keeps each type a literal, which the name
 * lookup needs.
 */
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

function GroupEntries({ tabState, onItemClick }: DriveNavigationProps) {
  const { t } = useTranslation();
  const { groupListReactiveValue, reload } = useGroupList();
  const { groupList, error } = groupListReactiveValue;
  const isGroup = getShownNavigationType(tabState) === 'group';
  // An empty list hides the heading too, but an error keeps the section so that the retry notice
  // can show, below any groups the list still has.
  if (groupList.length === 0 && !error) return null;
  return (
    <>
      <h2>{t('disk.label.group')}</h2>
      {groupList.map(({ email, name }) => (
        <NavigationEntry
          key={email}
          icon={<EmailGroupLOutlinedIcon size={16} />}
          name={name}
          isActive={isGroup && tabState.activeGroupOwner === email}
          onClick={() => onItemClick(getRootTabState('group', email))}
        />
      ))}
      {error && <RetryNotice onRetry={reload} inset={12} />}
    </>
  );
}

export function DriveNavigation({
  isStationOnly,
  ...props
}: DriveNavigationProps & { isStationOnly?: boolean }) {
  const { t } = useTranslation();
  const shownType = getShownNavigationType(props.tabState);
  // The hook stands before the && so that it runs on every render. With the operands swapped,
  // isStationOnly would skip it and break React's hook order when the prop changes.
  const hasGroups = useIsGroupEnable() && !isStationOnly;
  const offered = drives.filter(([type]) => !isStationOnly || type === 'transfer-station');
  return (
    <Entries aria-label={t('drive.navigation')}>
      {offered.map(([type, Icon]) => (
        <NavigationEntry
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
