export * from './ipcClient.ts';
export * from './ipcEndpoint.ts';
export * from './ipcServer.ts';
export * from './messagePayload.ts';
export * from './uipCallee.ts';
export * from './uipCaller.ts';
export * from './uipMessage.ts';
