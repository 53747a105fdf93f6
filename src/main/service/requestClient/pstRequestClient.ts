/*
 * Answers mailbox requests from a local PST data source instead of the service. A table holds one
 * route per request key; the client picks the route by key, hands it the parameters and returns
 * its result, and an unknown key gives an error value. The fragment at the end offers that client
 * to pages and turns each result into its serialized form for the bridge.
 */
import type { PstRequestClient, PstRequestKey, PstRequests } from 'corvane-core-sdk/pst';
import { type EitherResult, err, GlobalErrCode, serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { PstRequestClientContract } from '#common/bridge/pstMailbox.ts';
import { parseDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import { type PstDataSource, parseAttachmentId } from '../pstMailbox/index.ts';
import { calculateDateRange } from './calculateDateRange.ts';

/**
 * Ties each key to its own parameters and response, so a key without a route fails to compile.
 */
type Routes = {
  [Key in PstRequestKey]: (
    parameters: PstRequests[Key]['parameters'],
  ) => Promise<EitherResult<PstRequests[Key]['response']>>;
};

export function createPstRequestClient(pstDataSource: PstDataSource): PstRequestClient {
  const routes: Routes = {
    PSTMailboxGetMailFolderList: ({ accountId }) => pstDataSource.getMailFolders({ accountId }),
    // The data source gets a computed range only when both a date range and a time zone are given;
    // otherwise dateRange is undefined. The zone itself is not passed on.
    PSTMailboxQueryMailList: ({ timeZone, dateRange, ...query }) =>
      pstDataSource.getMailList({
        ...query,
        dateRange:
          dateRange && timeZone ? calculateDateRange(dateRange, timeZone, Date.now()) : undefined,
      }),
    PSTMailboxGetMailDetail: pstDataSource.getMailDetail,
    // The URI yields the mail and attachment ids; a URI that can't be parsed ends the request
    // before the data source is asked.
    async PSTMailboxGetAttachment({ accountId, uri }) {
      const parsed = parseDownloadAttachmentSchemeUri(uri);
      if (parsed.isErr()) return parsed;
      const { mailId, attachmentId } = parsed.value;
      const reference = { accountId, mailId, ...parseAttachmentId(attachmentId) };
      const found = await pstDataSource.getMailResource(reference);
      return found.applyOnOk(({ content }) => new Uint8Array(content));
    },
  };
  return {
    async request(key, parameters) {
      // Looks at own properties only, so an inherited name such as "toString" counts as
      // unsupported.
      if (Object.hasOwn(routes, key)) return routes[key](parameters);
      const code = GlobalErrCode.PST_REQUEST_UNSUPPORTED_API_KEY;
      return err({ code, reason: `PSTRequestClient does not support API key: ${key}` });
    },
  };
}

export function createPstRequestClientFragment(client: PstRequestClient) {
  return new BridgeFragment<PstRequestClientContract>('pstRequestClient', {
    request: async (_event, key, parameters) =>
      serializeResult(await client.request(key, parameters)),
  });
}
