import type { BasicError } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import * as z from 'zod/mini';
import { checkResponse } from '../base/checkResponse.ts';
import type { SwitchValues } from './records.ts';

export interface FeaturesValue {
  features: SwitchValues;
  isLoading: boolean;
  error?: BasicError;
}

const retryDelayMs = 10_000;

const responseSchema = z.object({
  features: z.optional(z.array(z.object({ featureKey: z.string() }))),
});

/** A failed load is retried, so that an offline start doesn't leave every switch unset. */
export class FeaturesReactiveModel extends ReactiveModel<FeaturesValue> {
  private readonly requestClient: RequestClient;
  private readonly version = new VersionMutex();
  private retryTimer: ReturnType<typeof setTimeout> | undefined;

  constructor({ requestClient }: { requestClient: RequestClient }) {
    super({ initValue: { features: {}, isLoading: true } });
    this.requestClient = requestClient;
    void this.reload();
  }

  async reload(): Promise<void> {
    clearTimeout(this.retryTimer);
    const ticket = this.version.update();
    const response = await this.requestClient.request('Features', { client: 'web' });
    if (ticket.isExpired()) return;
    const result = checkResponse('Features', response, responseSchema);
    if (result.isErr()) {
      this.retryTimer = setTimeout(() => this.reload(), retryDelayMs);
      this.setValue({ ...this.value, isLoading: false, error: result.value });
      return;
    }
    const { features = [] } = result.value;
    this.setValue({
      isLoading: false,
      features: Object.fromEntries(features.map((item) => [item.featureKey, item.featureValue])),
    });
  }

  override deactivate(): void {
    this.version.update();
    clearTimeout(this.retryTimer);
  }
}
