export * from './asyncConsumeMessageQueueManager.ts';
export * from './asyncTaskQueue.ts';
export * from './autoRefreshData.ts';
export * from './concurrentQueue.ts';
export * from './controlledPromise.ts';
export * from './debounceAsyncCall.ts';
export * from './startTimer.ts';
