/*
 * Shows the folders of one imported mailbox with the same tree, rows and state hook as the account
 * navigation, but without editing, menus or drops. The SDK's reactive navigation value is built
 * into a tree model, which gets its expansion and selection from the shared tree state. Activating
 * a folder expands it and reports it upwards, marked as belonging to this mailbox. If loading the
 * folders fails, a tip below the tree offers to fetch them again.
 */
import { useReactiveValue } from 'corvane-component';
import type { PSTMailSDK } from 'corvane-core-sdk/pst';
import { MailNavType } from 'corvane-interface';
import { observable } from 'corvane-utils';
import { useMemo } from 'react';
import { styled } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useFolderEditing } from '../navigation/commands/useFolderEditing.ts';
import type { NavigationTreeNode } from '../navigation/model/treeNode.ts';
import { NavigationLoadTip } from '../navigation/NavigationLoadTip.tsx';
import { NavCategoryTitle } from '../navigation/rows/NavCategoryTitle.tsx';
import { NavigationRow, type RowContext } from '../navigation/rows/NavigationRow.tsx';
import type { NavigationSize } from '../navigation/rows/rowParts.ts';
import { NavigationTree } from '../navigation/tree/NavigationTree.tsx';
import { bindExpansionSlot, type MailNavRestoreCache } from '../navigation/tree/restoreCache.ts';
import type { RowRenderers } from '../navigation/tree/TreeItem.tsx';
import { useTreeState } from '../navigation/tree/useTreeState.ts';
import type { MailNavData } from '../routes/index.ts';
import { buildPstTree } from './buildPstTree.ts';

const Section = styled.div`
  margin-top: 8px;
  padding-top: 8px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

const Badge = styled.span`
  margin-inline: 8px 4px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-weight: 400;
`;

const ignore = () => undefined;
const refuse = () => false;
/**
 * The tree requires drop handlers, so these turn every drag down: nothing can be moved and nothing
 * dropped from outside.
 */
const noDrops = {
  canMove: refuse,
  canAcceptExternalDrop: refuse,
  onMove: ignore,
  onExternalDrop: ignore,
};

export interface PstMailboxTreeProps {
  pstMailSDK: PSTMailSDK;
  name: string;
  /**
   * Undefined when the selected folder belongs to another mailbox or to an account.
   */
  selectedFolderId: string | undefined;
  size: NavigationSize;
  restoreCache: MailNavRestoreCache;
  onNavItemClick: (target: MailNavData) => void;
}

/**
 * Supplies what the shared rows need, with the parts that would change something switched off: no
 * dots, no menu and no activated content.
 */
function useReadOnlyRows(size: NavigationSize): RowRenderers {
  const { t } = useTranslation();
  const isLayoutV1 = useFeatureSet().moduleLayoutMode === 'v1';
  const editing = useFolderEditing();
  // Memoized so that the context and its observable survive renders; otherwise the rows would get
  // a new context each time.
  return useMemo(() => {
    const context: RowContext = {
      size,
      isLayoutV1,
      editing,
      showDots: false,
      menuOccurrence: observable(undefined),
      getMenuProps: ignore,
    };
    // Group rows become the mailbox title with a badge. The badge is hidden from assistive
    // technology, and the other rows become ordinary folder rows. A count of 0 or none gives no
    // description, so just folders with unread mails have one announced.
    return {
      renderRow: (row) =>
        row.isGroup ? (
          <NavCategoryTitle
            text={row.node.label}
            size={size}
            leadingControl={row.leadingControl}
            menu={<Badge aria-hidden>{t('pst.mailbox.badge')}</Badge>}
          />
        ) : (
          // An activated row would offer buttons that change the folder.
          <NavigationRow row={{ ...row, isRowContentActivated: false }} context={context} />
        ),
      describeRow: ({ count }) =>
        count ? t('mail.nav.count.unread', { number: count }) : undefined,
    };
  }, [size, isLayoutV1, editing, t]);
}

export function PstMailboxTree(props: PstMailboxTreeProps) {
  const { t } = useTranslation();
  const { pstMailSDK, name, selectedFolderId } = props;
  const { accountId } = pstMailSDK;
  // Kept apart from its value because the retry below calls getData on the model itself.
  const navigationModel = pstMailSDK.getNavigationRM();
  const navigation = useReactiveValue(navigationModel).value;
  // Rebuilds when the mailbox name, the folders or the language function change. The last argument
  // is the text for a folder without a name.
  const model = useMemo(
    () => buildPstTree(name, navigation, t('misctext.name.none')),
    [name, navigation, t],
  );
  const renderers = useReadOnlyRows(props.size);
  // Expansion is stored in a slot bound to this mailbox's accountId, so several imported mailboxes
  // keep theirs apart. The namespace differs from the account tree's 'account', so keys of the two
  // trees don't mix.
  const { expandedKeys, setExpanded, selection } = useTreeState(
    model,
    { type: MailNavType.Folder, id: selectedFolderId },
    { slot: bindExpansionSlot(props.restoreCache, accountId), keyNamespace: 'pst' },
  );

  function activate({ domain, occurrenceId }: NavigationTreeNode) {
    // A row without a domain has no folder to open, so it neither expands nor navigates.
    if (!domain) return;
    setExpanded(occurrenceId, true);
    // A folder id alone doesn't tell which mailbox it belongs to, so the type and accountId are
    // added for the receiver. They come after the spread and so win over fields of the same name
    // in domain.
    props.onNavItemClick({ ...domain, mailboxType: 'pst', accountId });
  }

  // Renaming and menus are ignored here, which completes the read-only tree. The tip is given the
  // current error on each render, so it follows the navigation value after a retry.
  return (
    <Section>
      <NavigationTree
        model={model}
        expandedKeys={expandedKeys}
        selection={selection}
        renderers={renderers}
        label={name}
        dropHandlers={noDrops}
        onExpandedChange={setExpanded}
        onActivate={activate}
        onStartRename={ignore}
        onOpenMenu={ignore}
      />
      <NavigationLoadTip
        error={navigation.error}
        messageKey="pst.mailbox.folders.failed"
        onRetry={() => navigationModel.getData()}
      />
    </Section>
  );
}
