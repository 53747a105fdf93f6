import type { LocalStores } from '../storage/index.ts';
import type { AccountInstanceDependencies } from './accountInstance.ts';
import {
  type AccountInstancesController,
  createAccountInstancesController,
} from './accountInstancesController.ts';
import { initCorvaneAccountInstance } from './initCorvaneAccountInstance.ts';

/** Makes the registry of running accounts over what the main process remembers. */
export function createAccountInstances(
  dependencies: AccountInstanceDependencies & { stores: LocalStores },
): AccountInstancesController {
  return createAccountInstancesController({
    accountList: dependencies.stores.accountList,
    createInstance: (parameters, relativeDataPath) =>
      initCorvaneAccountInstance(parameters, relativeDataPath, dependencies),
  });
}
