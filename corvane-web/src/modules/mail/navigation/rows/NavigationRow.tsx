import type { ReadonlyObservable } from 'corvane-utils';
import { type ReactNode, useSyncExternalStore } from 'react';
import { styled } from 'styled-components';
import { getTipsNumString } from '#web/utils/strings.ts';
import type { FolderEditing } from '../commands/useFolderEditing.ts';
import { FavButton } from '../favorites/FavButton.tsx';
import { useFavoriteCommands } from '../favorites/useFavoriteCommands.ts';
import { NavItemDropDownMenu } from '../menu/NavItemDropDownMenu.tsx';
import type { NavItemMenuProps } from '../menu/navItemMenuProps.ts';
import {
  hasUnreadBelow,
  type ItemNode,
  isDomainItemNode,
  type NavigationTreeNode,
} from '../model/treeNode.ts';
import type { TreeRowState } from '../tree/TreeItem.tsx';
import { FolderNameEditor } from './FolderNameEditor.tsx';
import { NodeIcon } from './NodeIcon.tsx';
import { OverflowTooltipText } from './OverflowTooltipText.tsx';
import { Count, HiddenUnreadDot, type NavigationSize, RedDot, rowHeights } from './rowParts.ts';

const IconBox = styled.span`
  position: relative;
  display: grid;
  flex: none;
  place-content: center;
  width: 18px;
  margin-inline-end: 8px;

  &:first-child {
    margin-inline-start: 20px;
  }

  > ${RedDot} {
    position: absolute;
    inset-block-start: -2px;
    inset-inline-end: -3px;
  }
`;

const Content = styled.div`
  display: flex;
  align-items: center;
  height: ${rowHeights.default}px;
  padding-inline: var(--indent, 0) 2px;
  border-radius: inherit;
  color: ${({ theme }) => theme.colorTextPrimary};
  contain: layout size style;

  &[data-size='small'] {
    height: ${rowHeights.small}px;
  }

  &[data-muted-icon] > ${IconBox} {
    color: ${({ theme }) => theme.colorTextSecondary};
  }

  &:hover,
  &[data-menu-open] {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  [data-current] > & {
    font-weight: 500;
  }

  [data-highlighted] > &&& {
    background: ${({ theme }) => theme.colorBackgroundTagActivePrimary};

    &,
    > ${IconBox}, > ${Count} {
      color: ${({ theme }) => theme.colorTagActivePrimary};
    }
  }

  &[data-drop-target],
  &[data-external-drop-target] {
    background: ${({ theme }) => theme.colorBackgroundTagActivePrimary};
    box-shadow: inset 0 0 0 1px ${({ theme }) => theme.colorLinkPrimary};
  }
`;

const labelStyle = { flex: 1 };

/** What all rows of one sidebar share. */
export interface RowContext {
  size: NavigationSize;
  isLayoutV1: boolean;
  showDots: boolean;
  editing: FolderEditing;
  /** The row whose menu is open. */
  menuOccurrence: ReadonlyObservable<string | undefined>;
  getMenuProps: (node: NavigationTreeNode) => NavItemMenuProps | undefined;
}

export function NavigationRow({ row, context }: { row: TreeRowState; context: RowContext }) {
  const { node } = row;
  const { occurrenceId } = node;
  const { size, isLayoutV1, editing, menuOccurrence } = context;
  const isMenuOpen = useSyncExternalStore(
    menuOccurrence.subscribe,
    () => menuOccurrence.getValue() === occurrenceId,
  );
  const { editingFolder } = editing;
  const isEditing = useSyncExternalStore(
    editingFolder.subscribe,
    () => editingFolder.getValue()?.occurrenceId === occurrenceId,
  );

  const countText = getTipsNumString(node.count);
  let trailing: ReactNode = (
    <>
      {!row.isExpanded && hasUnreadBelow(node) && <HiddenUnreadDot data-testid="unread-below" />}
      {countText && <Count data-count-type={node.countType}>{countText}</Count>}
    </>
  );
  if ((row.isRowContentActivated || isMenuOpen) && isDomainItemNode(node)) {
    const menuProps = context.getMenuProps(node);
    trailing = (
      <>
        {!node.item.isAlwaysFavorite && <RowFavButton node={node} />}
        {menuProps && <NavItemDropDownMenu {...menuProps} />}
      </>
    );
  }

  return (
    <Content
      data-size={size}
      data-muted-icon={isLayoutV1 || undefined}
      data-menu-open={isMenuOpen || undefined}
    >
      {row.leadingControl}
      <IconBox>
        <NodeIcon node={node} size={size} isLayoutV1={isLayoutV1} />
        {context.showDots && node.hasNewMail && <RedDot data-testid="new-mail-red-dot" />}
      </IconBox>
      {isEditing ? (
        <FolderNameEditor editing={editing} />
      ) : (
        <>
          <OverflowTooltipText showTooltipWhenOverflow style={labelStyle}>
            {node.label}
          </OverflowTooltipText>
          {trailing}
        </>
      )}
    </Content>
  );
}

function RowFavButton({ node: { section, item, domain } }: { node: ItemNode }) {
  const { onToggleFavorite } = useFavoriteCommands();
  return (
    <FavButton
      isFaved={section === 'favorite' || item.isFavorite}
      onClick={(event) => {
        event.stopPropagation();
        void onToggleFavorite(domain);
      }}
    />
  );
}
