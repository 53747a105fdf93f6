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
      // The service filters each page, so a short one still ends where a full one does.
      async fetchPage({ cursor }) {
        const offset = Number(cursor ?? 0);
        const page = await query({ offset, length: UserReportListPageSize });
        return page.applyOnOk((value) => ({
          ...value,
          nextCursor: String(offset + UserReportListPageSize),
        }));
      },
    });
  }
}
