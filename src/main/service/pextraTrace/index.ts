export * from './createTraceTransport.ts';
export * from './getPextraTrace.ts';
