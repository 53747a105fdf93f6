import type { IMailData } from 'corvane-core-sdk';
import {
  type DragEvent,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  useId,
} from 'react';
import { useFocusContext } from '#web/service/keyboardShortcuts/index.ts';
import {
  getItemId,
  getMailRowKey,
  getRowKey,
  isMailRow,
  type ListItem,
} from '../data/listItems.ts';
import { PerfMailItem, PerfSessionItem, type RowHandlers } from '../rows/rowAdapters.tsx';
import { getRowGeometry, getRowHeight, type RowAppearance } from '../rows/rowGeometry.ts';
import { SessionChildItem } from '../rows/SessionItem.tsx';
import type { RowSettings } from '../rows/useRow.tsx';
import type { MailListSelection } from '../selection/useMailListSelection.ts';
import type { ListEntry } from './listLayout.ts';
import { VirtualList, type VirtualListHandle } from './VirtualList.tsx';

export type ExpandedSession = { id: string; mails: readonly IMailData[] };

export type MenuPosition = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** What the container gives a list of any mode. */
export interface ListView {
  listRef: RefObject<VirtualListHandle | null>;
  label: string;
  appearance: RowAppearance;
  settings: RowSettings;
  handlers: RowHandlers;
  selection: MailListSelection;
  folderId: string | undefined;
  activeItemId: string | undefined;
  /** The mail of the open conversation whose row is marked in place of the conversation's. */
  markedMailId: string | undefined;
  /** The key of the row that keys act on. */
  cursorKey: string | undefined;
  expanded: ExpandedSession | undefined;
  emptyNode: ReactNode;
  /** Replaces the loading, failed and empty states of an ungrouped list. */
  placeholderNode?: ReactNode;
  renderListItemFolderNode?: (folderId: string) => ReactNode;
  onScroll: (top: number) => void;
  onKeyDown: (event: KeyboardEvent) => void;
  /** The primary mouse button went down on a row, so a click is likely to follow. */
  onPress: (id: string) => void;
  onContextMenuOpen: (id: string, position: MenuPosition) => void;
  onDragStart: (id: string, event: DragEvent) => void;
}

/** An item, a mail of an expanded conversation, or anything else that a list shows. */
export type ViewEntry = ListEntry & { groupKey?: string } & (
    | { item: ListItem; child?: IMailData }
    | { render: () => ReactNode }
  );

export function appendItemEntries(
  entries: ViewEntry[],
  items: readonly ListItem[],
  { appearance, expanded }: Pick<ListView, 'appearance' | 'expanded'>,
  groupKey?: string,
): void {
  const height = getRowHeight(appearance);
  const childHeight = getRowGeometry(appearance).childContentHeight;
  for (const item of items) {
    const key = getRowKey(item);
    entries.push({ key, height, item, groupKey });
    if (key !== expanded?.id) continue;
    for (const child of expanded.mails) {
      entries.push({
        key: getMailRowKey(key, child.mailId),
        height: childHeight,
        item,
        child,
        groupKey,
      });
    }
  }
}

function findRowId(target: EventTarget): string | undefined {
  if (!(target instanceof Element)) return undefined;
  const row = target.closest<HTMLElement>('[data-mail-id], [data-session-id]');
  return row?.dataset.mailId || row?.dataset.sessionId;
}

/** The scrolling area with the rows. It has the focus on their behalf and handles their events. */
export function ListViewport({
  view,
  entries,
  onRenderedChange,
}: {
  view: ListView;
  entries: readonly ViewEntry[];
  onRenderedChange: (rendered: readonly ViewEntry[], remainingCount: number) => void;
}) {
  const { settings, handlers, selection, activeItemId, cursorKey } = view;
  const focusHandlers = useFocusContext('mailListFocus');
  const cursorElementId = useId();

  const getCursorElementId = (key: string) =>
    key === cursorKey ? `${cursorElementId}${cursorKey}` : undefined;

  function renderEntry(entry: ViewEntry) {
    if ('render' in entry) return entry.render();
    const { item, child } = entry;
    const id = getItemId(item);
    if (child) {
      return (
        <SessionChildItem
          sessionId={id}
          mail={child}
          settings={settings}
          selected={child.mailId === view.markedMailId}
          contextChecked={selection.contextMenuId === child.mailId}
          cursorElementId={getCursorElementId(entry.key)}
          onClick={(event) => handlers.onItemClick(item, event, child.mailId)}
          onDoubleClick={() => handlers.onItemDoubleClick(item, child.mailId)}
        />
      );
    }
    const { isSelected, isContextMenuRelated } = selection.getItemSelectionStatus(id);
    const row = {
      settings,
      handlers,
      selected: id === activeItemId && !view.markedMailId,
      checked: isSelected,
      contextChecked: isContextMenuRelated,
      cursorElementId: getCursorElementId(entry.key),
    };
    if (isMailRow(item)) {
      const { renderListItemFolderNode } = view;
      return (
        <PerfMailItem {...row} mail={item} renderListItemFolderNode={renderListItemFolderNode} />
      );
    }
    const isExpand = id === view.expanded?.id;
    return <PerfSessionItem {...row} session={item} folderId={view.folderId} isExpand={isExpand} />;
  }

  function handleContextMenu(event: MouseEvent) {
    // The menu key reaches the viewport itself, and means the current row.
    const cursorRow =
      event.target === event.currentTarget && event.button !== 2
        ? event.currentTarget.querySelector('[data-cursor="true"]')
        : null;
    const id = findRowId(cursorRow ?? event.target);
    if (!id) return;
    event.preventDefault();
    const box = cursorRow?.getBoundingClientRect();
    const { clientX, clientY } = box ? { clientX: box.left + 72, clientY: box.bottom - 8 } : event;
    view.onContextMenuOpen(id, { clientX, clientY });
  }

  return (
    <VirtualList
      ref={view.listRef}
      entries={entries}
      renderEntry={renderEntry}
      activeEntry={
        cursorKey ? { key: cursorKey, elementId: `${cursorElementId}${cursorKey}` } : undefined
      }
      holdsStillAtTop={selection.isInSelectionMode}
      onScroll={view.onScroll}
      onRenderedChange={onRenderedChange}
      viewportProps={{
        // Screen readers pass the arrow keys on to a grid, and keep them in a list of items.
        role: 'grid',
        'aria-label': view.label,
        ...focusHandlers,
        onKeyDown: view.onKeyDown,
        onMouseDown(event) {
          const id = event.button === 0 && findRowId(event.target);
          if (id) view.onPress(id);
        },
        onContextMenu: handleContextMenu,
        onDragStart(event) {
          const id = findRowId(event.target);
          if (id) view.onDragStart(id, event);
        },
      }}
    />
  );
}
