/*
 * Feeds the shared mail list view with mails of an imported mailbox and handles opening and
 * keyboard movement. The model's value is turned into rows, the rows into ids, and both the
 * selection and the key handler work on these. Mouse and keyboard end in the same open callback,
 * and the parent's activeItemId comes back as the cursor, so this component keeps no cursor of its
 * own. Callbacks the view requires but that have no use here are filled with a function that does
 * nothing.
 */
import { useReactiveValue } from 'corvane-component';
import type { NavigationValue } from 'corvane-core-sdk';
import type { PSTMailSDK, PstMailListItem } from 'corvane-core-sdk/pst';
import { MailItemType } from 'corvane-interface';
import { type KeyboardEvent, type ReactNode, type RefObject, useCallback, useMemo } from 'react';
import { useTimeZone } from '#web/hooks/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  convertOnce,
  convertRecipientToIUserProfile,
  getItemId,
  type MailRowData,
} from '../list/data/listItems.ts';
import type { MailListContainerProps } from '../list/MailListContainer.tsx';
import { FolderChip } from '../list/rows/RowTags.tsx';
import type { RowHandlers } from '../list/rows/rowAdapters.tsx';
import type { RowSettings } from '../list/rows/useRow.tsx';
import { useMailListSelection } from '../list/selection/useMailListSelection.ts';
import { useListPreferences } from '../list/useListPreferences.ts';
import { useTakesFreeFocus } from '../list/useTakesFreeFocus.ts';
import { RegularListView } from '../list/view/RegularListView.tsx';
import type { VirtualListHandle } from '../list/view/VirtualList.tsx';

const ignore = () => undefined;

/**
 * Defined at module level, so the converter is the same for every render and list. Tags and extra
 * info are empty because the row shape requires them. A date that can't be parsed gives NaN, which
 * `|| 0` turns into 0 so that the timestamp stays a number.
 */
const toRow = convertOnce(
  (mail: PstMailListItem): MailRowData => ({
    id: mail.id,
    mailId: mail.mailId,
    folderId: mail.folderId,
    subject: mail.subject,
    summary: mail.summary,
    from: convertRecipientToIUserProfile(mail.from),
    timestamp: Date.parse(mail.receivedDateTime) || 0,
    read: mail.isRead,
    hasAttach: mail.hasAttachments,
    tagList: [],
    clientExtraInfo: {},
  }),
);

interface PstMailRowsProps
  extends Pick<MailListContainerProps, 'activeItemId' | 'onOpenItem' | 'onCloseItem'>,
    Pick<NavigationValue, 'foldersIdMap'> {
  listRef: RefObject<VirtualListHandle | null>;
  model: ReturnType<PSTMailSDK['getQueryMailListRM']>;
  keyword: string;
  emptyNode: ReactNode;
}

/** The mail list's rows, without anything that would change a mail. */
export function PstMailRows(props: PstMailRowsProps) {
  const { listRef, model, keyword, foldersIdMap, activeItemId, emptyNode } = props;
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  const { appearance } = useListPreferences();
  const { mailList, hasMore, isLoading, error } = useReactiveValue(model).value;
  // Rows and ids are recomputed only for a new mailList, so other renders pass the same arrays on.
  const items = useMemo(() => mailList.map(toRow), [mailList]);
  const ids = useMemo(() => items.map(getItemId), [items]);
  useTakesFreeFocus(listRef, { hasItems: items.length > 0, focusVisible: false });
  // The selection is told that the list is complete only when there is nothing more to load.
  const selection = useMailListSelection({ items, listedIds: ids, isComplete: !hasMore });

  // Wrapped so that the handlers below needn't be rebuilt when the parent passes a new onOpenItem.
  const open = useStableCallback((id: string) => props.onOpenItem({ id, type: MailItemType.mail }));
  const handlers = useMemo(
    (): RowHandlers => ({
      onItemClick: (item) => open(getItemId(item)),
      onItemDoubleClick: ignore,
      onItemCheckedStatusChange: ignore,
      onToggleExpand: ignore,
    }),
    [open],
  );
  // Read-only, without dragging or edit mode. The keyword is split at white space, so "tax
  // report" highlights "tax" and "report" separately; without a keyword nothing is highlighted.
  const settings = useMemo(
    (): RowSettings => ({
      ...appearance,
      timeZone,
      highlightKeywords: keyword ? keyword.split(/\s+/) : undefined,
      isReadOnly: true,
      useServerDisplayName: false,
      draggable: false,
      editStatus: false,
    }),
    [appearance, timeZone, keyword],
  );
  // A folder id that isn't in the map gives a chip without a name instead of an error.
  const renderFolder = useCallback(
    (folderId: string) => {
      const name = foldersIdMap[folderId]?.name;
      return <FolderChip title={name}>{name}</FolderChip>;
    },
    [foldersIdMap],
  );

  // Escape closes the open mail before any other check. Other keys are looked up in a table of
  // target positions, and those not in it get -1, which finds no id and leaves the event alone.
  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape') return props.onCloseItem();
    // Is -1 when no mail is active or it isn't in the list. ArrowDown then goes to 0, the first
    // row, and ArrowUp to max(-2, 0), also 0. On the last of 5 rows, ArrowDown gives 5, which has
    // no id, so nothing happens.
    const index = ids.indexOf(activeItemId ?? '');
    const targets: Record<string, number> = {
      ArrowDown: index + 1,
      ArrowUp: Math.max(index - 1, 0),
      Home: 0,
      End: ids.length - 1,
    };
    const id = ids[targets[event.key] ?? -1];
    // Combinations with Ctrl, Meta or Alt are left to the browser and other handlers. The check
    // precedes preventDefault for that reason.
    if (!id || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    listRef.current?.scrollIntoView(id);
    // Pressing Home on the first row scrolls it into view again but doesn't reopen the mail.
    if (id !== activeItemId) open(id);
  }

  // Folder chips appear during a search, when rows can come from different folders. The first load
  // is told apart from later ones by the list still being empty.
  return (
    <RegularListView
      view={{
        listRef,
        appearance,
        settings,
        handlers,
        selection,
        activeItemId,
        emptyNode,
        label: t('mail.list.label'),
        cursorKey: activeItemId,
        renderListItemFolderNode: keyword ? renderFolder : undefined,
        folderId: undefined,
        markedMailId: undefined,
        expanded: undefined,
        onKeyDown,
        onScroll: ignore,
        onPress: ignore,
        onContextMenuOpen: ignore,
        onDragStart: ignore,
      }}
      list={{
        items,
        hasMore,
        isLoading,
        error,
        total: undefined,
        isFirstLoad: isLoading && items.length === 0,
        loadMore: () => void model.loadMore(),
        // Hands the reload's result to the caller, whereas loadMore discards its own.
        reload: () => model.reload(),
      }}
      onLoad={ignore}
    />
  );
}
