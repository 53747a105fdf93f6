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

const responseSchema = z.object({
  features: z.optional(z.array(z.object({ featureKey: z.string() }))),
});

export class FeaturesReactiveModel extends ReactiveModel<FeaturesValue> {
  private readonly requestClient: RequestClient;
  private readonly version = new VersionMutex();

  constructor({ requestClient }: { requestClient: RequestClient }) {
    super({ initValue: { features: {}, isLoading: true } });
    this.requestClient = requestClient;
    void this.reload();
  }

  async reload(): Promise<void> {
    const ticket = this.version.update();
    const response = await this.requestClient.request('Features', { client: 'web' });
    if (ticket.isExpired()) return;
    const result = checkResponse('Features', response, responseSchema);
    if (result.isErr()) {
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
    // It subscribes to nothing.
  }
}
