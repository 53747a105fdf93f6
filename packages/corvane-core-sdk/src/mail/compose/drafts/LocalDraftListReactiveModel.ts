import type { EitherResult } from 'corvane-err-utils';
import { QueryReactiveModel, type QueryValue } from '../../../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { LocalDraftItem } from './draftStorage.ts';

export type LocalDraftListValue = QueryValue<{ drafts: LocalDraftItem[] }>;

/** The account's local backups, following every change of their store. */
export class LocalDraftListReactiveModel extends QueryReactiveModel<{ drafts: LocalDraftItem[] }> {
  override isDropFromCache = false;

  private readonly deps: Pick<SdkDeps, 'getDraftStorage'>;

  constructor(deps: Pick<SdkDeps, 'getDraftStorage'>) {
    super({
      empty: { drafts: [] },
      async fetch() {
        const listed = await (await deps.getDraftStorage()).list();
        return listed.applyOnOk((drafts) => ({ drafts }));
      },
    });
    this.deps = deps;
    void this.followStorage();
  }

  loadDrafts({ silence = false } = {}) {
    return this.reload({ isSilence: silence });
  }

  async deleteDraft(localDraftId: string): Promise<EitherResult<undefined>> {
    return (await this.deps.getDraftStorage()).delete(localDraftId);
  }

  async clearDrafts(): Promise<EitherResult<undefined>> {
    return (await this.deps.getDraftStorage()).clear();
  }

  private async followStorage(): Promise<void> {
    const storage = await this.deps.getDraftStorage();
    this.addCleanup(storage.subscribe(() => void this.loadDrafts({ silence: true })));
  }
}
