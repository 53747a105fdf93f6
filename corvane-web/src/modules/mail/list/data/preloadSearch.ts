import type { MailListQueryParams } from 'corvane-core-sdk';
import { MailItemNameShowMode } from 'corvane-interface';
import type { CoreSDK } from '#web/hooks/index.ts';
import { scrollPageSize } from './lastFolderList.ts';

/** Requests the first results of a search, which the SDK keeps for the list that will show them. */
export async function preloadSearch(
  { mailSDK, settingsSDK }: CoreSDK,
  query: MailListQueryParams,
  { canBePaged }: { canBePaged: boolean },
): Promise<void> {
  const settings = canBePaged
    ? await settingsSDK.settingsV2.get(['mailListPageSizeV2'], { useCache: true })
    : undefined;
  const pageSize = settings?.isOk() ? settings.value.mailListPageSizeV2 : undefined;
  if (pageSize) mailSDK.getPaginationMailListRM(query, pageSize, MailItemNameShowMode.FROM);
  else mailSDK.getMailListRMV2(query, scrollPageSize, MailItemNameShowMode.FROM);
}
