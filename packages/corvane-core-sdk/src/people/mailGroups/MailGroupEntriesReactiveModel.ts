import type { MailGroupListEntry } from 'corvane-request-routes';
import {
  type PagedListOptions,
  PagedListReactiveModel,
} from '../../base/PagedListReactiveModel.ts';
import type { PeopleDeps } from '../peopleDeps.ts';
import { isMailGroupIdentifier } from './MailGroupInfoReactiveModel.ts';
import { onMailGroupsChange } from './onMailGroupsChange.ts';

/** A list of mail groups that follows what the user changes in them. */
export class MailGroupEntriesReactiveModel extends PagedListReactiveModel<MailGroupListEntry> {
  constructor(deps: PeopleDeps, options: PagedListOptions<MailGroupListEntry>) {
    super(options);
    const refresh = () => void this.reload({ isSilence: true });
    this.addCleanup(onMailGroupsChange(deps, refresh));
    this.addCleanup(
      deps.globalEventBus.subscribe({
        MailGroupMembersRefresh: refresh,
        MailGroupInfoUpdate: ({ address, memberNumber }) => {
          if (memberNumber === undefined) return;
          const entries = this.value.entries.map((group) =>
            isMailGroupIdentifier(address, group) ? { ...group, memberNumber } : group,
          );
          this.patch({ entries });
        },
      }),
    );
  }
}
