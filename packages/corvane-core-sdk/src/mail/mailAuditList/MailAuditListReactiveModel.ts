import type { MailAuditStatus } from 'corvane-request-routes';
import type { LoadState } from '../../base/LoadingModel.ts';
import { PagedListReactiveModel } from '../../base/PagedListReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import {
  convertResponseMailAuditDataItemToMailAuditInfo,
  type MailAuditInfo,
} from './mailAuditInfo.ts';
import { queryMailAuditList } from './queryMailAuditList.ts';

export interface MailAuditListValue extends LoadState {
  items: readonly MailAuditInfo[];
  total: number;
  hasMore: boolean;
}

const pageSize = 50;

export class MailAuditListReactiveModel extends PagedListReactiveModel<
  MailAuditInfo,
  unknown,
  MailAuditListValue
> {
  constructor(deps: SdkDeps, status: MailAuditStatus) {
    super(
      {
        async fetchPage({ held, offset }) {
          const page = await queryMailAuditList(deps, { status, offset, length: pageSize });
          // A mail held since the last page pushes rows that are already listed onto this one.
          const listed = new Set(held.map(({ mailId }) => mailId));
          return page.applyOnOk(({ dataList = [], total }) => ({
            total,
            entries: dataList
              .filter(({ mailId }) => !listed.has(mailId))
              .map((item) => convertResponseMailAuditDataItemToMailAuditInfo({ status, item })),
          }));
        },
      },
      ({ entries: items, total = 0, ...state }) => ({ ...state, items, total }),
    );
    this.addCleanup(
      deps.globalEventBus.on('MailAuditItemsRemove', ({ mailIds }) =>
        this.removeEntries(({ mailId }) => mailIds.includes(mailId)),
      ),
    );
  }
}
