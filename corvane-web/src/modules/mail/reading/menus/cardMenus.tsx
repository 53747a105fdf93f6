import {
  AttachmentIcon,
  BlacklistLOutlinedIcon,
  CalendarIcon,
  CheckCircleLOutlinedIcon,
  CodeLOutlinedIcon,
  DeleteLOutlinedIcon,
  DownloadIcon,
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
  hasAttachments: boolean;
  /** False for encrypted mail, which nothing may send to the service as plain text. */
  isOpenToService: boolean;
  commands: MailMenuActions;
  flags: ReturnType<typeof useFlagActions>;
}

export const withIcon = (command: MenuAction | undefined, Icon: ComponentType<{ size?: number }>) =>
  command && { ...command, icon: <Icon size={16} /> };

function useMoreActions(input: CardMenuInput) {
  const { mailId, commands, isOpenToService, onMoved, onDeleted } = input;
  const contributed = useContributedActions('mail.menu', { mailId });
  return {
    move: { ...commands.move, action: afterSuccess(commands.move.action, onMoved) },
    remove: { ...commands.delete, action: afterSuccess(commands.delete.action, onDeleted) },
    contributed: isOpenToService ? contributed : [],
  };
}

/** Returns a function that renders the entries of a single mail's more menu and context menu. */
export function useMoreActionsMenu(input: CardMenuInput) {
  const { commands, folderId, hasAttachments, recall, translateTo } = input;
  const { move, remove, contributed } = useMoreActions(input);
  return () =>
    composeMenuSections(
      renderPlainItems(
        hasAttachments ? commands.replyAllWithAttachments : undefined,
        commands.forwardAsAttachment,
        commands.sendAll,
        commands.sendAgain,
        recall,
      ),
      [
        ...renderPlainItems(commands.markRead, commands.markUnread),
        ...renderFolderSubMenu(move, folderId),
        ...renderFolderSubMenu(commands.saveToMailbox, undefined),
        ...renderPlainItems(remove),
      ],
      [
        ...(translateTo ? [<TranslateSubMenu key="translate" translateTo={translateTo} />] : []),
        ...renderPlainItems(...contributed, commands.createEvent, commands.openInPopupWindow),
        ...renderPlainItems(commands.print, commands.download, commands.viewSource),
      ],
      renderPlainItems(
        commands.trustSender,
        commands.trustDomain,
        commands.reportSpam,
        commands.reportPhishing,
      ),
    );
}

/** The same for a mail inside a conversation. */
export function useSessionDetailItemActionMenu(input: CardMenuInput) {
  const { commands, flags, folderId, recall, translateTo } = input;
  const { move, remove, contributed } = useMoreActions(input);
  return () =>
    composeMenuSections(
      renderIconItems(
        withIcon(commands.reply, ReplyIcon),
        withIcon(commands.replyAll, FullReplyIcon),
        withIcon(commands.forward, ForwardIcon),
        withIcon(commands.forwardAsAttachment, AttachmentIcon),
        withIcon(commands.sendAgain, SendLOutlinedIcon),
        withIcon(recall, UndoLOutlinedIcon),
      ),
      [
        ...renderIconItems(
          withIcon(commands.markRead, ReadEmailLOutlinedIcon),
          withIcon(commands.markUnread, MailLOutlinedIcon),
          flags.followUp,
          flags.complete,
          flags.clear,
        ),
        ...renderFolderSubMenu(move, folderId, <FolderLOutlinedIcon size={16} />),
        ...renderFolderSubMenu(commands.saveToMailbox, undefined, <SaveIcon size={16} />),
        ...renderIconItems(withIcon(remove, DeleteLOutlinedIcon)),
      ],
      [
        ...(translateTo
          ? [
              <TranslateSubMenu
                key="translate"
                icon={<GlobalTranslateLOutlinedIcon size={16} />}
                translateTo={translateTo}
              />,
            ]
          : []),
        ...renderIconItems(
          ...contributed,
          withIcon(commands.createEvent, CalendarIcon),
          withIcon(commands.openInNewTab, OpenTabIcon),
          withIcon(commands.print, PrintIcon),
          withIcon(commands.download, DownloadIcon),
          withIcon(commands.viewSource, CodeLOutlinedIcon),
        ),
      ],
      renderIconItems(
        withIcon(commands.trustSender, CheckCircleLOutlinedIcon),
        withIcon(commands.reportSpam, BlacklistLOutlinedIcon),
        withIcon(commands.reportPhishing, WarningLOutlinedIcon),
      ),
    );
}
