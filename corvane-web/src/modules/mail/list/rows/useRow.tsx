import { strictShouldHandleMouseEvent } from 'corvane-component';
import type { MailItemNameShowMode } from 'corvane-interface';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import {
  type ComponentProps,
  lazy,
  type MouseEvent,
  type ReactNode,
  Suspense,
  useState,
} from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import type { ListItem } from '../data/listItems.ts';
import { getAvatarSize, getCellIds, type RowSlots } from './MailListRowLayout.tsx';
import { MailListRowStatus, readMarks } from './MailListRowStatus.tsx';
import { RowTags } from './RowTags.tsx';
import { RowText } from './RowText.tsx';
import { getRowGeometry, type RowAppearance } from './rowGeometry.ts';

export const loadHoverToolbar = () => import('../../shared/toolbar/MailHoverToolbar.tsx');
const MailHoverToolbar = lazy(async () => ({
  default: (await loadHoverToolbar()).MailHoverToolbar,
}));

const Priority = styled.span`
  flex: none;
  color: ${({ theme }) => theme.colorTextError};
  font-weight: 700;
`;

/** What all rows of a list have in common. */
export interface RowSettings extends RowAppearance {
  timeZone: SafeTimeZoneInfo;
  nameShowMode?: MailItemNameShowMode;
  useServerDisplayName: boolean;
  /** The senders of the service's own mails, in lower case. Imported mailboxes have none. */
  systemAccounts?: readonly string[];
  draggable: boolean;
  /** The list is in multi-selection mode. */
  editStatus: boolean;
  /** The rows offer nothing that changes a mail. */
  isReadOnly?: boolean;
  highlightKeywords?: readonly string[];
}

export interface RowStates {
  /** The item is open in the reading pane. */
  selected: boolean;
  checked: boolean;
  /** The open context menu acts on the item. */
  contextChecked: boolean;
  /** The element id that marks the row as the one that keys act on. */
  cursorElementId?: string;
}

export interface RowProps extends RowSettings, RowStates {
  checkboxNode?: ReactNode;
  onItemClick: (event: MouseEvent) => void;
  onItemDoubleClick?: () => void;
}

/** The attributes and slots that mail rows and conversation rows share. */
export function useRow(
  row: RowProps,
  item: ListItem,
  details: Pick<ComponentProps<typeof MailHoverToolbar>, 'id' | 'type' | 'folderId'> & {
    calendarMethod?: string;
  },
) {
  const { t } = useTranslation();
  const [isHovered, setIsHovered] = useState(false);
  const [isPopupOpen, setIsPopupOpen] = useState(false);
  const { calendarMethod, ...target } = details;
  const { tagList, read, hasAttach } = item;
  const geometry = getRowGeometry(row, row.editStatus);
  const hasMarks = tagList.length > 0 || hasAttach || calendarMethod;

  const states = [
    row.checked && t('misctext.selected'),
    !read && t('mail.list.filter.unread'),
  ].filter(Boolean);
  const attributes = {
    role: 'cell',
    id: row.cursorElementId,
    // Screen readers read out the current row's name only.
    'aria-labelledby': row.cursorElementId && getCellIds(row.cursorElementId),
    'aria-current': row.selected,
    'data-unread': !read,
    'data-checked': row.checked,
    'data-context': row.contextChecked,
    'data-cursor': row.cursorElementId !== undefined,
    draggable: row.draggable,
    // Events from the toolbar's popups bubble through the row in React, though not in the DOM.
    onClick: (event: MouseEvent) => isFromRow(event) && row.onItemClick(event),
    onDoubleClick: (event: MouseEvent) =>
      isFromRow(event) && strictShouldHandleMouseEvent(event) && row.onItemDoubleClick?.(),
    // Not on enter, which also fires for each row that scrolls past a resting pointer.
    onMouseMove: () => setIsHovered(true),
    onMouseLeave: () => setIsHovered(false),
  };
  const slots: RowSlots = {
    cursorElementId: row.cursorElementId,
    states: states.join(listSeparator()),
    showCheckbox: row.editStatus,
    mailCheckboxNode: row.checkboxNode,
    mailSubjectNode: (
      <RowText text={item.subject || t('misctext.subject.none')} keywords={row.highlightKeywords} />
    ),
    mailPriorityIconNode: item.highPriority && (
      <Priority role="img" aria-label={t('mail.list.row.highPriority')}>
        !
      </Priority>
    ),
    mailTagsNode: tagList.length > 0 && <RowTags tagList={tagList} />,
    mailToolbarIconNode: hasMarks && (
      <MailListRowStatus
        {...readMarks(tagList)}
        calendarMethod={calendarMethod}
        hasAttachment={hasAttach}
        isFullWidth={row.layoutMode !== 'MultiLine'}
      />
    ),
    mailToolbarNode: (isHovered || isPopupOpen) && !row.editStatus && !row.isReadOnly && (
      <Suspense>
        <MailHoverToolbar
          {...target}
          isRead={read}
          tagList={tagList}
          onPopupOpenChange={setIsPopupOpen}
        />
      </Suspense>
    ),
  };
  const { layoutMode, densityMode, useNewLayout } = row;
  return {
    t,
    attributes,
    avatarSize: getAvatarSize(row, geometry),
    layout: { layoutMode, densityMode, useNewLayout, geometry, ...slots },
  };
}

function isFromRow({ target, currentTarget }: MouseEvent): boolean {
  return target instanceof Node && currentTarget.contains(target);
}
