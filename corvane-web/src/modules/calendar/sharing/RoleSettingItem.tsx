import { DownArrowIcon, Dropdown, focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { CalendarFolderPermission } from 'corvane-interface';
import type { ReactElement, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const { CalendarFreeBusy, CalendarReadOnly, CalendarReadWrite, Forbidden } =
  CalendarFolderPermission;

const Permissions = [Forbidden, CalendarFreeBusy, CalendarReadOnly, CalendarReadWrite];

const PermissionI18nKeys = {
  [Forbidden]: 'calendar.share.permission.none',
  [CalendarFreeBusy]: 'calendar.share.permission.freeBusy',
  [CalendarReadOnly]: 'calendar.share.permission.read',
  [CalendarReadWrite]: 'calendar.share.permission.write',
} as const;

const Row = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  min-height: 36px;

  > :first-child {
    flex: 1;
    min-width: 0;
    overflow-wrap: anywhere;
  }
`;

const Trigger = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  flex: none;
  align-items: center;
  gap: 4px;
  height: 28px;
  padding: 0 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

type Hidden = { hidePermissionOptions?: readonly CalendarFolderPermission[] };

export function PermissionDropdown({
  onPermissionClick,
  hidePermissionOptions = [],
  disabled,
  children,
}: Hidden & {
  onPermissionClick: (permission: CalendarFolderPermission) => void;
  disabled?: boolean;
  children: ReactElement;
}) {
  const { t } = useTranslation();
  const items = Permissions.filter((each) => !hidePermissionOptions.includes(each)).map((each) => ({
    key: each,
    label: t(PermissionI18nKeys[each]),
    onClick: () => onPermissionClick(each),
  }));
  return (
    <Dropdown trigger={['click']} placement="bottomRight" disabled={disabled} menu={{ items }}>
      {children}
    </Dropdown>
  );
}

export function RoleSettingItem({
  roleTitle,
  permission,
  onPermissionChange,
  hidePermissionOptions,
  ariaLabel,
}: Hidden & {
  roleTitle: ReactNode;
  permission: CalendarFolderPermission;
  onPermissionChange: (permission: CalendarFolderPermission) => void;
  ariaLabel: string;
}) {
  const { t } = useTranslation();
  return (
    <Row role="group" aria-label={ariaLabel}>
      <div>{roleTitle}</div>
      <PermissionDropdown
        hidePermissionOptions={hidePermissionOptions}
        onPermissionClick={onPermissionChange}
      >
        <Trigger>
          {t(PermissionI18nKeys[permission])}
          <DownArrowIcon size={12} />
        </Trigger>
      </PermissionDropdown>
    </Row>
  );
}
