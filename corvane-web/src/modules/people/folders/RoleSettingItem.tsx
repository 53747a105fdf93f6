import { CorVaneButton, DownArrowIcon, Dropdown, useRunningFn } from 'corvane-component';
import type { ReactElement, ReactNode } from 'react';
import { styled } from 'styled-components';

export type PermissionList = readonly { permission: string; desc: string }[];

export function PermissionDropdown(props: {
  permissionList: PermissionList;
  selectedPermission?: string;
  disabled?: boolean;
  onPermissionClick: (permission: string) => void;
  children: ReactElement;
}) {
  const { permissionList, selectedPermission } = props;
  return (
    <Dropdown
      trigger={['click']}
      placement="bottomRight"
      disabled={props.disabled}
      menu={{
        items: permissionList.map(({ permission, desc }) => ({ key: permission, label: desc })),
        selectedKeys: selectedPermission ? [selectedPermission] : [],
        onClick: ({ key }) => props.onPermissionClick(key),
      }}
    >
      {props.children}
    </Dropdown>
  );
}

const Row = styled.div`
  display: grid;
  grid-template-columns: minmax(0, 1fr) auto;
  align-items: center;
  gap: 8px;
  min-height: 40px;
  overflow-wrap: anywhere;
`;

export function RoleSettingItem({
  roleTitle,
  permission,
  permissionList,
  onPermissionChange,
}: {
  roleTitle: ReactNode;
  permission: string;
  permissionList: PermissionList;
  onPermissionChange: (permission: string) => Promise<unknown>;
}) {
  const [isRunning, change] = useRunningFn(onPermissionChange);
  return (
    <Row>
      <div>{roleTitle}</div>
      <PermissionDropdown
        permissionList={permissionList}
        selectedPermission={permission}
        disabled={isRunning}
        onPermissionClick={change}
      >
        <CorVaneButton type="text" aria-haspopup="menu">
          {permissionList.find((entry) => entry.permission === permission)?.desc}
          <DownArrowIcon size={12} />
        </CorVaneButton>
      </PermissionDropdown>
    </Row>
  );
}
