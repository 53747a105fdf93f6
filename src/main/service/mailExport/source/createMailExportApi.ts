import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type CoreApiMail,
  CoreApiRequestClient,
  convertCoreApiFolderToStorageFolder,
  getMailFolderType,
  isMailFolder,
  readBlock,
  SyncAction,
} from 'corvane-incremental-sync';
import type { ExportFolder, ListFolderMailStableMimeIds } from 'corvane-mail-export';
import { calculateServerAbilityValues, ServerVersionAbilityConfig } from 'corvane-utils';
import { retryWithBackOff } from '../../../utils/retryWithBackOff.ts';
import { createSyncHttpClient } from '../../incrementalSync/index.ts';
import { exportCancelled } from '../exportErrors.ts';
import type { MailExportSourceContext } from './createStartWithSource.ts';

/** Queues a listed mail that vanished before its stable id was known, so it counts as left out. */
const VANISHED_PREFIX = 'vanished:';

const codesOfGoneMail: readonly string[] = [
  GlobalErrCode.MAIL_GET_MAIL_ID_BY_STABLE_MIME_ID_SERVER_NOT_RESPONSE_MAIL_ID,
  'http:404',
  'rpc:mail.notFound',
];

/** The lookups resolve to nothing for a mail that the service no longer has. */
export interface MailExportApi {
  getFolders(): Promise<EitherResult<ExportFolder[]>>;
  listFolderMailStableMimeIds: ListFolderMailStableMimeIds;
  getMailIdByStableMimeId(stableMimeId: string): Promise<EitherResult<string | undefined>>;
  getMailDetailByMailId(mailId: string): Promise<EitherResult<CoreApiMail | undefined>>;
}

/** Reads from the service, since the cache holds only recent mail. Every call ends with `signal`. */
export function createMailExportApi(
  context: MailExportSourceContext,
  signal: AbortSignal,
): MailExportApi {
  const { accountId, serverInfo, requestClient, coreApiHttpClient, accessTokenManager } = context;
  const httpClient = createSyncHttpClient({
    coreApiHttpClient,
    accessTokenManager,
    lifecycleSignal: signal,
  });
  const coreApi = new CoreApiRequestClient(httpClient);

  /** Gateway requests and token refreshes can't be cancelled, so an abort stops waiting for them. */
  async function call<T>(request: () => Promise<EitherResult<T>>): Promise<EitherResult<T>> {
    if (signal.aborted) return exportCancelled();
    const aborted = Promise.withResolvers<EitherResult<T>>();
    const abort = () => aborted.resolve(exportCancelled());
    signal.addEventListener('abort', abort);
    try {
      return await Promise.race([retryWithBackOff(request, signal), aborted.promise]);
    } finally {
      signal.removeEventListener('abort', abort);
    }
  }

  const lookUp = <T>(request: () => Promise<EitherResult<T>>) =>
    call<T | undefined>(async () => {
      const result = await request();
      return result.isErr() && isMailGone(result.value) ? ok(undefined) : result;
    });

  const listThroughGateway: ListFolderMailStableMimeIds = async (query) => {
    const { folderId, startTime, endTime, cursor, size } = query;
    const page = await call(() =>
      requestClient.request('MailListFolderMessages', {
        folderId,
        size,
        $select: 'id',
        isAscending: true,
        cursor: cursor || undefined,
        // Without a lower bound, mail dated before 1970 is included.
        startTime: startTime || undefined,
        // The gateway's end is exclusive.
        endTime: endTime + 1,
      }),
    );
    return page.applyOnOk(({ messages = [], nextCursor = '', hasMore = false }) => ({
      stableMimeIds: messages.map(({ id }) => id),
      nextCursor,
      hasMore,
    }));
  };

  /** Older servers can't filter by time, and list ids that change when a mail moves. */
  const listThroughCoreApi: ListFolderMailStableMimeIds = async (query) => {
    const { folderId, startTime, endTime, cursor, size } = query;
    const folder = { folderId, folderType: getMailFolderType(folderId), syncKey: '' };
    const window = { ...folder, windowSize: size, oldestItemId: cursor || undefined };
    const page = await call(async () => {
      const response = await coreApi.requestItems([window]);
      return response.isErr() ? response : readBlock('mail', response.value);
    });
    if (page.isErr()) return page;
    const { items, more = false } = page.value;
    const stableMimeIds: string[] = [];
    for (const { itemId: mailId, date = 0 } of items) {
      if (date > endTime || (startTime > 0 && date < startTime)) continue;
      const loaded = await lookUp(() =>
        requestClient.request('GatewayLoadMail', {
          access: { accessTarget: accountId },
          param: { mailId, fields: ['stableMimeId'] },
        }),
      );
      if (loaded.isErr()) return loaded;
      const stableMimeId = loaded.value
        ? loaded.value.data?.mailItems?.stableMimeId
        : VANISHED_PREFIX + mailId;
      if (!stableMimeId) {
        const code = GlobalErrCode.MAIL_GET_STABLEMIMEID_NOT_FOUND;
        return err({ code, reason: `The service has no stable id for mail ${mailId}` });
      }
      stableMimeIds.push(stableMimeId);
    }
    return ok({ stableMimeIds, nextCursor: items.at(-1)?.itemId ?? '', hasMore: more });
  };

  const { listFolderMessagesAPIFilterByStartEndTime } = calculateServerAbilityValues({
    version: serverInfo.serviceVersion,
    serverVersionAbilityConfig: ServerVersionAbilityConfig,
  });
  const list = listFolderMessagesAPIFilterByStartEndTime ? listThroughGateway : listThroughCoreApi;

  return {
    async getFolders() {
      const response = await call(() => coreApi.requestFolders({ syncKey: '' }));
      return response.applyOnOk(({ folders = [] }) =>
        folders
          .filter(({ type, action }) => isMailFolder(type) && action !== SyncAction.Delete)
          .map(convertCoreApiFolderToStorageFolder)
          .map(({ id, name, parentId }) => ({ id, name: name || id, parentId })),
      );
    },

    async listFolderMailStableMimeIds(query) {
      const page = await list(query);
      const isStuck =
        page.isOk() && page.value.hasMore && ['', query.cursor].includes(page.value.nextCursor);
      if (!isStuck) return page;
      const code = GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR;
      return err({ code, reason: `The listing of folder ${query.folderId} does not advance` });
    },

    async getMailIdByStableMimeId(stableMimeId) {
      if (stableMimeId.startsWith(VANISHED_PREFIX)) return ok(undefined);
      const request = () => requestClient.request('MailGetMailIdByStableMimeId', { stableMimeId });
      return (await lookUp(request)).applyOnOk((found) => found?.mailId);
    },

    async getMailDetailByMailId(itemId) {
      // The archive gets the body as it was sent; whatever shows it later sanitises it.
      const parameters = { itemId, onlyBody: false, processXss: false };
      return lookUp(() => coreApi.requestMail(parameters));
    },
  };
}

function isMailGone({ code, httpStatus, resultCode }: BasicError): boolean {
  return codesOfGoneMail.includes(code) || httpStatus === 404 || resultCode === 404;
}
