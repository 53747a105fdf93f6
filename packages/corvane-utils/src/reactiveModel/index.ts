export * from './getReactiveValueUntil.ts';
export * from './progressiveLoadModel.ts';
export * from './reactiveModel.ts';
export * from './simpleFetchDataReactiveModel.ts';
export * from './simpleListReactiveModel.ts';
