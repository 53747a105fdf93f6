/*
 * Turns the two PST interfaces of the `norvo` bridge into the shapes that the SDK and the web
 * hooks expect. Results cross the bridge serialized, so each call's answer passes through
 * `deserializeResult` before the caller sees it. The request proxy turns a thrown failure into an
 * err result, whereas a rejected data source call stays a rejection.
 */
import type { PstRequestClient, PstRequestKey, PstRequests } from 'corvane-core-sdk/pst';
import { deserializeResult, err, GlobalErrCode, type SerializedResult } from 'corvane-err-utils';
import type { PstMailboxManagement } from '#web/hooks/index.ts';
import { norvo } from '../../norvo.ts';
import { describeThrown } from '../../requestClient/createIpcRequestClient.ts';

export function createPstRequestClientProxy(): PstRequestClient {
  async function request<Key extends PstRequestKey>(
    key: Key,
    parameters: PstRequests[Key]['parameters'],
  ) {
    try {
      // The `await` has to stay inside the try: returning the bare promise would let a rejection
      // escape the catch below.
      const response = await norvo.pstRequestClient.request(key, parameters);
      // The bridge carries the responses of all keys alike.
      return deserializeResult(response as SerializedResult<PstRequests[Key]['response']>);
    } catch (cause) {
      console.error(`[pstRequestClientProxy][IPC failed][apiKey=${key}] ${describeThrown(cause)}`);
      return err({
        code: GlobalErrCode.REQUEST_CLIENT_PROXY_IPC_FAILED,
        reason: `Error occuered when proxy PST request via IPC. (apiKey: [${key}])`,
        cause,
      });
    }
  }
  return { request };
}

export function createPstDataSourceAdapter(
  client: typeof norvo.pstDataSource,
): PstMailboxManagement {
  return {
    getMailboxList: () => client.getMailboxList().then(deserializeResult),
    selectPSTFile: () => client.selectPSTFile().then(deserializeResult),
    importMailboxFromPST: (request) => client.importMailboxFromPST(request).then(deserializeResult),
    cancelImportMailboxFromPST: (mailbox) =>
      client.cancelImportMailboxFromPST(mailbox).then(deserializeResult),
    removeMailbox: (mailbox) => client.removeMailbox(mailbox).then(deserializeResult),
    updateMailboxDisplayName: (change) =>
      client.updateMailboxDisplayName(change).then(deserializeResult),
    // Drops the bridge's event argument, so listeners get only the payload. What `client.on`
    // returns is passed through, and createPstMailboxes calls it to unsubscribe.
    on: (name, listener) => client.on(name, (_event, ...args) => listener(...args)),
  };
}
