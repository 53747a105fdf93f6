import type { FoundAttachment, SearchPage } from 'corvane-request-routes';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { ListLoadState } from '../mailList/core/ListModel.ts';
import { readGatewayRows, withIds } from '../mailList/core/readRows.ts';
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

const requestKey = 'AttachmentQueryAttachmentList';
const filterAggregations = ['fromEmail', 'folderId'].map((field) => ({ field, size: 20 }));
const initialValue: AttachmentSearchValue = {
  attachmentList: [],
  hasMore: true,
  isLoadingMore: false,
};

/** The files that match an attachment search, newest first, paged by cursor. */
export class AttachmentQueryAttachmentListReactiveModel extends ReactiveModel<AttachmentSearchValue> {
  private readonly deps: Pick<SdkDeps, 'requestClient'>;
  private readonly params: SearchPage;
  private readonly version = new VersionMutex();
  /** Only a reload ends a search; further pages belong to the same one. */
  private search = this.version.update();
  private nextCursor: string;

  constructor(deps: Pick<SdkDeps, 'requestClient'>, params: SearchPage) {
    super({ initValue: initialValue });
    this.deps = deps;
    this.params = params;
    this.nextCursor = params.cursor;
    void this.loadNextPage();
  }

  async loadNextPage(): Promise<void> {
    if (!this.value.hasMore || this.value.isLoadingMore) return;
    this.setValue({ ...this.value, isLoadingMore: true, loadingMoreError: undefined });
    const { requestClient } = this.deps;
    const { isExpired } = this.search;
    const response = await requestClient.request(requestKey, {
      ...this.params,
      cursor: this.nextCursor,
      ...(this.nextCursor === this.params.cursor && { aggregations: filterAggregations }),
    });
    if (isExpired()) return;
    const result = nameUnavailableIndex(
      readGatewayRows(requestKey, response, ({ attachments }) => attachments),
    );
    if (result.isErr()) {
      this.setValue({ ...this.value, isLoadingMore: false, loadingMoreError: result.value });
      return;
    }

    const { rows, nextCursor, total, aggregations } = result.value;
    this.nextCursor = nextCursor || endCursor;
    this.setValue({
      ...this.value,
      attachmentList: [...this.value.attachmentList, ...withIds(rows, 'attachmentId', 'objectId')],
      total,
      hasMore: this.nextCursor !== endCursor,
      isLoadingMore: false,
    });
    if (!Array.isArray(aggregations)) return;
    const filterData = await transformAttachmentAggregationsToFilterData(
      aggregations,
      requestClient,
    );
    if (!isExpired()) this.setValue({ ...this.value, filterData });
  }

  reload(): Promise<void> {
    this.search = this.version.update();
    this.nextCursor = this.params.cursor;
    this.setValue(initialValue);
    return this.loadNextPage();
  }

  override deactivate(): void {
    this.version.update();
  }
}
