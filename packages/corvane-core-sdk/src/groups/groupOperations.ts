import { type EitherResult, ok } from 'corvane-err-utils';
import { MailGroupInfoStatus, MailGroupType } from 'corvane-interface';
import { emailKey, isSameEmail, sortedEmailKeys } from 'corvane-spec';
import { confirmIfLost } from 'corvane-utils';
import { type CreationForm, CreationGuard } from '../base/CreationGuard.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';

type Group = { groupEmail: string };
type NamedGroup = Group & { groupName: string };
type MemberChange = Group & { groupMembersEmails: readonly string[] };
type AdministratorChange = NamedGroup & { groupNewAdministratorsEmails: readonly string[] };
type Outcome = Promise<EitherResult<undefined>>;

const creations = new CreationGuard<NamedGroup>();

function toRequestJson({ groupName, groupEmail }: NamedGroup): string {
  return JSON.stringify({
    mailGroupType: MailGroupType.ComboGroup,
    name: groupName.trim(),
    email: groupEmail,
    status: MailGroupInfoStatus.NORMAL,
  });
}

async function announce(
  { globalEventBus }: SdkDeps,
  request: Promise<EitherResult<unknown>>,
  event: `Group${'MembersUpdate' | 'AdministratorsUpdate' | 'Delete' | 'Rename' | 'Exit'}`,
  { groupEmail }: Group,
): Outcome {
  const response = await request;
  if (response.isErr()) return response;
  globalEventBus.emit(event, { groupEmail });
  return ok();
}

function changeMembers(
  deps: SdkDeps,
  key: 'GroupMembersUpdate' | 'GroupRemoveMembers',
  change: MemberChange,
): Outcome {
  const request = deps.requestClient.request(key, {
    address: change.groupEmail,
    mailGroupMembers: JSON.stringify(change.groupMembersEmails),
  });
  return announce(deps, request, 'GroupMembersUpdate', change);
}

/** The user may no longer be an administrator then, and a second attempt would be refused. */
function saveAdministrators({ requestClient }: SdkDeps, change: AdministratorChange) {
  const { groupEmail: address, groupNewAdministratorsEmails: wanted } = change;
  return confirmIfLost<unknown>(
    () =>
      requestClient.request('GroupSaveGroup', {
        requestJson: toRequestJson(change),
        isCreate: '0',
        adminList: JSON.stringify(wanted),
        approverList: '[]',
      }),
    async () =>
      (await requestClient.request('GroupGetAdministratorList', { address })).applyOnOk(
        ({ dataList = [] }) => {
          const present = sortedEmailKeys(dataList);
          const isSaved = JSON.stringify(present) === JSON.stringify(wanted.map(emailKey).sort());
          return isSaved || undefined;
        },
      ),
  );
}

export async function createGroup(deps: SdkDeps, group: NamedGroup, form?: CreationForm): Outcome {
  const { requestClient, globalEventBus } = deps;
  const { groupEmail } = group;
  const groupName = group.groupName.trim();
  const created = await creations.create(globalEventBus, {
    // Nothing else can have the address.
    content: groupEmail,
    form,
    sent: { groupEmail, groupName },
    async find(earlier) {
      // The form has another address by now, which a group can't change.
      if (!isSameEmail(earlier.groupEmail, groupEmail)) return ok(undefined);
      return (await requestClient.request('GroupGetGroupList', {})).applyOnOk(({ dataList = [] }) =>
        dataList.find(
          ({ email, name }) => isSameEmail(email, groupEmail) && name === earlier.groupName,
        ),
      );
    },
    async save(found) {
      if (found) {
        const isRenamed = found.name !== groupName;
        const renamed = isRenamed
          ? await renameGroup(deps, { ...group, groupNewName: groupName })
          : ok();
        return renamed.applyOnOk(() => found);
      }
      const response = await requestClient.request('GroupSaveGroup', {
        requestJson: toRequestJson(group),
        isCreate: '1',
        adminList: '[]',
      });
      return response.applyOnOk(({ data }) => data);
    },
  });
  if (created.isErr()) return created;
  const { relatedTagId } = created.value ?? {};
  globalEventBus.emit('GroupCreate', { groupEmail, groupName, relatedTagId });
  return ok();
}

export function renameGroup(deps: SdkDeps, group: Group & { groupNewName: string }): Outcome {
  const requestJson = toRequestJson({ ...group, groupName: group.groupNewName });
  const request = deps.requestClient.request('GroupSaveGroup', { requestJson, isCreate: '0' });
  return announce(deps, request, 'GroupRename', group);
}

export function deleteGroup(deps: SdkDeps, group: Group): Outcome {
  const addresses = JSON.stringify([group.groupEmail]);
  const request = deps.requestClient.request('GroupDeleteGroup', { addresses, isComboGroup: 1 });
  return announce(deps, request, 'GroupDelete', group);
}

/** Adds members; the present ones stay. */
export function saveGroupMembers(deps: SdkDeps, change: MemberChange): Outcome {
  return changeMembers(deps, 'GroupMembersUpdate', change);
}

export function removeGroupMembers(deps: SdkDeps, change: MemberChange): Outcome {
  return changeMembers(deps, 'GroupRemoveMembers', change);
}

export function exitGroupForMember(deps: SdkDeps, group: Group): Outcome {
  const { groupEmail: address } = group;
  const request = confirmIfLost<unknown>(
    () => deps.requestClient.request('GroupExitGroupForMember', { address, isExit: '1' }),
    async () =>
      (await deps.requestClient.request('GroupGetGroupList', {})).applyOnOk(({ dataList = [] }) =>
        dataList.some(({ email }) => isSameEmail(email, address)) ? undefined : true,
      ),
  );
  return announce(deps, request, 'GroupExit', group);
}

/** Hands the administration over, then leaves. */
export async function exitGroupForAdministrator(
  deps: SdkDeps,
  change: AdministratorChange,
): Outcome {
  const saved = await saveAdministrators(deps, change);
  if (saved.isErr()) return saved;
  const left = await exitGroupForMember(deps, change);
  // The user is still a member, but no longer an administrator.
  if (left.isErr()) {
    deps.globalEventBus.emit('GroupAdministratorsUpdate', { groupEmail: change.groupEmail });
  }
  return left;
}

/** Replaces the administrators, after making them members. */
export async function updateGroupAdministratorList(
  deps: SdkDeps,
  change: AdministratorChange,
): Outcome {
  const { groupEmail, groupNewAdministratorsEmails: groupMembersEmails } = change;
  const added = await saveGroupMembers(deps, { groupEmail, groupMembersEmails });
  if (added.isErr()) return added;
  return announce(deps, saveAdministrators(deps, change), 'GroupAdministratorsUpdate', change);
}
