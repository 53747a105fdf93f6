import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { ConnectionStatus } from '#common/bridge/networkConnectStatus.ts';
import type { ConnectionStatusManager } from './connectionStatusManager.ts';

/** Returns the request's result, or a network failure if the service stays out of reach. */
export type FailWhenOffline = <T>(request: Promise<EitherResult<T>>) => Promise<EitherResult<T>>;

/** Without a network, a request can take a minute to fail, as its access token is renewed first. */
export function createFailWhenOffline(
  connections: Pick<ConnectionStatusManager, 'getNetworkStatus' | 'onNetworkStatusChange'>,
  /** Leaves a service that has just come back the time to respond. */
  graceMs = 5000,
): FailWhenOffline {
  return (request) =>
    new Promise((resolve, reject) => {
      const fail = () =>
        resolve(
          err({
            code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
            reason: 'the service is out of reach',
          }),
        );
      let timer: NodeJS.Timeout | undefined;
      function follow(status: ConnectionStatus): void {
        clearTimeout(timer);
        if (status === 'abnormal') timer = setTimeout(fail, graceMs);
      }
      const unsubscribe = connections.onNetworkStatusChange(follow);
      follow(connections.getNetworkStatus());
      request.then(resolve, reject).finally(() => {
        clearTimeout(timer);
        unsubscribe();
      });
    });
}
