/*
 * Builds the mail navigation tree for an account. The controller hook supplies the model, the
 * selection and the expanded keys; the hooks for drops, folder creation, editing and menus add
 * handlers and renderers, and the tree receives them all as props. One function makes the menu
 * props of a node, and it serves the context menu, the menu opened from a row and the start of a
 * rename alike. A tip with a retry stands above the tree, and skeleton rows follow it while data
 * loads.
 */
import { RootLevelParentFolderId } from 'corvane-core-sdk';
import { MailNavType } from 'corvane-interface';
import { type MouseEvent, useCallback, useRef } from 'react';
import { styled } from 'styled-components';
import { skeletonCss } from '#web/components/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useCreateFolderDialog } from './commands/useCreateFolderDialog.ts';
import { useFolderEditing } from './commands/useFolderEditing.ts';
import { useNavigationDrops } from './drag/useNavigationDrops.tsx';
import { NavItemContextMenuHost, type OpenNavItemMenu } from './menu/NavItemContextMenuHost.tsx';
import { getPointBelow } from './menu/navItemMenuProps.ts';
import { useRowMenuProps } from './menu/useRowMenuProps.ts';
import { createOccurrenceId, type NavigationTreeNode } from './model/treeNode.ts';
import { NavigationLoadTip } from './NavigationLoadTip.tsx';
import type { NavigationSize } from './rows/rowParts.ts';
import { useRowRenderers } from './rows/useRowRenderers.tsx';
import { NavigationTree } from './tree/NavigationTree.tsx';
import { findEventRow } from './tree/treeDom.ts';
import {
  type MailNavigationControllerOptions,
  useMailNavigationController,
} from './useMailNavigationController.ts';

/**
 * The widths also serve as React keys below, so no two may be equal.
 */
const skeletonWidths = [56, 96, 88, 72, 104, 80];

const SkeletonRow = styled.div`
  ${skeletonCss}
  height: 12px;
  margin: 20px 20px 0;
`;

export interface MailNavigationProps extends MailNavigationControllerOptions {
  size?: NavigationSize;
  /** The tree's accessible name. */
  label?: string;
}

/** The favourites, folders and tags of the current account. */
export function MailNavigationNext({ size = 'default', label, ...options }: MailNavigationProps) {
  const { t } = useTranslation();
  const navigation = useCoreSDK().mailSDK.getNavigationRM();
  const { navigationData, model, selection, expandedKeys, setExpanded, activate } =
    useMailNavigationController(options);
  const { dropHandlers, dropHolder } = useNavigationDrops(model, Boolean(options.selectedNavType));

  const showChildren = useCallback(
    (id: string) => {
      // A new folder at the root level has no parent folder to unfold, so the id is then built
      // without one.
      const folder = id === RootLevelParentFolderId ? undefined : { type: MailNavType.Folder, id };
      setExpanded(createOccurrenceId('folder', folder), true);
    },
    [setExpanded],
  );
  // The dialog needs `showChildren` to unfold the parent, and its `createFolder` goes on to the
  // menus and the row renderers, so these calls have to stay in this order.
  const { createFolder, ctxHolder } = useCreateFolderDialog(showChildren);
  const editing = useFolderEditing();
  const { getMenuProps, menuOccurrence } = useRowMenuProps(editing, createFolder);
  const renderers = useRowRenderers({ size, editing, menuOccurrence, getMenuProps, createFolder });
  const menu = useRef<{ open: OpenNavItemMenu }>(null);

  function getMenuPropsAt(event: MouseEvent) {
    const node = model.nodesByOccurrenceId.get(findEventRow(event)?.occurrenceId ?? '');
    // The row being edited gets no menu from here. With no editing under way the right side is
    // `undefined`, which the id of a found node does not equal.
    const isEditing = node?.occurrenceId === editing.editingFolder.getValue()?.occurrenceId;
    return node && !isEditing ? getMenuProps(node) : undefined;
  }

  function openMenu(node: NavigationTreeNode, row: Element) {
    // A node may have no menu props, and then nothing opens.
    const menuProps = getMenuProps(node);
    if (menuProps) menu.current?.open(menuProps, getPointBelow(row, 44));
  }

  return (
    <>
      <NavigationLoadTip
        error={navigationData.error}
        onRetry={() => Promise.all([navigation.reloadFolderAndTag(), navigation.reloadShortcuts()])}
      />
      <NavItemContextMenuHost ref={menu} getMenuProps={getMenuPropsAt}>
        <NavigationTree
          label={label ?? t('mail.nav.tree')}
          model={model}
          expandedKeys={expandedKeys}
          selection={selection}
          renderers={renderers}
          dropHandlers={dropHandlers}
          onExpandedChange={setExpanded}
          onActivate={activate}
          onStartRename={(node) => void getMenuProps(node)?.getRenameAction?.().action?.()}
          onOpenMenu={openMenu}
        />
      </NavItemContextMenuHost>
      {navigationData.isLoading &&
        skeletonWidths.map((width) => <SkeletonRow key={width} style={{ width }} />)}
      {dropHolder}
      {ctxHolder}
    </>
  );
}
