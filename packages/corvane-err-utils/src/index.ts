export * from './globalErrCode.ts';
export * from './isDiskFull.ts';
export * from './isInputError.ts';
export * from './isNetworkFailure.ts';
export * from './isNotFound.ts';
export * from './keltoBlockedErrorCode.ts';
export * from './result.ts';
export * from './serializeResult.ts';
