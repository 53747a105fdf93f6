import type { MailListQueryParams } from 'corvane-core-sdk';
import type { MailItemType } from 'corvane-interface';
import type { TargetCommandInput } from '../../commands/menuAction.ts';
import { getItemId, isMailRow, type ListItem } from '../data/listItems.ts';
import type { MailListSelection } from '../selection/useMailListSelection.ts';

export interface CommandScope {
  query: MailListQueryParams;
  type: MailItemType;
  items: readonly ListItem[];
  selection: MailListSelection;
}

/** What a command acts on: the given row, or without one the ticked rows. */
export function getListTarget(
  { query, type, items, selection }: CommandScope,
  row: ListItem | undefined,
): TargetCommandInput {
  if (!row && selection.isVirtualSelectMode) {
    const { excludedListFromAll: excludeIds, selectedAt } = selection;
    const excluded = new Set(excludeIds);
    const loaded = items.filter((item) => !excluded.has(getItemId(item)));
    const newer = loaded.filter(({ timestamp }) => timestamp > selectedAt);
    const target = {
      ...{ type, ids: [], items: loaded },
      ...{ queryParams: query, excludeIds, selectedAt, includeIds: newer.map(getItemId) },
    };
    return { target, trait: { folderId: query.folderId } };
  }
  const ticked = new Set(row ? [] : selection.selectedList);
  // Of an item with several rows, the first one stands for it.
  const tickedItems = ticked.size > 0 ? items.filter((item) => ticked.delete(getItemId(item))) : [];
  const chosen = row ? [row] : tickedItems;
  const mails = chosen.filter(isMailRow);
  const [folderId, ...otherFolderIds] = new Set(mails.map((mail) => mail.folderId));
  return {
    target: { type, ids: chosen.map(getItemId), items: chosen },
    trait: {
      folderId: (otherFolderIds.length === 0 && folderId) || query.folderId,
      isE2eEncryptedMail: mails.some((mail) => mail.endToEndEncrypted),
      confidentialMailForbidOperation: mails.some(
        (mail) => mail.confidentialityForSave?.operationForbidden,
      ),
    },
  };
}
