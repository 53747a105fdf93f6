import type { MailGroupInfo } from 'corvane-request-routes';
import { isSameEmail } from 'corvane-spec';
import { createModelCache } from '../../base/createModelCache.ts';
import { LoadingModel } from '../../base/LoadingModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getOwnEmails } from '../../globalConfig/getOwnEmails.ts';
import type { VipContactListReactiveModel } from '../contacts/vipContacts.ts';
import { CacheMaxLength, MaxCacheAge } from '../lookupCache.ts';
import type { PeopleDeps } from '../peopleDeps.ts';
import { toApplyEntry } from './toApplyEntry.ts';

interface Data {
  mailGroupInfo?: MailGroupInfo;
  isVip: boolean;
  /** The account's login address, primary address and aliases. */
  myAddresses: readonly string[];
}

export function isMailGroupIdentifier(
  address: string,
  { email, displayEmail }: { email?: string; displayEmail?: string },
): boolean {
  return [email, displayEmail].some((known) => isSameEmail(known, address));
}

export async function getMailGroupInfo(deps: SdkDeps, address: string) {
  const loginEmail = await deps.getUserSettingField('loginEmail');
  const response = await deps.requestClient.request('MailGroupGetMailGroupInfo', {
    address,
    loginEmail,
  });
  return response.applyOnOk(({ applyList, ...info }) => ({
    ...info,
    applyList: applyList.map(toApplyEntry),
  }));
}

/** The cache replaces a model whose first load failed. */
export class MailGroupInfoReactiveModel extends LoadingModel<Data> {
  override isDropFromCache = false;
  readonly #deps: SdkDeps;
  readonly #address: string;
  readonly #vipList: VipContactListReactiveModel;

  constructor(deps: PeopleDeps, address: string) {
    super({ initValue: { isLoading: true, isVip: false, myAddresses: [] } });
    this.#deps = deps;
    this.#address = address;
    this.#vipList = deps.getVipContactListRM();
    const settings = deps.getUserSettingRM();

    const followSettings = () => {
      this.patch({ myAddresses: getOwnEmails(settings.value.userSetting) });
    };
    const followVipList = () => {
      const isVip = this.#isVip(address);
      if (this.#vipList.value.isLoading || isVip === this.value.isVip) return;
      this.patch({ isVip });
    };
    followSettings();
    followVipList();
    this.followFailedWrites();
    this.addCleanup(settings.onUpdate(followSettings));
    this.addCleanup(this.#vipList.onUpdate(followVipList));
    const refresh = () => void this.reload({ isSilence: true });
    this.addCleanup(
      deps.globalEventBus.subscribe({
        MailGroupInfoUpdate: (update) => {
          const { mailGroupInfo: held } = this.value;
          if (!held || !isMailGroupIdentifier(update.address, held)) return;
          const given = Object.entries(update).filter(([, value]) => value !== undefined);
          this.commit({ mailGroupInfo: { ...held, ...Object.fromEntries(given) } });
          // Saved settings can make the user an administrator, or no longer one.
          if (update.displayName !== undefined) refresh();
        },
        // The user may be among the members who were added or removed.
        MailGroupMembersRefresh: refresh,
      }),
    );
    void this.load();
  }

  protected override async fetch() {
    const result = await getMailGroupInfo(this.#deps, this.#address);
    return result.applyOnOk((mailGroupInfo) => ({
      mailGroupInfo,
      isVip: this.#isVip(mailGroupInfo.displayEmail ?? this.#address),
    }));
  }

  #isVip(address: string): boolean {
    return this.#vipList.value.entries.some((vip) => isMailGroupIdentifier(address, vip));
  }
}

export function createMailGroupInfoAPI(deps: PeopleDeps) {
  const cache = createModelCache<MailGroupInfoReactiveModel>(deps, {
    maxSize: CacheMaxLength,
    maxIdleMs: MaxCacheAge,
  });
  return {
    /** Returns a new model unless the cached one has loaded, or in any case with `refetch`. */
    getMailGroupInfoRM({ address, refetch = false }: { address: string; refetch?: boolean }) {
      const cached = refetch ? undefined : cache.get(address);
      if (cached?.value.mailGroupInfo) return cached;
      const model = new MailGroupInfoReactiveModel(deps, address);
      cache.set(address, model);
      return model;
    },
    resetCache: () => cache.clear(),
  };
}
