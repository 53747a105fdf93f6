import { MailItemType } from 'corvane-interface';
import {
  getMailInput,
  getSessionInput,
  MailDetailV2,
  SessionDetailV2,
  useMail,
  useSession,
} from '../reading/index.ts';
import { useOnMailDelete } from '../shared/useOnMailDelete.ts';
import { DeletableItem } from './DeletableItem.tsx';

interface Closable {
  /** Called when the user removes the item, here or in a list. */
  onClose: () => void;
}

/** A mail that has a tab or popup window of its own. */
export function RemovableMail({
  onClose,
  ...props
}: Closable & { mailId: string; stableMimeId?: string }) {
  const { data } = useMail(props);
  useOnMailDelete(({ ids, itemType }) => {
    // A move changes the id.
    const isMeant = [props.mailId, data?.mailId].some((id) => id && ids.includes(id));
    if (itemType === MailItemType.mail && isMeant) onClose();
  });
  return (
    <DeletableItem input={data && getMailInput(data)}>
      <MailDetailV2 {...props} standalone />
    </DeletableItem>
  );
}

export interface StandaloneSession {
  sessionId: string;
  locateMailId?: string;
  listedFolderId?: string;
}

/** The same for a conversation. */
export function RemovableSession({ onClose, ...props }: Closable & StandaloneSession) {
  const { data, folderId } = useSession(props);
  useOnMailDelete(({ ids, itemType }) => {
    if (itemType === MailItemType.session && ids.includes(props.sessionId)) onClose();
  }, folderId);
  return (
    <DeletableItem input={data && getSessionInput(data, folderId)}>
      <SessionDetailV2 {...props} standalone />
    </DeletableItem>
  );
}
