export * from './openPage.ts';
export * from './startTestClient.ts';
