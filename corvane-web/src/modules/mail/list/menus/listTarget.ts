import type { IMailData, MailListQueryParams } from 'corvane-core-sdk';
import { MailItemType } from 'corvane-interface';
import type { TargetCommandInput } from '../../commands/menuAction.ts';
import { getItemId, isMailRow, type ListItem } from '../data/listItems.ts';
import type { MailListSelection } from '../selection/useMailListSelection.ts';

export interface CommandScope {
  query: MailListQueryParams;
  type: MailItemType;
  items: readonly ListItem[];
  /** The mails of the expanded conversation, each of which has a row of its own. */
  expandedMails: readonly IMailData[];
  selection: MailListSelection;
}

/**
 * What a command acts on, for everything that starts one in a list: the row with the id, together with the
 * other ticked ones if it is ticked. Without an id, the ticked rows.
 */
export function getListTarget(
  { query, type, items, expandedMails, selection }: CommandScope,
  rowId: string | undefined,
): TargetCommandInput {
  // Mails of a conversation can't be ticked.
  const mail = expandedMails.find(({ mailId }) => mailId === rowId);
  const isTicked =
    rowId === undefined || (!mail && selection.getItemSelectionStatus(rowId).isSelected);
  if (isTicked && selection.isVirtualSelectMode) {
    const { excludedListFromAll: excludeIds, selectedAt } = selection;
    const excluded = new Set(excludeIds);
    const loaded = items.filter((item) => !excluded.has(getItemId(item)));
    // The query doesn't find all of these: a list of unread mail keeps what has been read since.
    const includeIds = loaded.map(getItemId);
    const target = {
      type,
      ids: [],
      items: loaded,
      queryParams: query,
      excludeIds,
      selectedAt,
      includeIds,
    };
    return { target, trait: { folderId: query.folderId } };
  }
  // Of an item with several rows, the first one stands for it.
  const ids = new Set(isTicked ? selection.selectedList : [rowId]);
  const chosen = items.filter((item) => ids.delete(getItemId(item)));
  const mails = mail ? [mail] : chosen.filter(isMailRow);
  const [folderId, ...otherFolderIds] = new Set(mails.map((one) => one.folderId));
  return {
    target: mail
      ? { type: MailItemType.mail, ids: [mail.mailId], items: [mail] }
      : { type, ids: chosen.map(getItemId), items: chosen },
    trait: {
      folderId: (otherFolderIds.length === 0 && folderId) || query.folderId,
      isE2eEncryptedMail: mails.some((one) => one.endToEndEncrypted),
      confidentialMailForbidOperation: mails.some(
        (one) => one.confidentialityForSave?.operationForbidden,
      ),
    },
  };
}
