import { QueryReactiveModel } from '../../base/QueryReactiveModel.ts';
import type { PstMailboxDeps, PstMailDetail } from './pstRequests.ts';

export class ExternalMailboxMailDetailReactiveModel extends QueryReactiveModel<{
  detail?: PstMailDetail;
}> {
  override isDropFromCache = false;

  constructor({ accountId, requestClient }: PstMailboxDeps, { mailId }: { mailId: string }) {
    super({
      empty: {},
      async fetch() {
        const result = await requestClient.request('PSTMailboxGetMailDetail', {
          accountId,
          mailId,
        });
        return result.applyOnOk((detail) => ({ detail }));
      },
    });
  }
}
