import type { LocalStores } from '../storage/index.ts';
import type { AccountInstance, AccountInstanceDependencies } from './accountInstance.ts';
import {
  type AccountInstancesController,
  createAccountInstancesController,
} from './accountInstancesController.ts';
import { initCorvaneAccountInstance } from './initCorvaneAccountInstance.ts';

/** Makes the registry of running accounts over what the main process remembers. */
export function createAccountInstances(
  dependencies: AccountInstanceDependencies & {
    stores: LocalStores;
    onAccountStarted?(account: AccountInstance): void;
  },
): AccountInstancesController {
  return createAccountInstancesController({
    accountList: dependencies.stores.accountList,
    async createInstance(parameters, relativeDataPath) {
      const created = await initCorvaneAccountInstance(parameters, relativeDataPath, dependencies);
      if (created.isOk()) dependencies.onAccountStarted?.(created.value);
      return created;
    },
  });
}
