import {
  AttachmentIcon,
  BlacklistLOutlinedIcon,
  CalendarIcon,
  CheckCircleLOutlinedIcon,
  CodeLOutlinedIcon,
  DeleteLOutlinedIcon,
  DownloadIcon,
  EmailGroupLOutlinedIcon,
  FolderLOutlinedIcon,
  ForwardIcon,
  FullReplyIcon,
  GlobalTranslateLOutlinedIcon,
  MailLOutlinedIcon,
  OpenTabIcon,
  PrintIcon,
  ReadEmailLOutlinedIcon,
  ReplyIcon,
  SaveIcon,
  SendLOutlinedIcon,
  UndoLOutlinedIcon,
  WarningLOutlinedIcon,
  WindowsRestoreIcon,
} from 'corvane-component';
import type { ComponentType } from 'react';
import { composeMenuSections } from '#web/utils/index.ts';
import {
  type MailMenuActions,
  type MenuAction,
  useContributedActions,
} from '../../commands/index.ts';
import {
  afterSuccess,
  renderFolderSubMenu,
  renderIconItems,
  renderPlainItems,
} from './menuItems.tsx';
import { TranslateSubMenu } from './TranslateSubMenu.tsx';
import type { useFlagActions } from './useFlagActions.tsx';

export interface CardMenuOptions {
  recall?: MenuAction;
  translateTo?: (language: string) => unknown;
  onMoved?: () => void;
  onDeleted?: () => void;
}

interface CardMenuInput extends CardMenuOptions {
  mailId: string;
  folderId: string;
  isInConversation: boolean;
  hasAttachments: boolean;
  /** False for encrypted mail, which nothing may send to the service as plain text. */
  isOpenToService: boolean;
  commands: MailMenuActions;
  flags: ReturnType<typeof useFlagActions>;
}

type Icon = ComponentType<{ size?: number }>;

export const withIcon = (command: MenuAction | undefined, Icon: Icon) =>
  command && { ...command, icon: <Icon size={16} /> };

/**
 * Returns a function that renders the entries of a mail's more menu and context menu. Those of a mail inside a
 * conversation have icons, and include what a single mail has beside its menu.
 */
export function useCardMenu(input: CardMenuInput) {
  const { mailId, folderId, isInConversation, commands, flags, recall, translateTo } = input;
  const contributed = useContributedActions('mail.menu', { mailId });
  const move = { ...commands.move, action: afterSuccess(commands.move.action, input.onMoved) };
  const remove = {
    ...commands.delete,
    action: afterSuccess(commands.delete.action, input.onDeleted),
  };
  const renderItems = isInConversation ? renderIconItems : renderPlainItems;
  const renderIcon = (Icon: Icon) => (isInConversation ? <Icon size={16} /> : undefined);
  const ifInConversation = (...actions: (MenuAction | undefined)[]) =>
    isInConversation ? actions : [];
  return () =>
    composeMenuSections(
      renderItems(
        ...ifInConversation(
          withIcon(commands.reply, ReplyIcon),
          withIcon(commands.replyAll, FullReplyIcon),
        ),
        input.hasAttachments
          ? withIcon(commands.replyAllWithAttachments, FullReplyIcon)
          : undefined,
        ...ifInConversation(withIcon(commands.forward, ForwardIcon)),
        withIcon(commands.forwardAsAttachment, AttachmentIcon),
        withIcon(commands.sendAll, EmailGroupLOutlinedIcon),
        withIcon(commands.sendAgain, SendLOutlinedIcon),
        withIcon(recall, UndoLOutlinedIcon),
      ),
      [
        ...renderItems(
          withIcon(commands.markRead, ReadEmailLOutlinedIcon),
          withIcon(commands.markUnread, MailLOutlinedIcon),
          ...ifInConversation(flags.followUp, flags.complete, flags.clear),
        ),
        ...renderFolderSubMenu(move, folderId, renderIcon(FolderLOutlinedIcon)),
        ...renderFolderSubMenu(commands.saveToMailbox, undefined, renderIcon(SaveIcon)),
        ...renderItems(withIcon(remove, DeleteLOutlinedIcon)),
      ],
      [
        ...(translateTo
          ? [
              <TranslateSubMenu
                key="translate"
                icon={renderIcon(GlobalTranslateLOutlinedIcon)}
                translateTo={translateTo}
              />,
            ]
          : []),
        ...renderItems(
          ...(input.isOpenToService ? contributed : []),
          withIcon(commands.createEvent, CalendarIcon),
          ...ifInConversation(withIcon(commands.openInNewTab, OpenTabIcon)),
          withIcon(commands.openInPopupWindow, WindowsRestoreIcon),
          withIcon(commands.print, PrintIcon),
          withIcon(commands.download, DownloadIcon),
          withIcon(commands.viewSource, CodeLOutlinedIcon),
        ),
      ],
      renderItems(
        withIcon(commands.trustSender, CheckCircleLOutlinedIcon),
        withIcon(commands.trustDomain, CheckCircleLOutlinedIcon),
        withIcon(commands.reportSpam, BlacklistLOutlinedIcon),
        withIcon(commands.reportPhishing, WarningLOutlinedIcon),
      ),
    );
}
