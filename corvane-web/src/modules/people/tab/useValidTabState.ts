/*
 * Narrows a people tab's state to what the account may open. A forbidden list is replaced by the
 * recent recipients, while a forbidden page of a mail group loses only its `extraInfo`. The
 * group's rights can be judged only once its info is there, so until then the state passes through
 * unchanged.
 */
import { useGlobalEnv } from '#web/hooks/index.ts';
import { useMailGroupInfo } from '../mailGroups/mailGroupHooks.ts';
import { PeopleNavKey } from '../peopleNavigation.ts';
import type { PeopleTabState } from '../peopleTabConfig.ts';
import {
  checkDetailInfoValid,
  getMailGroupRights,
  MailGroupCreationDetailId,
} from './peopleRoute.ts';

export function useMailgroupManagedListEnable(): boolean {
  // Only an explicit `false` turns this off; a config that is absent or lacks the key gives
  // `true`.
  return useGlobalEnv('booleanConfig')?.mailgroupManagedListEnable !== false;
}

/** Removes from a state what the account may not see. */
export function useValidTabState({
  tabState,
  isOrgDirectoryEnable,
  mailgroupManagedListEnable,
}: {
  tabState: PeopleTabState;
  isOrgDirectoryEnable: boolean;
  mailgroupManagedListEnable: boolean;
}): PeopleTabState {
  const { extraInfo, ...withoutPage } = tabState;
  const { accountId, navType, detailId } = tabState;
  const isMailGroup = navType === PeopleNavKey.MailGroup;
  const { mailGroupInfo } = useMailGroupInfo(
    // The request is heavy, and only a page of the group can turn out to be forbidden.
    extraInfo && isMailGroup && detailId !== MailGroupCreationDetailId ? detailId : undefined,
  );

  // Stands below the hook call, because hooks must run on each render. The fallback also drops
  // `detailId`, which belongs to the list being left.
  if (!isOrgDirectoryEnable && (isMailGroup || navType === PeopleNavKey.Directory)) {
    return { accountId, navType: PeopleNavKey.RecentRecipients };
  }
  if (!mailGroupInfo || !extraInfo) return tabState;
  const rights = getMailGroupRights(mailGroupInfo, mailgroupManagedListEnable);
  return checkDetailInfoValid({ detailInfo: extraInfo, ...rights }) ? tabState : withoutPage;
}
