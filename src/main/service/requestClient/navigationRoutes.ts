import { isNotFound } from 'corvane-err-utils';
import { NumericBoolean } from 'corvane-interface';
import type { RequestClient, RequestParameters } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import type { NavigationSync } from '../incrementalSync/index.ts';
import { createGetNavigationHandler } from '../storageHandler/index.ts';

type TagEditKey =
  | 'NavigateCreateTag'
  | 'NavigateUpdateTag'
  | 'NavigateRenameTag'
  | 'NavigateChangeTagColor'
  | 'NavigateChangeTagOrder'
  | 'NavigateRemoveTag'
  | 'NavigateInitSystemTags';

/** Folders and tags from data.db, and the tag edits that it has to follow. */
export function createNavigationRoutes(
  requestFromService: RequestClient['request'],
  { folderDAO, tagDAO, ensureStored, syncTags }: NavigationSync,
): Partial<RequestRoutes> {
  const getNavigation = createGetNavigationHandler(folderDAO, tagDAO);

  const editTag =
    <Key extends TagEditKey>(key: Key) =>
    async (parameters: RequestParameters<Key>) => {
      const response = await requestFromService(key, parameters);
      // The edit stands even if this fails; the next synchronisation then picks it up.
      // A tag may have been removed by an attempt whose response got lost.
      if (response.isOk() || isNotFound(response.value)) await syncTags();
      return response;
    };

  return {
    async NavigateGetMailNavData(parameters) {
      const isServiceOnly = [parameters.queryPop, parameters.queryStack].includes(
        NumericBoolean.True,
      );
      return !isServiceOnly && (await ensureStored())
        ? getNavigation(parameters)
        : requestFromService('NavigateGetMailNavData', parameters);
    },
    NavigateCreateTag: editTag('NavigateCreateTag'),
    NavigateUpdateTag: editTag('NavigateUpdateTag'),
    NavigateRenameTag: editTag('NavigateRenameTag'),
    NavigateChangeTagColor: editTag('NavigateChangeTagColor'),
    NavigateChangeTagOrder: editTag('NavigateChangeTagOrder'),
    NavigateRemoveTag: editTag('NavigateRemoveTag'),
    NavigateInitSystemTags: editTag('NavigateInitSystemTags'),
  };
}
