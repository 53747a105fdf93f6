import { getUserTimeZone } from '../../../utils/userTimeZone.ts';
import type { SessionListItem } from '../../records.ts';
import type { ListDeps } from '../core/ListModel.ts';
import type { OffsetListOptions, PageRead } from '../core/OffsetSource.ts';
import { endAtEmptyPage } from '../core/readRows.ts';
import { encodeSessionListQueryParams, type MailListQueryParams } from '../query/index.ts';
import { getSessionId } from './sessionProcessors.ts';

/** Conversation lists copy no further response fields into their value. */
export type SessionListExtra = Record<never, never>;

export function getSessionListOptions(
  deps: ListDeps,
  params: MailListQueryParams,
  pageSize: number,
): OffsetListOptions<SessionListItem, SessionListExtra> {
  const query = encodeSessionListQueryParams(params, () => getUserTimeZone(deps));

  async function getPageData({ offset, size, waitForComplete }: PageRead) {
    if (query.isErr()) return query;
    const response = await deps.requestClient.request('MailQuerySessionList', {
      query: JSON.stringify(query.value),
      offset,
      length: size,
      ...(waitForComplete && { waitForComplete }),
    });
    return response.applyOnOk((page) => ({ ...endAtEmptyPage(page), extra: {} }));
  }

  return {
    source: { getItemId: getSessionId, getPageData },
    pageSize,
    initialExtra: {},
    reportsNewMail: true,
  };
}
