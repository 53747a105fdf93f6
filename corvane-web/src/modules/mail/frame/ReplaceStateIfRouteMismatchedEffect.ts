import { SystemFolderIds, SystemTagIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import { useEffect } from 'react';
import type { TabStateUpdate } from '#web/service/tabs/index.ts';
import { defaultMailTabState, type MailTabState } from '../routes/index.ts';
import { useNavigation } from '../shared/useNavigation.ts';

/** Sends the tab to the inbox when the folder or tag that it shows no longer exists. */
export function ReplaceStateIfRouteMismatchedEffect({
  navType,
  navId,
  replaceState,
}: {
  navType: MailNavType;
  navId: string;
  replaceState: (update: TabStateUpdate<MailTabState>) => void;
}) {
  const { isLoading, error, foldersIdMap, tagsIdMap } = useNavigation().navigationData;
  const isMissing =
    (navType === MailNavType.Folder && navId !== SystemFolderIds.inbox && !foldersIdMap[navId]) ||
    (navType === MailNavType.Tag && navId !== SystemTagIds.important && !tagsIdMap[navId]);
  // After a failed load the maps are empty, which says nothing about the folder.
  const isGone = isMissing && !isLoading && !error;

  useEffect(() => {
    if (isGone) replaceState(({ accountId }) => ({ ...defaultMailTabState, accountId }));
  }, [isGone, replaceState]);
  return null;
}
