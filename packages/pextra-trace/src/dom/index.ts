export * from './initPextraMonitor.ts';
export * from './isExtensionError.ts';
