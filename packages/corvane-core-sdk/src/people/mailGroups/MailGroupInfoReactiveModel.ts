import type { BasicError } from 'corvane-err-utils';
import type { MailGroupInfo } from 'corvane-request-routes';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import { createModelCache } from '../../base/createModelCache.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getOwnEmails } from '../../globalConfig/getOwnEmails.ts';
import type { VipContactListReactiveModel } from '../contacts/vipContacts.ts';
import { CacheMaxLength, MaxCacheAge } from '../lookupCache.ts';
import type { PeopleDeps } from '../peopleDeps.ts';

export interface MailGroupInfoValue {
  mailGroupInfo?: MailGroupInfo;
  isLoading: boolean;
  error?: BasicError;
  isVip: boolean;
  /** The account's login address, primary address and aliases. */
  myAddresses: readonly string[];
}

export function isMailGroupIdentifier(
  address: string,
  { email, displayEmail }: { email?: string; displayEmail?: string },
): boolean {
  return [email, displayEmail].some((known) => known?.toLowerCase() === address.toLowerCase());
}

export async function getMailGroupInfo(deps: SdkDeps, address: string) {
  const loginEmail = await deps.getUserSettingField('loginEmail');
  return deps.requestClient.request('MailGroupGetMailGroupInfo', { address, loginEmail });
}

/** The cache replaces a model whose first load failed. */
export class MailGroupInfoReactiveModel extends ReactiveModel<MailGroupInfoValue> {
  override isDropFromCache = false;
  private readonly deps: SdkDeps;
  private readonly address: string;
  private readonly vipList: VipContactListReactiveModel;
  private readonly subscriptions: (() => void)[];
  private readonly versions = new VersionMutex();
  private isFetching = false;

  constructor(deps: PeopleDeps, address: string) {
    super({ initValue: { isLoading: true, isVip: false, myAddresses: [] } });
    this.deps = deps;
    this.address = address;
    this.vipList = deps.getVipContactListRM();
    const settings = deps.getUserSettingRM();

    const followSettings = () => {
      this.setValue({ ...this.value, myAddresses: getOwnEmails(settings.value.userSetting) });
    };
    const followVipList = () => {
      const isVip = this.isVip(address);
      if (this.vipList.value.isLoading || isVip === this.value.isVip) return;
      this.setValue({ ...this.value, isVip });
    };
    followSettings();
    followVipList();
    this.subscriptions = [
      settings.onUpdate(followSettings),
      this.vipList.onUpdate(followVipList),
      deps.globalEventBus.on('MailGroupInfoUpdate', (update) => {
        const { mailGroupInfo: held } = this.value;
        if (!held || !isMailGroupIdentifier(update.address, held)) return;
        const given = Object.entries(update).filter(([, value]) => value !== undefined);
        this.setValue({ ...this.value, mailGroupInfo: { ...held, ...Object.fromEntries(given) } });
        // Saved settings can make the user an administrator, or no longer one. A load that began
        // before any update would undo it.
        if (update.displayName !== undefined || this.isFetching) void this.reload();
      }),
      // The user may be among the members who were added or removed.
      deps.globalEventBus.on('MailGroupMembersRefresh', () => void this.reload()),
    ];
    void this.reload();
  }

  deactivate(): void {
    for (const unsubscribe of this.subscriptions) unsubscribe();
  }

  /** Keeps the present record until the new one has arrived. */
  async reload(): Promise<void> {
    const { deps, address } = this;
    const ticket = this.versions.update();
    this.isFetching = true;
    const result = await getMailGroupInfo(deps, address);
    if (ticket.isExpired()) return;
    this.isFetching = false;
    // A failed refresh leaves the present record as it is.
    if (result.isErr() && this.value.mailGroupInfo) return;
    const outcome = result.isOk()
      ? {
          mailGroupInfo: result.value,
          isVip: this.isVip(result.value.displayEmail ?? address),
          error: undefined,
        }
      : { error: result.value };
    this.setValue({ ...this.value, ...outcome, isLoading: false });
  }

  private isVip(address: string): boolean {
    return this.vipList.value.entries.some((vip) => isMailGroupIdentifier(address, vip));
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
