/*
 * Keeps one account's unread count and new-mail flag in an observable, first from storage and then
 * from the account's SDK. The constructor starts the work: read the stored count, get the SDK,
 * subscribe, reconcile. Each later signal leads back to the reconcile step, which compares the
 * navigation with what is shown and writes a changed count to storage. The abort signal ends all
 * subscriptions, so the owner must call dispose when done.
 */
import type { MailIncrementUpdatePayload } from 'corvane-core-sdk/events';
import { observable } from 'corvane-utils';
import type { CoreSDK, GetAccountCoreSdk } from '#web/hooks/index.ts';
import { hasNavItemNewMailDot } from '../navCounts.ts';

/**
 * Signals in quick succession share one reconcile: updates at 0, 30 and 60 ms lead to a single run
 * at 110 ms.
 */
const ReconcileDelayMs = 50;
const StorageRetryDelayMs = 2000;

type CountStorage = Pick<Storage, 'getItem' | 'setItem'>;

export interface AccountRowCount {
  count?: number;
  hasNewMail: boolean;
}

/**
 * Empty id maps don't count as a change, so an increment with just newStableIds: {} gives false.
 */
const changesMail = (increment: MailIncrementUpdatePayload) =>
  [
    increment.newStableIds,
    increment.silenceNewStableIds,
    increment.updatedStableIds,
    increment.removedStableIds,
  ].some((ids) => ids && Object.keys(ids).length > 0);

/** An account's unread count. It is stored, so that it shows before the account's SDK is ready. */
export class AccountRowUnreadCount {
  readonly state = observable<AccountRowCount>({ hasNewMail: false });

  readonly #accountId: string;
  readonly #countKey: string;
  readonly #getAccountCoreSdk: GetAccountCoreSdk;
  readonly #getStorage?: () => Promise<CountStorage>;
  readonly #lifetime = new AbortController();
  #storage?: CountStorage;
  #sdk?: CoreSDK;
  /**
   * The count last read from storage or passed to it; an equal count is not written again.
   */
  #lastCount?: number;
  /**
   * Shared by the storage retry and the reconcile delay. They don't collide, since following the
   * SDK starts only after storage has been read.
   */
  #timer?: ReturnType<typeof setTimeout>;

  constructor(
    accountId: string,
    getAccountCoreSdk: GetAccountCoreSdk,
    getStorage?: () => Promise<CountStorage>,
  ) {
    this.#accountId = accountId;
    this.#countKey = `mail-account-unread-count:${accountId}`;
    this.#getAccountCoreSdk = getAccountCoreSdk;
    this.#getStorage = getStorage;
    void this.#start();
  }

  dispose(): void {
    this.#lifetime.abort();
    clearTimeout(this.#timer);
  }

  get #active(): boolean {
    return !this.#lifetime.signal.aborted;
  }

  async #start(): Promise<void> {
    try {
      this.#storage = await this.#getStorage?.();
      if (this.#active) this.#readStoredCount();
    } catch {
      // A failed read starts the whole sequence again after 2000 ms; the SDK is not requested
      // before the read succeeds.
      if (this.#active) this.#timer = setTimeout(() => void this.#start(), StorageRetryDelayMs);
      return;
    }
    if (!this.#active) return;
    const sdk = await this.#getAccountCoreSdk(this.#accountId);
    // Dispose may have run during the await. An aborted signal fires no second abort event, so
    // subscriptions made after that would stay for good.
    if (this.#active && sdk.isOk()) this.#follow(sdk.value);
  }

  #readStoredCount(): void {
    const stored = this.#storage?.getItem(this.#countKey) ?? '';
    // Digits alone are accepted: "12" gives 12, while a missing entry or "-1" leaves the state as
    // it is.
    if (!/^\d+$/.test(stored)) return;
    this.#lastCount = Number(stored);
    this.state.setValue({ ...this.state.getValue(), count: this.#lastCount });
  }

  #follow(sdk: CoreSDK): void {
    this.#sdk = sdk;
    const { signal } = this.#lifetime;
    const schedule = () => {
      clearTimeout(this.#timer);
      this.#timer = setTimeout(() => this.#reconcile(), ReconcileDelayMs);
    };
    const subscriptions = [
      sdk.mailSDK.getNavigationRM().onUpdate(this.#storage ? schedule : () => this.#reconcile()),
      sdk.globalConfigSDK.getUserSettingRM().onUpdate(schedule),
      sdk.isSyncFailed.subscribe(schedule),
      sdk.eventBus.on('MailIncrementUpdate', (increment) => {
        if (changesMail(increment)) schedule();
      }),
    ];
    for (const unsubscribe of subscriptions) signal.addEventListener('abort', unsubscribe);
    for (const type of ['online', 'offline']) window.addEventListener(type, schedule, { signal });
    document.addEventListener('visibilitychange', schedule, { signal });
    // Browsers send this event to other windows than the one that wrote. Their count is taken over
    // only while this window has no loaded navigation of its own, which otherwise decides.
    window.addEventListener(
      'storage',
      ({ key }) => key === this.#countKey && !this.#hasNavigation() && this.#readStoredCount(),
      { signal },
    );
    this.#reconcile();
  }

  #hasNavigation(): boolean {
    const navigation = this.#sdk?.mailSDK.getNavigationRM().value;
    return navigation !== undefined && !navigation.isLoading && !navigation.error;
  }

  #reconcile(): void {
    // While the navigation is loading or has failed, the count shown so far stays, also the one
    // from storage.
    if (!this.#sdk || !this.#hasNavigation()) return;
    const { folders, totalUnreadCount: count } = this.#sdk.mailSDK.getNavigationRM().value;
    const { userSetting } = this.#sdk.globalConfigSDK.getUserSettingRM().value;
    const notifyEnabled = userSetting.mailNotifyEnabled !== false;
    const hasNewMail = notifyEnabled && folders.some(hasNavItemNewMailDot);
    const shown = this.state.getValue();
    if (shown.count !== count || shown.hasNewMail !== hasNewMail) {
      this.state.setValue({ count, hasNewMail });
    }
    // State and storage are compared separately: a stored 5 confirmed by the SDK may still change
    // the dot, but causes no write.
    if (count === this.#lastCount) return;
    this.#lastCount = count;
    try {
      this.#storage?.setItem(this.#countKey, String(count));
    } catch {
      // The storage is full. The row works without it.
      this.#storage = undefined;
    }
  }
}
