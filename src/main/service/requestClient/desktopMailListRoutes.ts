import { SystemFlagIds, SystemFolderIds } from 'corvane-core-sdk/constants';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type {
  EncodedListQuery,
  RequestClient,
  RequestParameters,
  RequestResponse,
} from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import {
  isMailFetchNetworkFailure,
  type MailWindow,
  type WindowQuery,
} from '../mailCache/index.ts';
import { transformRcp, transformSession } from '../mailConversion/index.ts';
import type { MailWindowFilter } from '../storage/mailDb/index.ts';
import type { LocalMail } from './localMail.ts';

type ListParameters = RequestParameters<'MailQueryMailList'>;
type ListResult = EitherResult<RequestResponse<'MailQueryMailList'>>;

interface Windows<Entry> {
  queryWindow(query: WindowQuery): Promise<EitherResult<MailWindow<Entry>>>;
  readWindowData(query: WindowQuery): EitherResult<MailWindow<Entry>>;
}

/** The flags that mail.db keeps in its `flag` column. */
const storedFlags: readonly string[] = [SystemFlagIds.followUp, SystemFlagIds.complete];

/** The query as a window on one cached folder, if it is one. */
function toWindowFilter(query: EncodedListQuery): MailWindowFilter | undefined {
  const { folderId, hasRead: read, hasAttachment: hasAttach, flagId: flag, ...others } = query;
  const isWindow =
    folderId !== undefined &&
    folderId !== SystemFolderIds.hidden &&
    (flag === undefined || storedFlags.includes(flag)) &&
    Object.keys(others).length === 0;
  return isWindow ? { folderId, read, hasAttach, flag } : undefined;
}

/**
 * Folders are listed from the cache. Everything else needs the whole mailbox, so it goes to the
 * service, and to the cache only when the service cannot be reached.
 */
export function createDesktopMailListRoutes(
  requestFromService: RequestClient['request'],
  { storage, converter, localMailSearch, writes, isOnline, failWhenOffline }: LocalMail,
): Partial<RequestRoutes> {
  async function readWindow<Entry>(
    windows: Windows<Entry>,
    where: MailWindowFilter,
    { offset, length: limit, waitForComplete }: RequestParameters<'MailQuerySessionList'>,
  ) {
    await writes.beforeListing(where.folderId);
    const query = { where, pagination: { offset, limit }, waitForComplete };
    const window = await failWhenOffline(windows.queryWindow(query));
    if (window.isOk() || !isMailFetchNetworkFailure(window.value)) return window;
    // A folder that is known to be empty is no less empty offline.
    const cached = windows.readWindowData(query);
    return cached.isOk() && !cached.value.pageIncomplete ? cached : window;
  }

  async function listFromCache(
    where: MailWindowFilter,
    parameters: ListParameters,
  ): Promise<ListResult> {
    const window = await readWindow(storage.mails, where, parameters);
    return window.applyOnOk(({ data, ...page }) => ({
      ...page,
      dataList: data.map((mail) => converter.convertCoreApiMailToListItem(mail)),
      mailSearchResultMeta: { source: 'cache' },
    }));
  }

  async function listFromSearch(
    query: EncodedListQuery,
    parameters: ListParameters,
  ): Promise<ListResult> {
    const { offset, length: limit, localMailSearchAddresses: addressTerms } = parameters;
    const found = await localMailSearch.search({ query, addressTerms, offset, limit });
    return found.applyOnOk(({ mails, hasMore }) => ({
      hasMore,
      dataList: mails.map((mail) => converter.convertCoreApiMailToListItem(mail)),
      mailSearchResultMeta: { source: 'local' },
    }));
  }

  async function listFromService(parameters: ListParameters): Promise<ListResult> {
    const response = await requestFromService('MailQueryMailList', parameters);
    return response.applyOnOk((page) => ({
      ...page,
      dataList: converter.convertWebMailServerMailList(page.dataList),
      mailSearchResultMeta: { source: 'server' },
    }));
  }

  /** Prefers the cache, unless it is corrupt or the disk is too full to keep it current. */
  async function preferCache<T>(
    folderId: string,
    fromCache: () => Promise<EitherResult<T>>,
    fromService: () => Promise<EitherResult<T>>,
  ): Promise<EitherResult<T>> {
    if (storage.isFolderWritable(folderId)) {
      const cached = await fromCache();
      if (cached.isOk() || storage.isFolderWritable(folderId)) return cached;
    } else {
      // Finds out whether there is room again.
      void storage.syncFolder(folderId);
    }
    return preferService(fromService, fromCache);
  }

  async function preferService<T>(
    fromService: () => Promise<EitherResult<T>>,
    fromCache: () => Promise<EitherResult<T>>,
  ): Promise<EitherResult<T>> {
    if (!isOnline()) return fromCache();
    const response = await fromService();
    return response.isErr() && isMailFetchNetworkFailure(response.value) ? fromCache() : response;
  }

  return {
    async MailQueryMailList(parameters) {
      const query: EncodedListQuery = JSON.parse(parameters.query);
      const where = parameters.localMailSearchAddresses ? undefined : toWindowFilter(query);
      const fromService = () => listFromService(parameters);
      const fromCache = where && (() => listFromCache(where, parameters));
      const fromSearch = localMailSearch.canSearch() && (() => listFromSearch(query, parameters));

      // Offsets mean something else in each source, so later pages stay with the first one's.
      const pinned = parameters.mailSearchSource;
      if (pinned === 'server') return fromService();
      if (pinned === 'cache' && fromCache) return fromCache();
      if (pinned === 'local' && fromSearch) return fromSearch();

      if (where && fromCache && Object.keys(query).length === 1) {
        return preferCache(where.folderId, fromCache, fromService);
      }
      const offline = fromSearch || fromCache;
      return offline ? preferService(fromService, offline) : fromService();
    },

    async MailQuerySessionList(parameters) {
      const where = toWindowFilter(JSON.parse(parameters.query));
      if (!where) {
        return err({ code: GlobalErrCode.REQUEST_BIZ_ERROR, reason: 'unsupported query type' });
      }
      const page = await preferCache<RequestResponse<'MailQuerySessionList'>>(
        where.folderId,
        async () => {
          const window = await readWindow(storage.sessions, where, parameters);
          return window.applyOnOk(({ data, ...rest }) => ({
            ...rest,
            dataList: data.map((session) => transformSession(session, where.folderId)),
          }));
        },
        async () => {
          const response = await requestFromService('MailQuerySessionList', parameters);
          return response.applyOnOk(({ dataList, ...rest }) => ({
            ...rest,
            // One mail without a sender must not hide the others.
            dataList: dataList.map((row) =>
              row.from.length > 0 ? row : { ...row, from: [transformRcp({})] },
            ),
          }));
        },
      );
      if (page.isErr()) return page;
      const dataList = converter.convertSessionList(page.value.dataList);
      return dataList.isErr() ? dataList : ok({ ...page.value, dataList: dataList.value });
    },
  };
}
