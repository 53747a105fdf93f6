import type { MailItemType } from 'corvane-interface';
import { useCoreSDK } from '#web/hooks/index.ts';
import { UserTrackingId } from '#web/service/tracking/index.ts';
import { useRecordClick } from './useRecordClick.ts';

interface TagChangeLog {
  operation: 'add' | 'remove';
  tagIds: readonly string[];
  ids: readonly string[];
  type: MailItemType;
}

/** Records that the user corrected smart tags by hand. Other tags aren't recorded. */
export function useRecordAiTagLog() {
  const { mailSDK } = useCoreSDK();
  const recordClick = useRecordClick();
  return function recordAiTagLog({ operation, tagIds, ids, type }: TagChangeLog): void {
    const { tagsIdMap } = mailSDK.getNavigationRM().value;
    const smartTagIds = tagIds.filter((tagId) => tagsIdMap[tagId]?.ai);
    if (smartTagIds.length === 0) return;
    const details = { operation, tagIds: smartTagIds, type, itemCount: ids.length };
    recordClick(UserTrackingId.AiTagCorrection, JSON.stringify(details));
  };
}
