import type { BasicError } from 'corvane-err-utils';
import type { OrganizationSettings, RequestClient } from 'corvane-request-routes';
import { ReactiveModel } from 'corvane-utils';
import * as z from 'zod/mini';
import { checkResponse } from '../base/checkResponse.ts';

export interface OrganizationSettingsValue {
  settings: OrganizationSettings;
  isLoading: boolean;
  error?: BasicError;
}

export class OrganizationSettingsReactiveModel extends ReactiveModel<OrganizationSettingsValue> {
  constructor({ requestClient }: { requestClient: RequestClient }) {
    super({ initValue: { settings: {}, isLoading: true } });
    void this.load(requestClient);
  }

  override deactivate(): void {
    // It subscribes to nothing.
  }

  private async load(requestClient: RequestClient): Promise<void> {
    const result = checkResponse(
      'GetOrganizationSettings',
      await requestClient.request('GetOrganizationSettings', {
        $select: 'showAliasesInContactSearch',
      }),
      z.object({}),
    );
    this.setValue(
      result.isOk()
        ? { isLoading: false, settings: result.value }
        : { ...this.value, isLoading: false, error: result.value },
    );
  }
}
