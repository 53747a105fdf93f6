import type { EitherResult } from 'corvane-err-utils';
import { PagedListReactiveModel } from '../../base/PagedListReactiveModel.ts';

export const UserReportListPageSize = 50;

type Query<Row> = (page: {
  offset: number;
  length: number;
}) => Promise<EitherResult<{ entries: readonly Row[]; hasMore: boolean }>>;

/** One report, page by page. It never refreshes; a new view takes a new model. */
export class UserReportListReactiveModel<Row> extends PagedListReactiveModel<Row> {
  constructor(query: Query<Row>) {
    super({
      initialHasMore: false,
      fetchPage: ({ offset }) => query({ offset, length: UserReportListPageSize }),
    });
  }
}
