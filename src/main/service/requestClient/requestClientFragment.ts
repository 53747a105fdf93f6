import { type EitherResult, err, GlobalErrCode, serializeResult } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';
import { BridgeFragment } from 'desktop-bridge';
import type { RequestCall, RequestClientContract } from '#common/bridge/requestClient.ts';
import type { HostTransfers } from '../../host/index.ts';
import { getLogger } from '../../monitor/logger.ts';
import { releaseFiles } from './filesInTexts.ts';
import { type ApiTraceRecord, observeRequestClient } from './observeRequestClient.ts';

const logger = getLogger('main.service.requestClient');

export interface RequestClientFragmentDependencies {
  /** Finds an account; one that is being created is waited for. */
  getAccountInstance: (
    accountId: string,
  ) => Promise<EitherResult<{ readonly requestClient: RequestClient }>>;
  /** Reports each request to the service trace. */
  logApi?: (record: ApiTraceRecord) => void;
  transfers: Pick<HostTransfers, 'reuse'>;
}

/** Takes the requests of all pages to the request client of the account that they name. */
export function createRequestClientFragment({
  getAccountInstance,
  logApi,
  transfers,
}: RequestClientFragmentDependencies): BridgeFragment<RequestClientContract> {
  async function request({ accountId, apiKey, param = {} }: RequestCall) {
    const instance = await getAccountInstance(accountId);
    if (instance.isErr()) return instance;
    const client = observeRequestClient(instance.value.requestClient, logApi);
    const result = await client.request(apiKey, releaseFiles(accountId, apiKey, param));
    // The page sends the next block of a large file now.
    const { data } = param;
    if (apiKey === 'AttachmentUploadChunk' && result.isOk() && data instanceof Uint8Array) {
      transfers.reuse(data);
    }
    return result;
  }

  return new BridgeFragment('requestClient', {
    request: async (_event, call) => serializeResult(await request(call).catch(explain(call))),
  });
}

/** Nothing that goes wrong here may reach a page as a rejected call. */
function explain({ accountId, apiKey }: RequestCall) {
  return (thrown: unknown) => {
    const cause = thrown instanceof Error ? thrown : new Error(String(thrown));
    const { message, stack = '' } = cause;
    logger.error(
      `[request][uncaught] apiKey=${apiKey} account=${accountId} message=${message} stack=${stack}`,
    );
    return err({
      code: GlobalErrCode.REQUEST_CLIENT_MAIN_UNCAUGHT,
      reason: `Uncaught error in main requestClient.request (apiKey: [${apiKey}] account=${accountId})`,
      cause,
    });
  };
}
