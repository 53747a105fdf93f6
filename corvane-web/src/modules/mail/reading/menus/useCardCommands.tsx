import {
  FollowLFilledIcon,
  FollowLOutlinedIcon,
  ForwardIcon,
  FullReplyIcon,
  MoreIcon,
  ReplyIcon,
} from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type MailMenuActions, useMailMenuActions } from '../../commands/index.ts';
import { MailMarkTrigger } from '../../shared/toolbar/toolbarParts.tsx';
import type { HeaderActionItem } from '../header/HeaderActions.tsx';
import { getMailInput } from '../mailFacts.ts';
import { type CardMenuOptions, useCardMenu, withIcon } from './cardMenus.tsx';
import { toActionItems } from './menuItems.tsx';
import { useCollaborationMenu } from './useCollaborationMenu.tsx';
import { useFlagActions } from './useFlagActions.tsx';

const importantIcon = (
  <MailMarkTrigger data-mark="ChangeToImportantMatter">
    <FollowLFilledIcon size={16} />
  </MailMarkTrigger>
);

/** Reply, reply all, forward and the importance toggle, as far as they apply. */
export function getPrimaryActions(
  commands: MailMenuActions,
  { quickReply }: { quickReply: boolean },
) {
  return toActionItems(
    withIcon(quickReply ? commands.quickReply : commands.reply, ReplyIcon),
    withIcon(quickReply ? commands.quickReplyAll : commands.replyAll, FullReplyIcon),
    withIcon(commands.forward, ForwardIcon),
    { ...commands.removeImportant, key: 'important', icon: importantIcon },
    { ...commands.markImportant, key: 'important', icon: <FollowLOutlinedIcon size={16} /> },
  );
}

/** A card's commands, the buttons of its header, and the entries of its menus. */
export function useCardCommands(
  mail: MailDetail,
  options: CardMenuOptions & { isInConversation: boolean },
) {
  const { t } = useTranslation();
  const { mailId, folderId, subject, tagList } = mail;
  const commands = useMailMenuActions({
    ...getMailInput(mail),
    mailSubject: subject || undefined,
    openedText: mail.isOpenedWithPassword
      ? { body: mail.body ?? '', isHtml: mail.html }
      : undefined,
  });
  const flags = useFlagActions(commands, tagList);
  const collaboration = useCollaborationMenu(mailId);
  const hasAttachments = Boolean(mail.attachList.length || mail.bigAttachList?.length);
  const isOpenToService = !mail.endToEndEncrypted;
  const facts = { mailId, folderId, hasAttachments, isOpenToService };
  const getMenuItems = useCardMenu({ ...options, ...facts, commands, flags });

  const headerActions: HeaderActionItem[] = [
    ...getPrimaryActions(commands, { quickReply: true }),
    ...flags.flagButton,
    ...collaboration,
    {
      title: t('misctext.more'),
      icon: <MoreIcon size={16} />,
      menu: { items: getMenuItems },
      menuWithInput: true,
    },
  ];
  return { commands, headerActions, getMenuItems };
}
