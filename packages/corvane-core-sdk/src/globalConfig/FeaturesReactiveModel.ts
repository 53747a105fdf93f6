import type { RequestClient } from 'corvane-request-routes';
import { QueryReactiveModel } from '../base/QueryReactiveModel.ts';
import type { SwitchValues } from './records.ts';

export class FeaturesReactiveModel extends QueryReactiveModel<{ features: SwitchValues }> {
  protected override readonly isForAccount = true;

  constructor({ requestClient }: { requestClient: RequestClient }) {
    super({
      empty: { features: {} },
      async fetch() {
        const response = await requestClient.request('Features', { client: 'web' });
        return response.applyOnOk(({ features = [], isKept }) => ({
          isKept,
          features: Object.fromEntries(
            features.map((item) => [item.featureKey, item.featureValue]),
          ),
        }));
      },
    });
  }
}
