import type { ValueOf } from 'corvane-interface';

export const SystemFolderIds = {
  inbox: '2',
  sentitems: '1',
  spam: '3',
  ad: '4',
  draft: '5',
  deleted: '6',
  hidden: '8',
} as const;
export type SystemFolderId = ValueOf<typeof SystemFolderIds>;

export const allMailSystemFolderIds: readonly string[] = Object.values(SystemFolderIds);

/** Mail in these folders is left out of cross-folder lists and unread totals. */
export const NotEffectiveFolderIds: readonly string[] = [
  SystemFolderIds.deleted,
  SystemFolderIds.spam,
  SystemFolderIds.draft,
  SystemFolderIds.ad,
  SystemFolderIds.hidden,
];

/** The conversations of other folders still show this mail, but neither preview nor take it. */
export const DiscardedFolderIds: readonly string[] = [
  SystemFolderIds.deleted,
  SystemFolderIds.spam,
];

/** Flags are ordinary tags on the wire. */
export const SystemFlagIds = { followUp: '1', complete: '2', star: '3' } as const;
export type SystemFlagId = ValueOf<typeof SystemFlagIds>;

export const SystemTagIds = { important: '11' } as const;

export const SystemSearchIds = { unread: '0' } as const;
export type SystemSearchId = ValueOf<typeof SystemSearchIds>;

/** The query behind each built-in search. */
export const SystemSearchConfigs = {
  [SystemSearchIds.unread]: { hasRead: false, onlyEffectiveFolder: true },
} as const;

/** The tag that each flag command sets. */
export const MailChangeTagIds = {
  ChangeToCompleteMatter: SystemFlagIds.complete,
  ChangeToFollowUpMatter: SystemFlagIds.followUp,
  ChangeToImportantMatter: SystemTagIds.important,
} as const;

function nameOf<Name extends string>(ids: Readonly<Record<Name, string>>, id: string) {
  return (Object.keys(ids) as Name[]).find((name) => ids[name] === id);
}

export const getSysFolderNameById = (id: string) => nameOf(SystemFolderIds, id);
export const getSysFlagNameById = (id: string) => nameOf(SystemFlagIds, id);
export const getSysTagNameById = (id: string) => nameOf(SystemTagIds, id);
export const getSysSearchNameById = (id: string) => nameOf(SystemSearchIds, id);

export const isSystemFolderId = (id: string): id is SystemFolderId =>
  getSysFolderNameById(id) !== undefined;
export const isSystemFlagIdType = (id: string): id is SystemFlagId =>
  getSysFlagNameById(id) !== undefined;
export const isSystemSearchIdType = (id: string): id is SystemSearchId =>
  getSysSearchNameById(id) !== undefined;

/** The service keeps opened .eml files in the hidden folder. */
export function isMailInEmlHiddenFolder(folderId: string): boolean {
  return folderId === SystemFolderIds.hidden;
}
