import { MessageOutlinedIcon } from 'corvane-component';
import { useDownloadShareGuard } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useContributedActions } from '../../commands/index.ts';
import type { HeaderActionItem } from '../header/HeaderActions.tsx';
import { renderIconItems } from './menuItems.tsx';

/** The button for what can be done with a mail in another product, if there is anything. */
export function useCollaborationMenu(mailId: string): HeaderActionItem[] {
  const { t } = useTranslation();
  const guard = useDownloadShareGuard();
  const share = useContributedActions('mail.share', { mailId }).map(guard);
  const items = renderIconItems(...share, ...useContributedActions('mail.collaborate', { mailId }));
  if (items.length === 0) return [];
  return [
    {
      title: t('mail.action.collaborate'),
      icon: <MessageOutlinedIcon size={16} />,
      menu: { items: () => items },
    },
  ];
}
