import { type BasicError, deserializeResult } from 'corvane-err-utils';
import { ReactiveModel } from 'corvane-utils';
import * as z from 'zod/mini';
import { checkResponse } from '../base/checkResponse.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';

export interface QuarantineAccount {
  email: string;
  /** False for the user's own mailbox. */
  authorized: boolean;
  /** Absent when the mail could not be counted. */
  mailNumber?: number;
}

export interface QuarantineAccountsValue {
  accounts: readonly QuarantineAccount[];
  /** True only until the first response; a reload keeps the current accounts. */
  isLoading: boolean;
  error?: BasicError;
}

const responseSchema = z.object({ accounts: z.array(z.object({ email: z.string() })) });

export class QuarantineAccountsReactiveModel extends ReactiveModel<QuarantineAccountsValue> {
  private readonly requestClient: SdkDeps['requestClient'];
  private readonly unsubscribe: () => void;
  private version = 0;

  constructor({
    requestClient,
    globalEventBus,
  }: Pick<SdkDeps, 'requestClient' | 'globalEventBus'>) {
    super({ initValue: { accounts: [], isLoading: true } });
    this.requestClient = requestClient;
    const reload = () => void this.reload();
    this.unsubscribe = globalEventBus.subscribe({
      QuarantineMailListUpdate: reload,
      QuarantineAuthorizedListUpdate: reload,
    });
    reload();
  }

  override deactivate(): void {
    this.version++;
    this.unsubscribe();
  }

  async reload(): Promise<void> {
    const version = ++this.version;
    const next = await this.load();
    if (version === this.version) this.setValue({ ...next, isLoading: false });
  }

  private async load(): Promise<Omit<QuarantineAccountsValue, 'isLoading'>> {
    const response = await this.requestClient.request('GetQuarantineAccounts', {});
    const listed = checkResponse('GetQuarantineAccounts', response, responseSchema);
    if (listed.isErr()) return { accounts: this.value.accounts, error: listed.value };

    const { accounts } = listed.value;
    const counts = await this.requestClient.request('GetQuarantineBatchMailNumber', {
      emails: accounts.map(({ email }) => email),
    });
    const totals = counts.isOk() ? counts.value.map((count) => deserializeResult(count)) : [];
    return {
      accounts: accounts.map((account, index) => {
        const count = totals[index];
        return { ...account, mailNumber: count?.isOk() ? count.value.total : undefined };
      }),
    };
  }
}
