import type { Aggregation, FoundAttachment, SearchPage } from 'corvane-request-routes';
import { PagedListReactiveModel, type PagedListValue } from '../../base/PagedListReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { ListLoadState } from '../mailList/core/ListModel.ts';
import { readGatewayRows } from '../mailList/core/readRows.ts';
import { endCursor, nameUnavailableIndex } from '../mailList/gateway/searchMails.ts';
import {
  type AttachmentFilterData,
  transformAttachmentAggregationsToFilterData,
} from './attachmentFilterData.ts';

export interface AttachmentSearchValue extends ListLoadState {
  attachmentList: readonly FoundAttachment[];
  total?: number;
  hasMore: boolean;
  /** Arrives after the first page, since senders' names may have to be looked up. */
  filterData?: AttachmentFilterData;
}

interface Filters {
  aggregations: readonly Aggregation[];
  filterData: AttachmentFilterData;
}

const requestKey = 'AttachmentQueryAttachmentList';
const filterAggregations = ['fromEmail', 'folderId'].map((field) => ({ field, size: 20 }));

/** The files that match an attachment search, newest first, paged by cursor. */
export class AttachmentQueryAttachmentListReactiveModel extends PagedListReactiveModel<
  FoundAttachment,
  Filters,
  AttachmentSearchValue
> {
  readonly #requestClient: SdkDeps['requestClient'];
  #filterLoad: Promise<void> | undefined;

  constructor({ requestClient }: Pick<SdkDeps, 'requestClient'>, params: SearchPage) {
    super(
      {
        async fetchPage({ cursor }) {
          const response = await requestClient.request(requestKey, {
            ...params,
            cursor: cursor ?? params.cursor,
            ...(cursor === undefined && { aggregations: filterAggregations }),
          });
          return nameUnavailableIndex(
            readGatewayRows(requestKey, response, ({ attachments }) => attachments),
          ).applyOnOk(({ rows, nextCursor, total, aggregations }) => ({
            entries: rows,
            total,
            nextCursor,
            hasMore: Boolean(nextCursor) && nextCursor !== endCursor,
            ...(aggregations && { aggregations }),
          }));
        },
      },
      ({ entries, total, hasMore, filterData, isLoading, error }) => ({
        attachmentList: entries,
        total,
        hasMore,
        filterData,
        isLoadingMore: isLoading,
        loadingMoreError: error,
      }),
    );
    this.#requestClient = requestClient;
  }

  async loadNextPage(): Promise<void> {
    await this.loadMore();
  }

  /** Also waits for the filters. */
  override async reload(options?: { isSilence?: boolean }) {
    const result = await super.reload(options);
    await this.#filterLoad;
    return result;
  }

  protected override onLoaded(previous: PagedListValue<FoundAttachment> & Partial<Filters>): void {
    super.onLoaded(previous);
    const { aggregations } = this.originValue;
    if (aggregations && aggregations !== previous.aggregations)
      this.#filterLoad = this.#loadFilters(aggregations);
  }

  async #loadFilters(aggregations: readonly Aggregation[]): Promise<void> {
    const filterData = await transformAttachmentAggregationsToFilterData(
      aggregations,
      this.#requestClient,
    );
    if (aggregations === this.originValue.aggregations) this.patch({ filterData });
  }
}
