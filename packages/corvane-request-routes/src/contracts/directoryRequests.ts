import type { DirectoryUser } from './peopleRequests.ts';

/** One page of what lies directly below a department or folder. */
type DirectoryPage = {
  id: string;
  limit?: number;
  offset?: number;
  managed?: boolean;
  $select?: string;
};

type NoParameters = Record<string, never>;

/** The organisation's departments, users, shared contacts and meeting rooms. */
export interface DirectoryRequests {
  DirectoryGetAllDepartments(parameters: NoParameters): DepartmentData;
  DirectoryGetRootDepartment(parameters: { $select: string }): RPCDepartment;
  DirectoryGetRootMeetingRoomDepartment(parameters: NoParameters): RPCDepartment;
  DirectoryGetDepartment(parameters: { id: string; $select: string }): RPCDepartment;
  DirectoryGetDepartments(parameters: { ids: string[] }): { departments?: RPCDepartment[] };
  DirectoryGetDepartmentsChain(parameters: { ids: string[] }): {
    departmentsChains?: { id?: string; departments?: Partial<RPCDepartment>[] }[];
  };
  DirectoryGetSubDepartmentList(parameters: DirectoryPage): {
    departments?: RPCDepartment[];
    total?: number;
  };

  DirectoryGetAccountsByUids(parameters: { ids: string[] }): { users?: DirectoryUser[] };
  DirectoryGetPeopleByEmails(parameters: { emails: string[] }): { users?: DirectoryUser[] };
  DirectoryGetUserCustomFields(parameters: { email: string }): { fields?: UserCustomField[] };

  DirectoryGetSuggestedMeetingRooms(parameters: NoParameters): { users: MeetingRoom[] };
  GetMeetingRoomByKeyword(parameters: {
    keyword: string;
    size?: number;
    cursor?: string;
  }): MeetingRoomPage;

  DirectoryGetRootSharedFolder(parameters: { $select: string }): SharedContactFolder;
  DirectoryGetSubSharedFoldersList(parameters: DirectoryPage): {
    folders?: SharedContactFolder[];
    total?: number;
  };
  DirectoryGetSharedFoldersChain(parameters: { id: string }): { folders?: SharedContactFolder[] };
  DirectoryGetSharedContact(parameters: { id: string; $select: string }): SharedContact;
  DirectoryGetSharedContactsList(parameters: DirectoryPage): SharedContactPage;
  DirectorySearchSharedContactsList(
    parameters: Omit<DirectoryPage, 'id'> & { keyword: string },
  ): SharedContactPage;
}

/** A department as the API gateway describes it. */
export interface RPCDepartment {
  id: string;
  name: string;
  parentId?: string;
  hasSubDepartments?: boolean;
  hasUsers?: boolean;
  /** The email address of the department's mail group. */
  email?: string;
}

/** The whole organisation, as the web-mail server describes it. */
export interface DepartmentData {
  departments: RawDepartment[];
  rootDepartmentId: string;
  usedMailGroupNum?: number;
  usedAccountNum?: number;
}

export interface RawDepartment {
  id: string;
  parentId: string;
  name: string;
  accountNum: number;
  mailGroupEmail?: string;
  /** Set on the department that holds the meeting rooms. */
  accountHasResource?: boolean;
}

/** A profile field that the organisation has defined for its users. */
export interface UserCustomField {
  name: string;
  value: string;
}

export interface MeetingRoom {
  email: string;
  name: string;
  avatar?: { url?: string };
  departmentIds?: string[];
}

export interface MeetingRoomPage {
  users: MeetingRoom[];
  nextCursor?: string;
  hasMore: boolean;
}

export interface SharedContactFolder {
  id: string;
  name: string;
  parentId?: string;
  childFolderCount?: number;
  contactCount?: number;
}

/** The fields after `folderId` arrive only when `$select` names them. */
export interface SharedContact {
  id: string;
  name?: string;
  email: string;
  folderId: string;
  workPhone?: string;
  phone?: string;
  homeAddress?: string;
  companyName?: string;
  jobTitle?: string;
  workAddress?: string;
  nickname?: string;
  manager?: string;
  info?: string;
  department?: string;
}

export interface SharedContactPage {
  contacts?: SharedContact[];
  total?: number;
}
