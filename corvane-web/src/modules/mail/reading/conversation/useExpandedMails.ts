import type { SessionMail } from 'corvane-core-sdk';
import { MailExpandMode } from 'corvane-interface';
import { useCallback, useState } from 'react';
import { useCoreSDK, useUserSetting } from '#web/hooks/index.ts';
import { getDefaultExpandedMailIds, getExpandMailIdsByExpandMode } from './expandMode.ts';

/**
 * Which mails show as full cards, by their stable ids, since moving a mail changes its `mailId`.
 * `mailList` has no drafts: the user reads the mail that the draft answers.
 */
export function useExpandedMails(
  mailList: readonly SessionMail[],
  locateMailId: string | undefined,
) {
  const { globalConfigSDK } = useCoreSDK();
  const savedMode = useUserSetting('mailExpandMode');
  const [mode, setMode] = useState(
    () => Object.values(MailExpandMode).find((one) => one === savedMode) ?? MailExpandMode.First,
  );

  function toStableIds(mailIds: readonly string[]): ReadonlySet<string> {
    const wanted = new Set(mailIds);
    return new Set(mailList.filter(({ mailId }) => wanted.has(mailId)).map(({ id }) => id));
  }

  const [expandedIds, setExpandedIds] = useState(() =>
    toStableIds(getDefaultExpandedMailIds(mailList, mode)),
  );
  // The located mail can change, or join a conversation that is still being synchronised.
  const locatedId = mailList.find(({ mailId }) => mailId === locateMailId)?.id;
  const [lastLocatedId, setLastLocatedId] = useState<string>();
  if (locatedId !== undefined && locatedId !== lastLocatedId) {
    setLastLocatedId(locatedId);
    setExpandedIds(new Set([...expandedIds, locatedId]));
  }

  const setExpanded = useCallback((id: string, isExpanded: boolean) => {
    setExpandedIds((current) => {
      const next = new Set(current);
      if (isExpanded) next.add(id);
      else next.delete(id);
      return next;
    });
  }, []);

  function changeMode(mailExpandMode: MailExpandMode) {
    setMode(mailExpandMode);
    setExpandedIds(toStableIds(getExpandMailIdsByExpandMode[mailExpandMode](mailList)));
    globalConfigSDK.updateUserSetting({ mailExpandMode });
  }

  return { mode, changeMode, expandedIds, setExpanded };
}
