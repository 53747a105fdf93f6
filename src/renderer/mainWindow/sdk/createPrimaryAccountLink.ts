/*
 * Turns the choice of a primary account into an observable state that goes from `starting` to
 * `ready` or `failed`, or to `none` without an account. Calls to `bind` may overlap; a generation
 * counter lets only the latest one publish its result. The SDK stays in the controller's hands,
 * and nothing here releases it.
 */
import type { BasicError } from 'corvane-err-utils';
import { observable, type ReadonlyObservable } from 'corvane-utils';
import {
  type CoreSDK,
  createRendererPreference,
  type LocalStateApi,
  type RendererPreference,
} from '#web/hooks/index.ts';
import type { AccountSdkController } from './createAccountSdkController.ts';

export type PrimaryAccountState =
  | { status: 'none' | 'starting' }
  | { status: 'failed'; error: BasicError }
  | { status: 'ready'; sdk: CoreSDK; preference: RendererPreference };

/** Holds the primary account's SDK and renderer preference, replacing them only with the account. */
export function createPrimaryAccountLink(
  { requireInstance }: Pick<AccountSdkController, 'requireInstance'>,
  localState: LocalStateApi,
) {
  const state = observable<PrimaryAccountState>({ status: 'none' });
  let boundAccountId: string | undefined;
  let generation = 0;

  async function bind(accountId: string | undefined): Promise<void> {
    // After a failure, the next snapshot tries the same account again.
    if (accountId === boundAccountId && state.getValue().status !== 'failed') return;
    // Set before the await, so a repeated call for an account that is still starting returns at
    // once.
    boundAccountId = accountId;
    const ownGeneration = ++generation;
    state.setValue({ status: accountId ? 'starting' : 'none' });
    if (!accountId) return;

    const instance = await requireInstance(accountId);
    if (ownGeneration !== generation) return;
    if (instance.isErr()) return state.setValue({ status: 'failed', error: instance.value });
    const { sdk } = instance.value;
    const preference = createRendererPreference({
      accountKey: `${sdk.accountEndpoint.apiOrigin}/${accountId.toLowerCase()}`,
      storage: () => localStorage,
      localState,
    });
    state.setValue({ status: 'ready', sdk, preference });
  }

  return { state: state as ReadonlyObservable<PrimaryAccountState>, bind };
}
