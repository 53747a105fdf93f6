import type { MenuProps } from 'antd';
import {
  CorVaneCheckbox,
  CorVaneInputDropdown,
  IconButton,
  MoreIcon,
  textEllipsisCss,
} from 'corvane-component';
import type { CalendarFolder, CalendarFolderUpdate } from 'corvane-core-sdk';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { CorVaneTooltip } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

export const FolderRow = styled.li`
  display: flex;
  align-items: center;
  height: 32px;
  padding: 0 4px 0 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &:not(:hover, :focus-within) > button:not(.ant-dropdown-open) {
    opacity: 0;
  }
`;

export const FolderList = styled.ul`
  margin: 0;
  padding: 0;
  list-style: none;
`;

const ColoredCheckbox = styled(CorVaneCheckbox)<{ $color: string }>`
  flex: 1;
  min-width: 0;
  height: 100%;

  &&& > input {
    border: 1.5px solid ${({ $color }) => $color};
  }

  &&& > input:checked {
    background-color: ${({ $color }) => $color};
  }

  > span {
    ${textEllipsisCss}
  }
`;

export function NavFolderItem({
  color,
  title,
  checked,
  onCheckedChange,
}: {
  color: string;
  title: string;
  checked: boolean;
  onCheckedChange: (checked: boolean) => void;
}) {
  return (
    <ColoredCheckbox $color={color} checked={checked} onChange={() => onCheckedChange(!checked)}>
      <CorVaneTooltip title={title} mouseEnterDelay={0.6}>
        <span>{title}</span>
      </CorVaneTooltip>
    </ColoredCheckbox>
  );
}

export function CalendarFolderNavList({
  folders,
  editedFolderId,
  editorNode,
  getMenu,
  onSelect,
}: {
  folders: readonly CalendarFolder[];
  editedFolderId: string | undefined;
  editorNode: ReactNode;
  getMenu: (folder: CalendarFolder) => MenuProps;
  onSelect: (update: Required<Pick<CalendarFolderUpdate, 'id' | 'selected'>>) => unknown;
}) {
  const { t } = useTranslation();
  return (
    <FolderList>
      {folders.map((folder) => (
        <FolderRow key={folder.id}>
          {folder.id === editedFolderId ? (
            editorNode
          ) : (
            <>
              <NavFolderItem
                color={folder.color}
                title={folder.name}
                checked={folder.selected}
                onCheckedChange={(selected) => onSelect({ id: folder.id, selected })}
              />
              <CorVaneInputDropdown
                autoFocus
                trigger={['click']}
                placement="bottomLeft"
                menu={getMenu(folder)}
              >
                <IconButton
                  size={24}
                  title={t('misctext.action.more')}
                  aria-label={`${t('misctext.action.more')}, ${folder.name}`}
                  icon={<MoreIcon size={16} />}
                />
              </CorVaneInputDropdown>
            </>
          )}
        </FolderRow>
      ))}
    </FolderList>
  );
}
