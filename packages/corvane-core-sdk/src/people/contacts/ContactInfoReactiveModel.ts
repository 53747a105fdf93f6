import type { EitherResult } from 'corvane-err-utils';
import type { ContactBaseInfo, DirectoryUser, MailGroupInfo } from 'corvane-request-routes';
import { isSameEmail, isValidRecipientAddress } from 'corvane-spec';
import { startTimer } from 'corvane-utils';
import { createModelCache, getOrCreateModel } from '../../base/createModelCache.ts';
import { LoadingModel } from '../../base/LoadingModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getContactStorage } from '../contactStore.ts';
import { CacheMaxLength, MaxCacheAge } from '../lookupCache.ts';
import type { PeopleDeps } from '../peopleDeps.ts';
import { serviceLagMs } from './onContactsChange.ts';
import type { VipContactListReactiveModel } from './vipContacts.ts';

export interface ContactInfo {
  baseInfo: ContactBaseInfo & { firstName?: string; middleName?: string; lastName?: string };
  /** Absent for an email address that is not a saved contact. */
  contactId?: string;
  tagIdList?: readonly string[];
  /** By `ContactExtraFieldNames`. */
  otherInfo?: Readonly<Record<string, string>>;
  accountInfo?: DirectoryUser;
  mailGroupInfo?: MailGroupInfo;
}

interface Data {
  data?: ContactInfo;
  isVip: boolean;
}

async function loadByAddress(deps: SdkDeps, address: string): Promise<EitherResult<ContactInfo>> {
  const response = await deps.requestClient.request('ContactsGetContactInfoByEmailAddress', {
    emailAddress: address,
  });
  return response.applyOnOk((found) => {
    const { emailAddress, showName, contactId, tagIdList, otherInfo } = found;
    const { accountInfo, mailGroupInfo } = found;
    const displayEmail = accountInfo?.displayAlias || emailAddress;
    const baseInfo = { id: emailAddress, displayEmail, displayName: showName };
    return { baseInfo, contactId, tagIdList, otherInfo, accountInfo, mailGroupInfo };
  });
}

async function loadById(
  deps: SdkDeps,
  itemId: string,
): Promise<EitherResult<ContactInfo | undefined>> {
  const response = await deps.requestClient.request('ContactsGetContactDetail', {
    ...(await getContactStorage(deps)),
    itemId,
  });
  return response.applyOnOk(({ data }) => {
    if (!data) return undefined;
    const { baseInfo, firstName, middleName, lastName, tagIdList, fieldList = [] } = data;
    return {
      baseInfo: { ...baseInfo, firstName, middleName, lastName },
      contactId: baseInfo.id,
      tagIdList,
      otherInfo: Object.fromEntries(fieldList.map(({ name, value }) => [name, value])),
    };
  });
}

/** One personal contact by its id, or whatever is known of an email address. */
export class ContactInfoReactiveModel extends LoadingModel<Data> {
  override isDropFromCache = false;
  readonly #deps: SdkDeps;
  readonly #vipList: VipContactListReactiveModel;
  readonly #contactInfoId: string;
  #cancelReload: (() => void) | undefined;

  constructor(deps: SdkDeps, vipList: VipContactListReactiveModel, contactInfoId: string) {
    super({ initValue: { isVip: false, isLoading: true } });
    this.#deps = deps;
    this.#vipList = vipList;
    this.#contactInfoId = contactInfoId;

    const isOwnId = (id: string) => id === contactInfoId || id === this.value.data?.contactId;
    const reloadSoonIf = (isAffected: boolean) => {
      if (!isAffected) return;
      this.#cancelReload?.();
      this.#cancelReload = startTimer(() => void this.reload(), serviceLagMs);
    };
    this.addCleanup(() => this.#cancelReload?.());
    this.followFailedWrites();
    this.addCleanup(
      vipList.onUpdate(({ isLoading }) => {
        const isVip = this.#isVip(this.value.data);
        if (!isLoading && isVip !== this.value.isVip) this.patch({ isVip });
      }),
    );
    this.addCleanup(
      deps.globalEventBus.subscribe({
        ContactUpdate: ({ contactId, email, saved }) => {
          const { data } = this.value;
          // A form that opens before the reload already shows what has been saved.
          if (saved && data && data.contactId === contactId) {
            const { names, ...rest } = saved;
            const baseInfo = { ...data.baseInfo, ...names, displayEmail: email };
            // The service names a contact without a name by itself.
            baseInfo.displayName ||= data.baseInfo.displayName;
            this.commit({ data: { ...data, ...rest, baseInfo } });
          }
          reloadSoonIf(isOwnId(contactId) || email === contactInfoId);
        },
        ContactListItemsRemove: ({ contactIds }) => reloadSoonIf(contactIds.some(isOwnId)),
        ContactsImport: () => reloadSoonIf(true),
        RemoveContactFolder: ({ folderId }) =>
          reloadSoonIf(this.value.data?.tagIdList?.includes(folderId) ?? false),
      }),
    );
    void this.load();
  }

  protected override async fetch() {
    const deps = this.#deps;
    const id = this.#contactInfoId;
    const load = isValidRecipientAddress(id) ? loadByAddress : loadById;
    const result = await load(deps, id);
    return result.applyOnOk((data) => ({ data, isVip: this.#isVip(data) }));
  }

  #isVip(data: ContactInfo | undefined): boolean {
    const email = data?.baseInfo.displayEmail;
    if (!email) return false;
    return this.#vipList.value.entries.some((vip) => isSameEmail(vip.displayEmail, email));
  }
}

export function createContactInfoAPI(deps: PeopleDeps) {
  const cache = createModelCache<ContactInfoReactiveModel>(deps, {
    maxSize: CacheMaxLength,
    maxIdleMs: MaxCacheAge,
  });
  return {
    /** `contactInfoId` is an email address or a contact id. A failed load is retried. */
    getContactInfoRM({ contactInfoId }: { contactInfoId: string }) {
      const model = getOrCreateModel(
        cache,
        contactInfoId,
        () => new ContactInfoReactiveModel(deps, deps.getVipContactListRM(), contactInfoId),
      );
      if (model.value.error && !model.value.isLoading) void model.reload();
      return model;
    },
    resetCache: () => cache.clear(),
  };
}
