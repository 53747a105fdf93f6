import { MessageOutlinedIcon, ToDoLOutlinedIcon } from 'corvane-component';
import { useDownloadShareMenuAction, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { composeMenuSections } from '#web/utils/index.ts';
import type { MenuAction } from '../../commands/index.ts';
import type { HeaderActionItem } from '../header/HeaderActions.tsx';
import { renderIconItem, renderIconItems } from './menuItems.tsx';

/** The button for the commands of a messaging host; none in a host without them. */
export function useCollaborationMenu(mailId: string): HeaderActionItem[] {
  const { t } = useTranslation();
  const commands = useFeatureSet().getMailCollaborationCommands?.({ mailId });
  const share = useDownloadShareMenuAction<MenuAction>(commands?.shareToChat ?? { title: '' });
  if (!commands) return [];

  const { startMeeting, addToDo } = commands;
  const toDo = addToDo?.action && { icon: <ToDoLOutlinedIcon size={16} />, ...addToDo };
  const items = composeMenuSections(
    renderIconItems(share, startMeeting),
    toDo ? [renderIconItem(toDo)] : [],
  );
  if (items.length === 0) return [];
  return [
    {
      title: t('mail.action.collaborate'),
      icon: <MessageOutlinedIcon size={16} />,
      menu: { items: () => items },
    },
  ];
}
