import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { NumericBoolean, PopAccountTypes } from 'corvane-interface';
import { toNumericBoolean } from 'corvane-interface';
import { CreationGuard } from '../../base/CreationGuard.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { announce } from '../announce.ts';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';
import {
  buildPopAccountForRequest,
  getPopAccountTotalEmailNumberFromNavData,
  type PopAccountInfo,
  type PopAccountInput,
  toPopAccountSettings,
} from './popAccountInfo.ts';

type Deps = SettingsDeps & Pick<SdkDeps, 'getMailNavigationRM'>;
type AccountKey = { popEmail: string; accountType: PopAccountTypes };
type Outcome = Promise<EitherResult<undefined>>;

const isSame = (a: AccountKey, b: AccountKey) =>
  a.popEmail === b.popEmail && a.accountType === b.accountType;

function withCount(deps: Deps, account: Omit<PopAccountInfo, 'totalEmailNum'>): PopAccountInfo {
  const navigation = deps.getMailNavigationRM().value;
  const count = navigation.isLoading
    ? 0
    : getPopAccountTotalEmailNumberFromNavData(account, navigation);
  return { ...account, totalEmailNum: count ?? 0 };
}

const updateTargetMissing = ({ popEmail }: AccountKey) =>
  err({
    code: GlobalErrCode.POP_ACCOUNT_UPDATE_FAILED_POP_ACCOUNT_NOT_EXISTS,
    reason: `can not find the popAccount (${popEmail}) in the popAccountsRM`,
  });

/** The external mailboxes that the service collects mail from, with their mail counts. */
export class PopAccountsReactiveModel extends SettingsModel<{
  popAccounts: readonly PopAccountInfo[];
}> {
  override isDropFromCache = false;

  readonly #getMailNavigationRM: Deps['getMailNavigationRM'];
  readonly #additions = new CreationGuard<AccountKey>();

  constructor(deps: Deps) {
    super(deps, {
      initial: { popAccounts: [] },
      async fetch() {
        const response = await deps.requestClient.request('SettingGeneralGetPopAccounts', {
          queryPop: 1,
        });
        return response.applyOnOk(({ popAccounts = [] }) => ({
          popAccounts: popAccounts.map((account) =>
            withCount(deps, {
              ...toPopAccountSettings(account),
              folderId: account.folderId ?? '',
              tagId: account.tagIds?.[0],
            }),
          ),
        }));
      },
    });
    this.#getMailNavigationRM = deps.getMailNavigationRM;
    this.addCleanup(
      deps.getMailNavigationRM().onUpdate(() => {
        const before = this.value.popAccounts;
        const popAccounts = before.map((account) => withCount(deps, account));
        if (
          popAccounts.some(
            ({ totalEmailNum }, index) => totalEmailNum !== before[index]?.totalEmailNum,
          )
        ) {
          this.patch({ popAccounts });
        }
      }),
    );
  }

  override reload() {
    return super.reload({ isSilence: true });
  }

  async add({ popAccount }: { popAccount: PopAccountInput }): Outcome {
    const { popEmail, accountType } = popAccount;
    const added = await this.#additions.create(this, {
      content: JSON.stringify([popEmail, accountType]),
      sent: { popEmail, accountType },
      find: async (earlier) =>
        (await this.fetch()).applyOnOk(({ popAccounts }) =>
          popAccounts.find((account) => isSame(account, earlier)),
        ),
      save: (found) =>
        found ? this.#save('SettingGeneralUpdatePopAccount', popAccount) : this.#addNew(popAccount),
    });
    if (added.isErr()) return added;
    // The service has created a folder for the account.
    void this.#getMailNavigationRM().reloadFolderAndTag();
    await this.reload();
    return ok();
  }

  async #addNew(popAccount: PopAccountInput): Outcome {
    if (this.value.popAccounts.some(({ popEmail }) => popEmail === popAccount.popEmail)) {
      return err({
        code: GlobalErrCode.POP_ACCOUNT_ADD_FAILED_POP_ACCOUNT_TO_ADD_ALREADY_EXISTS,
        reason: 'the popAccount to add already exists',
      });
    }
    return this.#save('SettingGeneralAddPopAccount', popAccount);
  }

  async update({ popAccount }: { popAccount: PopAccountInput }): Outcome {
    if (!this.#find(popAccount)) return updateTargetMissing(popAccount);
    const result = await this.#save('SettingGeneralUpdatePopAccount', popAccount);
    // The round trip through the wire form leaves the passwords behind.
    const settings = toPopAccountSettings(buildPopAccountForRequest(popAccount));
    if (result.isOk()) this.commit(this.#changed(popAccount, settings));
    return result;
  }

  async delete(key: AccountKey): Outcome {
    const account = this.#find(key);
    if (!account) {
      return err({
        code: GlobalErrCode.POP_ACCOUNT_DEL_FAILED_POP_ACCOUNT_NOT_EXISTS,
        reason: 'del popAccount failed: the popAccount to delete doesnot exist in popAccountsRM',
      });
    }
    const { popEmail, accountType, folderId, tagId } = account;
    const write = this.deps.requestClient.request('SettingGeneralDeletePopAccount', {
      popAccount: popEmail,
      accountType,
    });
    const result = await announce(this.deps, write, 'PopAccountsUpdate', {});
    if (result.isErr()) return result;
    this.deps.globalEventBus.emit('MailNavigationUpdate', {
      deleteFolderIds: tagId ? [] : [folderId],
      deleteTagIds: tagId ? [tagId] : [],
    });
    this.commit({ popAccounts: this.value.popAccounts.filter((other) => !isSame(other, key)) });
    return ok();
  }

  /** Switches automatic collection. With `receive`, the service also collects now. */
  async updateRetrival({
    autoReceive,
    receive,
    ...key
  }: AccountKey & { autoReceive: NumericBoolean; receive?: boolean }): Outcome {
    const account = this.#find(key);
    if (!account) return updateTargetMissing(key);
    return this.writeOptimistically(
      () => this.#changed(key, { autoReceive }),
      () => this.#changed(key, { autoReceive: account.autoReceive }),
      () =>
        this.deps.requestClient.request('SettingGeneralUpdatePopRetrieval', {
          popAccount: key.popEmail,
          accountType: key.accountType,
          automatic: autoReceive,
          receive: toNumericBoolean(receive),
        }),
    );
  }

  #find(key: AccountKey) {
    return this.value.popAccounts.find((account) => isSame(account, key));
  }

  #changed(key: AccountKey, changes: Partial<PopAccountInfo>) {
    return {
      popAccounts: this.value.popAccounts.map((account) =>
        isSame(account, key) ? { ...account, ...changes } : account,
      ),
    };
  }

  #save(
    key: 'SettingGeneralAddPopAccount' | 'SettingGeneralUpdatePopAccount',
    account: PopAccountInput,
  ) {
    const popAccountInfo = JSON.stringify(buildPopAccountForRequest(account));
    const write = this.deps.requestClient.request(key, { popAccountInfo });
    return announce(this.deps, write, 'PopAccountsUpdate', {});
  }
}
