/*
 * Connects the list's items to the row components. bindRow ties the settings and handlers that
 * rows share to one item, adds the checkbox, and yields the props that MailItem and SessionItem
 * expect. The binding happens inside the memo boundary, so the fresh closures it makes do not
 * defeat memo.
 */
import { CorVaneCheckbox } from 'corvane-component';
import { MailReplyForwardStatus } from 'corvane-interface';
import { type MouseEvent, memo, type ReactNode, useMemo } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { ListItem, MailRowData, SessionItemData } from '../data/listItems.ts';
import { MailItem } from './MailItem.tsx';
import { SessionItem } from './SessionItem.tsx';
import type { RowSettings, RowStates } from './useRow.tsx';

/** They must keep their identity, or every row re-renders with the list. */
export interface RowHandlers {
  /** `mailId` is set for a mail inside an expanded conversation. */
  onItemClick: (item: ListItem, event: MouseEvent, mailId?: string) => void;
  onItemDoubleClick: (item: ListItem, mailId?: string) => void;
  /**
   * The id is a mail's mailId or a conversation's id, and the event is the browser's native one,
   * not React's.
   */
  onItemCheckedStatusChange: (id: string, checked: boolean, event: Event) => void;
  onToggleExpand: (session: SessionItemData) => void;
}

type AdapterProps = RowStates & { settings: RowSettings; handlers: RowHandlers };

const keepFromRow = (event: MouseEvent) => event.stopPropagation();

/**
 * The wrapper has no box of its own (display: contents), so the checkbox's flex: 1 applies in the
 * container around it, while clicks and double clicks still bubble into the wrapper and end there.
 */
function RowCheckbox({
  id,
  checked,
  onChange,
}: {
  id: string;
  checked: boolean;
  onChange: RowHandlers['onItemCheckedStatusChange'];
}) {
  const { t } = useTranslation();
  return (
    // biome-ignore lint/a11y: it only keeps clicks from the row; the space bar ticks the current row.
    <div style={{ display: 'contents' }} onClick={keepFromRow} onDoubleClick={keepFromRow}>
      <CorVaneCheckbox
        tabIndex={-1}
        aria-label={t('mail.list.select.item')}
        checked={checked}
        style={{ flex: 1, justifyContent: 'center' }}
        onChange={({ target, nativeEvent }) => onChange(id, target.checked, nativeEvent)}
      />
    </div>
  );
}

function bindRow(item: ListItem, id: string, { settings, handlers, ...states }: AdapterProps) {
  return {
    ...settings,
    ...states,
    checkboxNode: (
      <RowCheckbox id={id} checked={states.checked} onChange={handlers.onItemCheckedStatusChange} />
    ),
    onItemClick: (event: MouseEvent) => handlers.onItemClick(item, event),
    onItemDoubleClick: () => handlers.onItemDoubleClick(item),
  };
}

function PerfMailItemInner({
  mail,
  renderListItemFolderNode,
  ...adapter
}: AdapterProps & {
  mail: MailRowData;
  renderListItemFolderNode?: (folderId: string) => ReactNode;
}) {
  // Kept until the mail object changes, so a change of selection alone leaves data identical. The
  // mail is spread last: an isReplied or isForwarded of its own wins over the one derived from
  // status.
  const data = useMemo(
    () => ({
      isReplied: mail.status === MailReplyForwardStatus.Replied,
      isForwarded: mail.status === MailReplyForwardStatus.Forwarded,
      ...mail,
    }),
    [mail],
  );
  return (
    <MailItem
      {...bindRow(mail, mail.mailId, adapter)}
      data={data}
      renderListItemFolderNode={renderListItemFolderNode}
    />
  );
}

function PerfSessionItemInner({
  session,
  folderId,
  isExpand,
  ...adapter
}: AdapterProps & { session: SessionItemData; folderId?: string; isExpand: boolean }) {
  return (
    <SessionItem
      {...bindRow(session, session.id, adapter)}
      session={session}
      folderId={folderId}
      isExpand={isExpand}
      onToggleExpand={() => adapter.handlers.onToggleExpand(session)}
    />
  );
}

/**
 * memo compares the props one by one by identity, so ticking one row re-renders that row alone, as
 * long as the other rows get the same objects and functions as before.
 */
export const PerfMailItem = memo(PerfMailItemInner);
export const PerfSessionItem = memo(PerfSessionItemInner);
