import { MailNavType } from 'corvane-interface';
import { useApp } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { encodeNavDataToPath } from '../routes/navDataPath.ts';

export interface TagMenuAction {
  renderTitle: (tag: { id: string; name: string }) => string;
  onClick: (tag: { id: string; name: string }) => void;
}

/** The tag menu's entry that lists a tag's mails; undefined where the host can't show a list. */
export function useViewTagMailsMenuAction(): TagMenuAction | undefined {
  const { t } = useTranslation();
  const { showMailList } = useApp().mail;
  if (!showMailList) return undefined;
  return {
    renderTitle: ({ name }) => t('mail.tag.view.mails.with.tag', { tagName: name }),
    onClick({ id }) {
      const path = encodeNavDataToPath({ type: MailNavType.Tag, id });
      if (path.isOk()) showMailList({ state: { navInfo: path.value, mailListFilterMode: 'all' } });
    },
  };
}
