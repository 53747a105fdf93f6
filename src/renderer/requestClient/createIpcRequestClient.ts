import { deserializeResult, err, GlobalErrCode, type SerializedResult } from 'corvane-err-utils';
import type {
  ContractKey,
  RequestClient,
  RequestParameters,
  RequestResponse,
} from 'corvane-request-routes';
import { norvo } from '../norvo.ts';

const failureTexts = {
  accountCoreSdk: 'Error occurred when proxy request via IPC.',
  printMail: 'print mail request via IPC failed.',
};

/** Creates one account's request client over the bridge. */
export function createIpcRequestClient(
  accountId: string,
  caller: keyof typeof failureTexts = 'accountCoreSdk',
): RequestClient {
  async function request<Key extends ContractKey>(apiKey: Key, param: RequestParameters<Key>) {
    try {
      const response = await norvo.requestClient.request({ accountId, apiKey, param });
      // The bridge carries the responses of all keys alike.
      return deserializeResult(response as SerializedResult<RequestResponse<Key>>);
    } catch (cause) {
      console.error(
        `[${caller}][IPC failed][account=${accountId}][apiKey=${apiKey}] ${describeThrown(cause)}`,
      );
      return err({
        code: GlobalErrCode.REQUEST_CLIENT_PROXY_IPC_FAILED,
        reason: `${failureTexts[caller]} (account: [${accountId}], apiKey: [${apiKey}])`,
        cause,
      });
    }
  }
  return { request };
}

export function describeThrown(thrown: unknown): string {
  return thrown instanceof Error
    ? `message=${thrown.message}; stack=${thrown.stack ?? ''}`
    : `message=${thrown}`;
}
