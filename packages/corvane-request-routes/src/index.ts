export * from './requestClient.ts';
export * from './requestContracts.ts';
