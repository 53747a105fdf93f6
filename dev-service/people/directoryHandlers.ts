/*
 * Answers requests about departments, colleagues and meeting rooms by reading the call's directory
 * and shaping the result for the client. A handler checks its parameters, looks up departments or
 * people, then cuts a page or maps the entries; none of them changes the directory. Meeting rooms
 * come from a constant list of their own and appear as one special department, which is why
 * several steps treat roomDepartmentId apart. Single departments and lists of children run through
 * toDepartment, which looks one level down for its flags.
 */
import type { RPCDepartment } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';
import { z } from 'zod';
import {
  type Department,
  meetingRooms,
  roomDepartmentId,
  rootDepartmentId,
} from '../directory/directory.ts';
import { type Call, flag, type Handlers, handler, jsonText, number } from '../handlers/Handler.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { aliasesOf } from '../settings/senders.ts';
import { chainOf } from './Directory.ts';
import { matching, pageAfterCursor } from './lists.ts';
import { emailList } from './mailGroupRules.ts';
import { toAccountListEntry, toDirectoryUser, userIdOf } from './peopleRecords.ts';

const id = z.string();
const ids = z.array(id).max(100);
/**
 * A request without an offset starts at the first entry, while a page size has no default here.
 */
const offset = number.int().min(0).default(0);
const limit = number.int().min(1).max(100);

/** The gateway keeps the meeting rooms out of the department tree. */
function childrenOf({ directory }: Call, parentId: string): Department[] {
  // Direct children only. The room department is dropped even where its parentId matches, but it
  // can still be fetched by its id.
  return directory
    .departments()
    .filter((each) => each.parentId === parentId && each.id !== roomDepartmentId);
}

function toDepartment({ id, name, parentId, groupEmail }: Department, call: Call): RPCDepartment {
  // The rooms are not looked up through membersOf, so the room department is declared to have
  // users without asking.
  const hasUsers = id === roomDepartmentId || call.directory.membersOf(id).length > 0;
  // Going through childrenOf keeps this flag in step with the list of subdepartments: a department
  // whose only child is the room department reports false.
  const hasSubDepartments = childrenOf(call, id).length > 0;
  return { id, name, parentId, email: groupEmail, hasUsers, hasSubDepartments };
}

/**
 * The department is looked up on each request and not when the handlers are built, so the answer
 * follows the current directory.
 */
const departmentHandler = (id: string) =>
  handler({}, (_, call) => toDepartment(call.directory.requireDepartment(id), call));

const toRoom = ({ email, name }: Person) => ({ email, name, departmentIds: [roomDepartmentId] });

/**
 * Two request shapes end as the same { departmentId, offset, limit }. A JSON query naming 'yard'
 * with offset 20 and length 10 becomes departmentId 'yard', offset 20, limit 10; a request without
 * a query fails the first shape and is tried as the flat one.
 */
const accountPage = z.union([
  z
    .object({ query: jsonText(z.object({ departmentId: id })), offset, length: limit })
    .transform(({ query, length, offset }) => ({ ...query, offset, limit: length })),
  z.object({ departmentId: id, offset, limit }),
]);

export const directoryHandlers: Handlers = {
  DirectoryGetAllDepartments: handler({}, (_, { directory, mailGroups }) => ({
    rootDepartmentId,
    usedAccountNum: directory.staff().length,
    usedMailGroupNum: mailGroups.list().length,
    departments: directory.departments().map(({ id, parentId, name, groupEmail }) => ({
      id,
      parentId,
      name,
      mailGroupEmail: groupEmail,
      accountNum: (id === roomDepartmentId ? meetingRooms : directory.membersOf(id)).length,
      accountHasResource: id === roomDepartmentId,
    })),
  })),

  DirectoryGetRootDepartment: departmentHandler(rootDepartmentId),
  DirectoryGetRootMeetingRoomDepartment: departmentHandler(roomDepartmentId),

  DirectoryGetDepartment: handler({ id }, ({ id }, call) =>
    toDepartment(call.directory.requireDepartment(id), call),
  ),

  DirectoryGetDepartments: handler({ ids }, ({ ids }, call) => ({
    departments: call.directory
      .departments()
      .filter(({ id }) => ids.includes(id))
      .map((department) => toDepartment(department, call)),
  })),

  DirectoryGetDepartmentsChain: handler({ ids: ids.max(50) }, ({ ids }, { directory }) => ({
    departmentsChains: ids
      .map((id) => ({ id, departments: chainOf(directory.departments(), id) }))
      .filter(({ departments }) => departments.length > 0),
  })),

  DirectoryGetSubDepartmentList: handler({ id, offset, limit }, ({ id, offset, limit }, call) => {
    // requireDepartment comes first so that an unknown id is not answered as a department without
    // children.
    const children = childrenOf(call, call.directory.requireDepartment(id).id);
    // With 45 children, offset 40 and limit 20 give the last five. An offset past the end gives an
    // empty page, and the total stays 45.
    const page = children.slice(offset, offset + limit);
    return { departments: page.map((each) => toDepartment(each, call)), total: children.length };
  }),

  AccountGetAccountList(parameters, { directory }) {
    const { departmentId, offset, limit } = accountPage.parse(parameters);
    const members = directory.membersOf(directory.requireDepartment(departmentId).id);
    const page = members.slice(offset, offset + limit).map(toAccountListEntry);
    // The gateway's name for the page is `users`.
    return { ['query' in parameters ? 'dataList' : 'users']: page, total: members.length };
  },

  AccountGetAccountTeam: handler(
    { email: z.string(), includeSupervisor: flag, nextLevel: flag },
    ({ email, includeSupervisor, nextLevel }, { directory }) => {
      const colleague = directory.find(email);
      if (!colleague) throw new ServiceRefusal('account.notFound', `${email} is not a colleague.`);
      const manager = directory.managerOf(colleague);
      // With nextLevel the team is whoever reports to the colleague; otherwise it is everyone who
      // shares the colleague's manager, the colleague included.
      const leader = nextLevel ? colleague : manager;
      // Managers are compared by identity, so managerOf has to return the same object for the same
      // person. For a colleague without a manager, the team is the staff for whom managerOf gives
      // that same empty result.
      const team = directory.staff().filter((each) => directory.managerOf(each) === leader);
      // The supervisor is the colleague's own manager, with nextLevel too, and is listed first.
      // Without a manager nothing is put in front.
      const listed = includeSupervisor && manager ? [manager, ...team] : team;
      return { dataList: listed.map(toAccountListEntry) };
    },
  ),

  AccountGetAccountAliases: handler(
    { from: emailList.default([]), to: emailList.default([]) },
    ({ from, to }, { accounts }) => ({
      dataList: [...new Set([...from, ...to])].flatMap((email) => {
        const account = accounts.find(email);
        // An address without an account is left out of the list and does not fail the request.
        return account ? { email, aliases: [...aliasesOf(account)] } : [];
      }),
    }),
  ),

  DirectoryGetAccountsByUids: handler({ ids }, ({ ids }, call) => ({
    users: call.directory
      .staff()
      .filter((colleague) => ids.includes(userIdOf(colleague, call)))
      .map((colleague) => toDirectoryUser(colleague, call)),
  })),

  DirectoryGetPeopleByEmails: handler({ emails: ids }, ({ emails }, call) => ({
    users: emails
      .flatMap((email) => call.directory.find(email) ?? [])
      .map((colleague) => toDirectoryUser(colleague, call)),
  })),

  DirectoryGetUserCustomFields: handler({ email: z.string() }, ({ email }, { directory }) => {
    const colleague = directory.find(email);
    // An unknown email address falls back to a department id that is not in this list, so it gets
    // an empty list of fields and no refusal.
    const hasRadio = ['operations', 'quayside', 'yard'].includes(colleague?.departmentId ?? '');
    return { fields: hasRadio ? [{ name: 'Radio channel', value: 'VHF 12' }] : [] };
  }),

  DirectoryGetSuggestedMeetingRooms: handler({}, () => ({
    users: meetingRooms.slice(0, 2).map(toRoom),
  })),

  GetMeetingRoomByKeyword: handler(
    { keyword: z.string(), size: limit.default(20), cursor: z.string().optional() },
    ({ keyword, ...position }) => {
      // position holds size and cursor; what comes back beside the items is hasMore and
      // nextCursor, which go to the client unchanged.
      const { items, ...paging } = pageAfterCursor(matching(meetingRooms, keyword), position);
      return { users: items.map(toRoom), ...paging };
    },
  ),
};
