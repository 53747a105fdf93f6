export * from './startTestServer.ts';
