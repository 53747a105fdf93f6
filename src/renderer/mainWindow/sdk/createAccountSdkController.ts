/*
 * Starts accounts on demand and keeps them in a map by account ID. The entry is stored as soon as
 * a start begins, so later requests share its promise, and the instance is added once the start
 * succeeds. Whether a start still counts is decided by the identity of its entry, because a
 * release may have removed or replaced it meanwhile. Failed starts end as err results, not
 * rejections.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreSDK } from '#web/hooks/host/index.ts';
import { createDesktopAttachmentResourceAccessor } from '#web/service/attachmentAccess/index.ts';
import { pageTracker } from '#web/service/tracking/index.ts';
import { norvo } from '../../norvo.ts';
import type { RunningAccount } from './withRefreshLoop.ts';

export type AccountSdkInstance = Pick<
  RunningAccount,
  'startupData' | 'refreshStartupData' | 'dispose'
> & { sdk: CoreSDK };

export type AccountSdkController = ReturnType<typeof createAccountSdkController>;

/**
 * `starting` settles for success and failure alike. `instance` is set only after a success, for
 * callers that can't wait.
 */
type Entry = {
  starting: Promise<EitherResult<AccountSdkInstance>>;
  instance?: AccountSdkInstance;
};

/** Holds at most one SDK instance per account. */
export function createAccountSdkController(
  initAccount: (accountId: string) => Promise<EitherResult<RunningAccount>>,
) {
  const entries = new Map<string, Entry>();

  function start(accountId: string): Entry {
    // The callbacks may refer to `entry` and to the map because promise callbacks run only after
    // `start` has stored the entry and returned.
    const entry: Entry = {
      starting: initAccount(accountId)
        .catch(toStartFailure)
        .then((account) => {
          // Compares entries, not IDs: after a release and a new start, the map holds another
          // entry under the same ID, which this older start must not delete.
          const isCurrent = entries.get(accountId) === entry;
          if (account.isErr()) {
            // Forgotten, so that the next request tries again.
            if (isCurrent) entries.delete(accountId);
            return account;
          }
          if (!isCurrent) {
            account.value.dispose();
            const reason = `The account ${accountId} was released while it started.`;
            return err({ code: GlobalErrCode.ACCOUNT_NOT_FOUND, reason });
          }
          // Runs only for a start that still counts, as `toCoreSdk` connects the SDK's log to the
          // page tracker.
          entry.instance = { ...account.value, sdk: toCoreSdk(accountId, account.value) };
          return ok(entry.instance);
        }),
    };
    entries.set(accountId, entry);
    return entry;
  }

  return {
    requireInstance: (accountId: string) => (entries.get(accountId) ?? start(accountId)).starting,
    /** Returns the SDK only if it has finished starting. */
    getRunningSdk: (accountId: string) => entries.get(accountId)?.instance?.sdk,
    /** The accounts that are running or starting. */
    getAccountIds: () => [...entries.keys()],
    /** Does nothing for an account without an instance. */
    async refreshStartupData(accountId: string): Promise<void> {
      // Waits for a start in progress, so a refresh requested early isn't lost. A missing entry or
      // a failed start ends here without a fetch.
      const instance = await entries.get(accountId)?.starting;
      const fresh = instance?.isOk() ? await instance.value.refreshStartupData() : undefined;
      if (fresh?.isErr()) console.error('Failed to refresh the start-up data', fresh.value);
    },
    release(accountId: string): void {
      // An account still starting has no instance to dispose; its start finds the entry gone and
      // disposes the result itself.
      const instance = entries.get(accountId)?.instance;
      entries.delete(accountId);
      instance?.dispose();
    },
  };
}

/** Unusable start-up data of one account must not keep the others from starting. */
function toStartFailure(cause: unknown): EitherResult<RunningAccount> {
  console.error('Failed to start an account', cause);
  return err({
    code: GlobalErrCode.DESKTOP_REQUEST_STARTUP_INFO_ERROR,
    reason: "The account's start-up data can't be used.",
    cause,
  });
}

function toCoreSdk(accountId: string, account: RunningAccount): CoreSDK {
  // Leaves `init` out, as createInitAccount has already called it and the SDK's users have no
  // reason to run it again.
  const { init: _init, ...areas } = account.sdkInstance;
  areas.logSDK.onRecord(pageTracker.record);
  return {
    ...areas,
    accountId,
    accountEndpoint: account.accountEndpoint,
    requestClient: account.requestClient,
    accessTokenManager: account.accessTokenManager,
    attachmentResourceAccessor: createDesktopAttachmentResourceAccessor({
      accountId,
      apiOrigin: account.accountEndpoint.apiOrigin,
      signUri: norvo.downloadFile.signAttachmentUri,
    }),
    uiFeatures: account.uiFeatures,
    isSyncFailed: account.isSyncFailed,
    // A getter, so each read asks for the current ability. Spreading this object would freeze the
    // value at that moment.
    get serverAbility() {
      return areas.getServerAbility();
    },
  };
}
