export * from './operationEventContract.ts';
