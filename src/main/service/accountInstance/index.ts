export * from './accountInstance.ts';
export type {
  AccountInstancesController,
  AccountRegistration,
} from './accountInstancesController.ts';
export type { ReadyAccount } from './accountProfile.ts';
export * from './createAccountInstances.ts';
export * from './loginAccount.ts';
export * from './startup/hasNetworkFailure.ts';
