import type { RequestClient } from 'corvane-request-routes';
import * as z from 'zod/mini';
import { checkResponse } from '../base/checkResponse.ts';
import { QueryReactiveModel } from '../base/QueryReactiveModel.ts';
import type { SwitchValues } from './records.ts';

const retryDelayMs = 10_000;

const responseSchema = z.object({
  features: z.optional(z.array(z.object({ featureKey: z.string() }))),
});

/** A failed load is retried, so that an offline start doesn't leave every switch unset. */
export class FeaturesReactiveModel extends QueryReactiveModel<{ features: SwitchValues }> {
  constructor({ requestClient }: { requestClient: RequestClient }) {
    super({
      empty: { features: {} },
      async fetch() {
        const response = await requestClient.request('Features', { client: 'web' });
        return checkResponse('Features', response, responseSchema).applyOnOk(
          ({ features = [] }) => ({
            features: Object.fromEntries(
              features.map((item) => [item.featureKey, item.featureValue]),
            ),
          }),
        );
      },
    });
  }

  protected override getReloadDelayMs(hasFailed: boolean) {
    return hasFailed ? retryDelayMs : undefined;
  }
}
