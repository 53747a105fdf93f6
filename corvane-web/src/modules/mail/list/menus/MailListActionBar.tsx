/*
 * Draws the toolbar for the ticked rows in two forms, one laid over the list's header and one that
 * takes up room of its own. Both wrap the same content and share one key handler, and differ in
 * their frame and in the button that leaves the selection. The components keep no state: the
 * selection, counts and commands come in as props, and clicks and keys go back out through them. A
 * command without an `action` can't be run now, and its button is disabled.
 */
import {
  CloseIcon,
  CorVaneCheckbox,
  CorVaneInputDropdown,
  CorVaneInputMenuPanel,
  DeleteLOutlinedIcon,
  FolderLOutlinedIcon,
  IconButton,
  MailLOutlinedIcon,
  MoreLOutlinedIcon,
  ReadEmailLOutlinedIcon,
  TagsLOutlinedIcon,
  textEllipsisCss,
} from 'corvane-component';
import type { ComponentType, KeyboardEvent, MouseEvent, ReactNode } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { getTagSelection, MailMenuActions, MenuAction } from '../../commands/index.ts';
import { MailToolbarTagSelect } from '../../shared/tagSelect/index.ts';
import { ListHeaderHeight } from '../header/MailListHeader.tsx';
import type { MailListSelection } from '../selection/useMailListSelection.ts';
import { MoveToFolderSelect } from './useGetContextMenu.tsx';

/**
 * `border-box` counts the 1px border that both variants add as part of `ListHeaderHeight`, so the
 * bar that covers the header is no taller than that. `flex: none` keeps a flex parent from
 * squeezing it.
 */
const Bar = styled.div`
  box-sizing: border-box;
  display: flex;
  flex: none;
  align-items: center;
  gap: 2px;
  height: ${ListHeaderHeight}px;
  padding: 0 10px 0 16px;
  background: ${({ theme }) => theme.colorBackgroundSecondary};
  color: ${({ theme }) => theme.colorTextSecondary};
`;

/** It covers the list's header, so that the rows stay where they are. */
const MailListTopActionBar = styled(Bar)`
  position: absolute;
  inset: 0 0 auto;
  border-bottom: 1px solid ${({ theme }) => theme.colorBorderFourth};
`;

const MailListFooterMenuBar = styled(Bar)`
  border-top: 1px solid ${({ theme }) => theme.colorBorderFourth};
`;

/**
 * Takes the width that is left over, which pushes the buttons to the far end.
 */
const Count = styled.span`
  ${textEllipsisCss}
  flex: 1;
  margin-inline-start: 10px;
  color: ${({ theme }) => theme.colorTextPrimary};
  font-weight: 500;
`;

const Popup = styled.div`
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};
`;

export interface ActionBarProps {
  selection: MailListSelection;
  /**
   * Undefined while the number isn't known. The bar then shows a text without it and leaves the
   * menu button enabled; only a known 0 disables that.
   */
  selectedCount: number | undefined;
  actions: MailMenuActions;
  folderId: string | undefined;
  tagSelection: ReturnType<typeof getTagSelection>;
  isLongTask: boolean;
  /** Changes with the selection. */
  actionTargetKey: string;
  /**
   * Gets the click itself, as the menu is placed under its `currentTarget`.
   */
  onOpenMenu: (event: MouseEvent) => void;
  /** Deletes what is ticked, as the key does in the list. */
  onDeleteKey: (options: { isRepeat: boolean }) => void;
  onCancel: () => void;
}

type Icon = ComponentType<{ size?: number }>;

/**
 * A double click arrives with `detail` 1 and then 2, and only the first runs the command. A press
 * of Enter or Space comes with 0, so it passes too.
 */
function CommandButton({ command, Icon }: { command: MenuAction; Icon: Icon }) {
  const { title, action } = command;
  return (
    <IconButton
      size={28}
      title={title}
      icon={<Icon size={16} />}
      disabled={!action}
      onClick={({ detail }) => {
        // By the second click of a double click, the button can have the opposite command.
        if (detail <= 1) void action?.();
      }}
    />
  );
}

/**
 * Opens a popup instead of running the command; the content of the popup does that once something
 * is picked. `destroyOnHidden` drops the content on closing, so the next opening starts from the
 * current props.
 */
function PickerButton({
  command: { title, action },
  Icon,
  children,
}: {
  /**
   * Only its presence is checked here, so commands with any parameters fit.
   */
  command: { title: string; action?: unknown };
  Icon: Icon;
  children: ReactNode;
}) {
  return (
    <CorVaneInputDropdown
      destroyOnHidden
      trigger={['click']}
      placement="bottomRight"
      disabled={!action}
      popupRender={() => <Popup>{children}</Popup>}
    >
      <IconButton size={28} title={title} icon={<Icon size={16} />} disabled={!action} />
    </CorVaneInputDropdown>
  );
}

function BarContent(props: ActionBarProps) {
  const { selection, selectedCount, actions } = props;
  const { t } = useTranslation();
  // Used only while the count is unknown: with 3 rows unticked after "select all", the text says
  // all but 3, and with none it is the general one.
  const excludedCount = selection.excludedListFromAll.length;
  const unknownCountText = excludedCount
    ? t('mail.list.select.count.allBut', { count: excludedCount })
    : t('mail.list.select.count.unknown');
  // Marking as read wins if both commands are available. With neither, the button shows the
  // disabled command for marking as unread.
  const hasUnread = actions.markRead.action !== undefined;
  return (
    <>
      <CorVaneCheckbox
        aria-label={t('mail.list.select.all')}
        checked={selection.isSelectAll}
        indeterminate={selection.isSelectAllIndeterminate}
        onChange={selection.toggleSelectAll}
      />
      <Count role="status">
        {selectedCount === undefined
          ? unknownCountText
          : t('mail.list.select.count', { count: selectedCount })}
      </Count>
      <CommandButton
        command={hasUnread ? actions.markRead : actions.markUnread}
        Icon={hasUnread ? ReadEmailLOutlinedIcon : MailLOutlinedIcon}
      />
      <PickerButton command={actions.move} Icon={FolderLOutlinedIcon}>
        <MoveToFolderSelect move={actions.move} folderId={props.folderId} />
      </PickerButton>
      <PickerButton command={actions.changeTags} Icon={TagsLOutlinedIcon}>
        <CorVaneInputMenuPanel>
          <MailToolbarTagSelect
            {...props.tagSelection}
            elevated={false}
            closesMenu={props.isLongTask}
            selectionKey={props.actionTargetKey}
            onSelect={(tagIds) => actions.changeTags.action?.({ tagIds })}
          />
        </CorVaneInputMenuPanel>
      </PickerButton>
      <CommandButton command={actions.delete} Icon={DeleteLOutlinedIcon} />
      <IconButton
        size={28}
        title={t('misctext.more')}
        icon={<MoreLOutlinedIcon size={16} />}
        aria-haspopup="menu"
        disabled={selectedCount === 0}
        onClick={props.onOpenMenu}
      />
    </>
  );
}

/** Escape and Delete do the same as in the list. In a popup of the bar, they are the popup's. */
const handleKeys =
  ({ onDeleteKey, onCancel }: ActionBarProps) =>
  ({ target, currentTarget, key, repeat }: KeyboardEvent) => {
    // React passes events up the component tree, so keys pressed in a popup arrive here even if
    // its element is elsewhere in the document. The check on the DOM tree leaves those out.
    if (!(target instanceof Node && currentTarget.contains(target))) return;
    if (key === 'Escape') onCancel();
    else if (key === 'Delete') onDeleteKey({ isRepeat: repeat });
  };

/**
 * Sits at the top of the nearest positioned ancestor, so the element around the list has to be
 * positioned.
 */
export function MailListActionBar(props: ActionBarProps) {
  const { t } = useTranslation();
  return (
    <MailListTopActionBar
      role="toolbar"
      aria-label={t('mail.list.select.actions')}
      onKeyDown={handleKeys(props)}
    >
      <BarContent {...props} />
      <IconButton
        size={28}
        title={t('mail.list.select.leave')}
        icon={<CloseIcon size={16} />}
        onClick={props.onCancel}
      />
    </MailListTopActionBar>
  );
}

/**
 * Takes the same props as `MailListActionBar`, which lets `ListCommands` choose between them by
 * feature flag alone.
 */
export function MailListActionBarLegacy(props: ActionBarProps) {
  const { t } = useTranslation();
  return (
    <MailListFooterMenuBar
      role="toolbar"
      aria-label={t('mail.list.select.actions')}
      onKeyDown={handleKeys(props)}
    >
      <BarContent {...props} />
      <CorVaneButton size="small" onClick={props.onCancel}>
        {t('misctext.cancel')}
      </CorVaneButton>
    </MailListFooterMenuBar>
  );
}
