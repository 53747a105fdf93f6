import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type {
  ContactByEmail,
  DirectoryUser,
  MailGroupInfo,
  UserCustomField,
} from 'corvane-request-routes';
import { emailKey } from 'corvane-spec';
import { createControlledLRUCachePromiseFn } from 'corvane-utils';
import { QueryReactiveModel, type QueryValue } from '../../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { onContactsSettled } from '../contacts/onContactsChange.ts';
import { getUserDisplayName } from '../getUserDisplayName.ts';
import { CacheMaxLength, MaxCacheAge } from '../lookupCache.ts';
import { getMailGroupInfo } from '../mailGroups/MailGroupInfoReactiveModel.ts';

export type PeopleDetailScope = 'user' | 'mailGroup' | 'contact';

/** One result for each scope that was requested. */
interface PeopleDetail {
  userInfoRes?: EitherResult<DirectoryUser & { customFields?: UserCustomField[] }>;
  mailGroupInfoRes?: EitherResult<MailGroupInfo>;
  contactInfoRes?: EitherResult<ContactByEmail>;
}

export type PeopleDetailValue = QueryValue<PeopleDetail>;
export type PeopleDetailReactiveModel = QueryReactiveModel<PeopleDetail>;

/** The name and email address to show: the contact's, else the mail group's, else the user's. */
export function getBasicInfo({ userInfoRes, mailGroupInfoRes, contactInfoRes }: PeopleDetail) {
  if (contactInfoRes?.isOk() && contactInfoRes.value.email) {
    const { email, displayName } = contactInfoRes.value;
    return { displayName: displayName ?? email, displayEmail: email };
  }
  if (mailGroupInfoRes?.isOk()) {
    return { displayName: mailGroupInfoRes.value.name, displayEmail: mailGroupInfoRes.value.email };
  }
  if (userInfoRes?.isOk()) {
    const user = userInfoRes.value;
    return { displayName: getUserDisplayName(user), displayEmail: user.email };
  }
  return undefined;
}

function cacheByEmail<Value>(promiseFn: (email: string) => Promise<EitherResult<Value>>) {
  return createControlledLRUCachePromiseFn({
    promiseFn,
    calcCacheKeyFn: emailKey,
    config: { maxSize: CacheMaxLength, maxAgeMs: MaxCacheAge },
  });
}

export function createPeopleDetailRMFactory(deps: SdkDeps) {
  const { requestClient, globalEventBus } = deps;
  const users = cacheByEmail(async (email): Promise<EitherResult<DirectoryUser>> => {
    const response = await requestClient.request('DirectoryGetPeopleByEmails', { emails: [email] });
    if (response.isErr()) return response;
    const [user] = response.value.users ?? [];
    const reason = `user: "${email}" not found`;
    return user ? ok(user) : err({ code: GlobalErrCode.PEOPLE_USER_NOT_FOUND, reason });
  });
  const mailGroups = cacheByEmail((email) => getMailGroupInfo(deps, email));
  const contacts = cacheByEmail((email) =>
    requestClient.request('ContactsGetContactDetailByEmailV2', { email }),
  );
  const customFields = cacheByEmail((email) =>
    requestClient.request('DirectoryGetUserCustomFields', { email }),
  );

  // Registered before any model's listener, so that a model never reloads from a stale cache.
  const subscriptions = [
    onContactsSettled(deps, contacts.resetCache),
    globalEventBus.on('MailGroupInfoUpdate', mailGroups.resetCache),
  ];

  async function getUser(email: string, withCustomFields: boolean) {
    const user = await users.request(email);
    if (user.isErr() || !withCustomFields) return user;
    const custom = await customFields.request(email);
    return custom.isOk() ? ok({ ...user.value, customFields: custom.value.fields }) : user;
  }

  function getPeopleDetailRMByEmail(params: {
    email: string;
    scopes: readonly PeopleDetailScope[];
    enableCustomFields?: boolean;
  }): PeopleDetailReactiveModel {
    const { email, scopes, enableCustomFields = false } = params;
    return new QueryReactiveModel<PeopleDetail>({
      empty: {},
      async fetch() {
        const [userInfoRes, mailGroupInfoRes, contactInfoRes] = await Promise.all([
          scopes.includes('user') ? getUser(email, enableCustomFields) : undefined,
          scopes.includes('mailGroup') ? mailGroups.request(email) : undefined,
          scopes.includes('contact') ? contacts.request(email) : undefined,
        ]);
        return ok({ userInfoRes, mailGroupInfoRes, contactInfoRes });
      },
      startReactive: scopes.includes('contact')
        ? (reload) => onContactsSettled(deps, reload)
        : undefined,
    });
  }

  function dispose(): void {
    for (const unsubscribe of subscriptions) unsubscribe();
    for (const cache of [users, mailGroups, contacts, customFields]) cache.resetCache();
  }

  return { getPeopleDetailRMByEmail, dispose };
}
