import { GlobalErrCode } from './globalErrCode.ts';

const networkFailures: ReadonlySet<string> = new Set([
  GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
  GlobalErrCode.REQUEST_TIMEOUT,
  GlobalErrCode.REQUEST_CANNOT_FIND_HOST,
]);

/** Whether an error code says that the network failed, so that trying again later makes sense. */
export function isNetworkFailure(code: string): boolean {
  return networkFailures.has(code);
}
