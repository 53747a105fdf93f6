import type { EitherResult } from 'corvane-err-utils';
import { ReactiveModel } from 'corvane-utils';
import type { SettingsValue } from '../SettingsModel.ts';

export const UserReportListPageSize = 50;

interface ReportPage<Row> {
  entries: readonly Row[];
  hasMore: boolean;
}

type Query<Row> = (page: {
  offset: number;
  length: number;
}) => Promise<EitherResult<ReportPage<Row>>>;

export type UserReportListValue<Row> = SettingsValue<ReportPage<Row>>;

/** One report, page by page. It never refreshes; a new view takes a new model. */
export class UserReportListReactiveModel<Row> extends ReactiveModel<UserReportListValue<Row>> {
  private readonly query: Query<Row>;
  private offset = 0;

  constructor(query: Query<Row>) {
    super({ initValue: { entries: [], hasMore: false, isLoading: false } });
    this.query = query;
    void this.loadNextPage();
  }

  /** Also retries a page that failed, including the first. */
  async loadMore(): Promise<void> {
    const { isLoading, hasMore, error } = this.value;
    if (!isLoading && (hasMore || error)) await this.loadNextPage();
  }

  override deactivate(): void {
    // It follows no events.
  }

  private async loadNextPage(): Promise<void> {
    this.setValue({ ...this.value, isLoading: true });
    const page = await this.query({ offset: this.offset, length: UserReportListPageSize });
    if (page.isErr()) {
      this.setValue({ ...this.value, isLoading: false, error: page.value });
      return;
    }
    this.offset += UserReportListPageSize;
    const { entries, hasMore } = page.value;
    this.setValue({ entries: [...this.value.entries, ...entries], hasMore, isLoading: false });
  }
}
