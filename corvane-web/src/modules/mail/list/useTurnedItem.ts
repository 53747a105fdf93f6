import { useReactiveValue } from 'corvane-component';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailItemType } from 'corvane-interface';
import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import type { OpenItemParam } from './openItem.ts';

interface OpenItem {
  id: string | undefined;
  type: MailItemType | undefined;
  locateMailId: string | undefined;
  /** What the list shows; undefined until it has rows. */
  listType: MailItemType | undefined;
  folderId: string | undefined;
}

/**
 * The conversation of an open mail in a list of conversations. In a list of mails, the mail at which
 * the open conversation was entered, or else its newest one there.
 */
function useCounterpart(open: OpenItem): OpenItemParam | undefined {
  const { id, type, locateMailId, listType, folderId } = open;
  const { mailSDK } = useCoreSDK();
  const turningType = listType && type !== listType ? type : undefined;
  // The reading pane shares these models.
  const mail = useMemo(
    () =>
      id && turningType === MailItemType.mail ? mailSDK.getMailDetailRM({ mailId: id }) : undefined,
    [mailSDK, id, turningType],
  );
  const session = useMemo(
    () =>
      id && turningType === MailItemType.session
        ? mailSDK.getSessionDetailRM({ sessionId: id })
        : undefined,
    [mailSDK, id, turningType],
  );
  const sessionId = useReactiveValue(mail).value?.detail?.sessionId;
  const mails = useReactiveValue(session).value?.detail?.mailList;

  return useMemo(() => {
    if (mail && sessionId) return { id: sessionId, type: MailItemType.session, locateMailId: id };
    if (!session || !mails) return undefined;
    const listed = mails
      .filter((one) =>
        folderId ? one.folderId === folderId : one.folderId !== SystemFolderIds.draft,
      )
      .toSorted((a, b) => b.timestamp - a.timestamp);
    const { mailId } = listed.find((one) => one.mailId === locateMailId) ?? listed[0] ?? {};
    return mailId ? { id: mailId, type: MailItemType.mail, isDraftMail: false } : undefined;
  }, [mail, sessionId, session, mails, id, locateMailId, folderId]);
}

/**
 * When a list turns from mails to conversations or back, the open item turns with it, so that a row is
 * marked from which keys go on. `onTurned` is called once its row is marked.
 */
export function useTurnedItem({
  onTurn,
  onTurned,
  ...open
}: OpenItem & { onTurn: (id: string, item: OpenItemParam) => void; onTurned: () => void }): void {
  const counterpart = useCounterpart(open);
  const turnedInto = useRef<string>(undefined);
  const turn = useEffectEvent((item: OpenItemParam) => {
    turnedInto.current = item.id;
    if (open.id) onTurn(open.id, item);
  });
  useEffect(() => {
    if (counterpart) turn(counterpart);
  }, [counterpart]);

  const finish = useEffectEvent(onTurned);
  useEffect(() => {
    if (open.id && open.id === turnedInto.current) finish();
    turnedInto.current = undefined;
  }, [open.id]);
}
