/*
 * Manages who may act for a mailbox, and lists and accepts the mailboxes that others share with
 * the user. The functions keep no state of their own: they send requests through the given client
 * and pass an error result on to the caller. Writes drop the response value, so a caller learns
 * only whether they succeeded. Adding members and accepting an offer also give confirmIfLost a
 * check that reads the matching list to see whether the change is there.
 */
import type {
  RequestParameters,
  SharedMailboxTarget,
  SharedMemberGrant,
} from 'corvane-request-routes';
import { isSameEmail } from 'corvane-spec';
import { confirmIfLost } from 'corvane-utils';
import { withoutValue } from '../../base/withoutValue.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

/** The members who may act for a mailbox. */
export async function listSharedMembers(
  { requestClient }: SettingsDeps,
  page: RequestParameters<'AccountListSharedMembers'>,
) {
  const response = await requestClient.request('AccountListSharedMembers', page);
  // The total falls back to the number of members in this response, and a missing list counts as
  // empty, so an empty response gives [] and 0.
  return response.applyOnOk(({ members = [], total = members.length }) => ({ members, total }));
}

export async function addSharedMembers(
  { requestClient }: SettingsDeps,
  grants: RequestParameters<'AccountAddSharedMembers'>,
) {
  // The check below yields true only if each grant is listed, and undefined instead of false
  // otherwise.
  const { userIdOrEmail, members: added } = grants;
  // The service refuses members that have access already.
  const result = await confirmIfLost<unknown>(
    () => requestClient.request('AccountAddSharedMembers', grants),
    async () =>
      (await requestClient.request('AccountListSharedMembers', { userIdOrEmail })).applyOnOk(
        ({ members = [] }) => added.every((grant) => members.some(isSameGrant(grant))) || undefined,
      ),
  );
  return withoutValue(result);
}

/**
 * Relationships compare as sets, so order and repeats do not matter: [A, B] equals [B, A, A], but
 * [A] against [A, B] leaves B over and fails.
 */
const isSameGrant = (grant: SharedMemberGrant) => (member: SharedMemberGrant) =>
  isSameEmail(member.value, grant.value) &&
  new Set(member.relationships).symmetricDifference(new Set(grant.relationships)).size === 0;

export async function updateSharedMembers(
  { requestClient }: SettingsDeps,
  grants: RequestParameters<'AccountUpdateSharedMembers'>,
) {
  return withoutValue(await requestClient.request('AccountUpdateSharedMembers', grants));
}

export async function deleteSharedMembers(
  { requestClient }: SettingsDeps,
  members: RequestParameters<'AccountDeleteSharedMembers'>,
) {
  return withoutValue(await requestClient.request('AccountDeleteSharedMembers', members));
}

/** The mailboxes that others have shared with the user. */
export async function listSharedWithMe(
  { requestClient }: SettingsDeps,
  page: RequestParameters<'AccountListSharedWithMe'>,
) {
  const response = await requestClient.request('AccountListSharedWithMe', page);
  // Unlike in listSharedMembers, a missing total stays undefined.
  return response.applyOnOk(({ targets = [], total }) => ({ targets, total }));
}

/** Accepts the access that the owner of a mailbox has offered the user. */
export async function acceptDelegation(
  { requestClient }: SettingsDeps,
  offer: RequestParameters<'AccountAcceptSelfServiceDelegate'>,
) {
  const { ownerEmail, memberEmail: userIdOrEmail } = offer;
  // An empty email falls back to value as well, because of || instead of ??.
  const isOwner = ({ email, value = '' }: SharedMailboxTarget) =>
    isSameEmail(email || value, ownerEmail);
  const result = await confirmIfLost<unknown>(
    () => requestClient.request('AccountAcceptSelfServiceDelegate', offer),
    async () =>
      (await requestClient.request('AccountListSharedWithMe', { userIdOrEmail })).applyOnOk(
        ({ targets = [] }) => targets.some(isOwner) || undefined,
      ),
  );
  return withoutValue(result);
}
