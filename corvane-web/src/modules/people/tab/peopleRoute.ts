import { ContactsSystemFolderIds, type ValueOf } from 'corvane-interface';
import { isEmailAddress, type MailBox } from 'corvane-spec';
import {
  ContactDetailExtraInfoMap,
  DefaultListId,
  MailGroupDetailInfoPages,
  PeopleMailGroupListId,
  PeopleNavKey,
} from '../peopleNavigation.ts';
import type { PeopleTabState } from '../peopleTabConfig.ts';

export const ContactCreationDetailId = 'create-contact';
export const MailGroupCreationDetailId = 'create-mail-group';
export const ImportContactDetailId = 'import-contact';
export const ExportContactDetailId = 'export-contact';

const isValueOf =
  <Table extends Record<string, string>>(table: Table) =>
  (text: string | undefined): text is ValueOf<Table> =>
    Object.values(table).some((value) => value === text);

export const isValidPeopleNavType = isValueOf(PeopleNavKey);
export const isValidPeopleMailGroupListId = isValueOf(PeopleMailGroupListId);
export const isValidMailGroupDetailInfo = isValueOf(MailGroupDetailInfoPages);
const isValidContactDetailStaticExtraInfo = isValueOf(ContactDetailExtraInfoMap);

/** "edit", or the person with whom the form of a new contact starts. */
type ContactDetailExtraInfo = 'edit' | MailBox;

export function getValidContactDetailExtraInfo(text: string): ContactDetailExtraInfo | undefined {
  if (isValidContactDetailStaticExtraInfo(text)) return text;
  try {
    const { addr, name } = JSON.parse(text);
    if (typeof addr !== 'string' || !isEmailAddress(addr)) return undefined;
    return typeof name === 'string' ? { addr, name } : { addr };
  } catch {
    return undefined;
  }
}

export interface MailGroupRights {
  isAuditMembersEnable: boolean;
  isManageMembersEnable: boolean;
  isBasicSettingsEnable: boolean;
}

export function getMailGroupRights(
  { isAdmin = false, applyList = [] }: { isAdmin?: boolean; applyList?: readonly unknown[] },
  mailgroupManagedListEnable: boolean,
): MailGroupRights {
  return {
    isManageMembersEnable: isAdmin,
    isAuditMembersEnable: isAdmin && applyList.length > 0,
    isBasicSettingsEnable: isAdmin && mailgroupManagedListEnable,
  };
}

export function checkDetailInfoValid({
  detailInfo,
  ...rights
}: MailGroupRights & { detailInfo: string }): boolean {
  const { MailGroupBasicSettings, ManageMembers, MailGroupMemberAudit } = MailGroupDetailInfoPages;
  if (detailInfo === MailGroupBasicSettings) return rights.isBasicSettingsEnable;
  if (detailInfo === ManageMembers) return rights.isManageMembersEnable;
  return detailInfo !== MailGroupMemberAudit || rights.isAuditMembersEnable;
}

export type ModuleRouterState = { detailId?: string } & (
  | { navType: 'directory' | 'shared-contacts'; listId: string }
  | { navType: 'vip-contacts' | 'recent-recipients'; listId: string }
  | { navType: 'contacts'; listId: string; detailExtraInfo?: ContactDetailExtraInfo }
  | {
      navType: 'mail-group';
      listId: PeopleMailGroupListId;
      detailExtraInfo?: MailGroupDetailInfoPages;
    }
);

/** Goes to another place of the tab, on the same account. */
export type Navigate = (place: Omit<PeopleTabState, 'accountId'>) => void;

export const isCreation = (detailId: string | undefined) =>
  detailId === ContactCreationDetailId || detailId === MailGroupCreationDetailId;

export interface PageProps<NavType extends PeopleNavKey> {
  route: ModuleRouterState & { navType: NavType };
  navigate: Navigate;
}

export function toModuleRouterState(state: PeopleTabState): ModuleRouterState {
  const { listId, detailId, extraInfo } = state;
  const navType = isValidPeopleNavType(state.navType) ? state.navType : undefined;
  switch (navType) {
    case PeopleNavKey.Directory:
    case PeopleNavKey.SharedContacts:
      return { navType, listId: listId ?? DefaultListId, detailId };
    case PeopleNavKey.MailGroup:
      return {
        navType,
        listId: isValidPeopleMailGroupListId(listId) ? listId : PeopleMailGroupListId.Manage,
        detailId,
        detailExtraInfo: isValidMailGroupDetailInfo(extraInfo) ? extraInfo : undefined,
      };
    case PeopleNavKey.Contacts:
      return {
        navType,
        listId: listId ?? ContactsSystemFolderIds.AllMailContacts,
        detailId,
        detailExtraInfo: extraInfo ? getValidContactDetailExtraInfo(extraInfo) : undefined,
      };
    case PeopleNavKey.VipContacts:
      return { navType, listId: DefaultListId, detailId };
    default:
      return { navType: PeopleNavKey.RecentRecipients, listId: DefaultListId, detailId };
  }
}
