import type { EitherResult } from 'corvane-err-utils';
import { QueryReactiveModel } from '../../../base/QueryReactiveModel.ts';
import type { BackupStorage, LocalBackupItem, LocalDraftItem } from './draftStorage.ts';

/** The account's local backups of one kind, following every change of their store. */
export class LocalDraftListReactiveModel<
  Item extends LocalBackupItem = LocalDraftItem,
> extends QueryReactiveModel<{ drafts: Item[] }> {
  override isDropFromCache = false;

  private readonly getStorage: () => Promise<BackupStorage<Item>>;

  /** With `onlyEarlier`, lists the backups that were there first: later ones have an open editor. */
  constructor(getStorage: () => Promise<BackupStorage<Item>>, { onlyEarlier = false } = {}) {
    let earlierIds: ReadonlySet<string> | undefined;
    super({
      empty: { drafts: [] },
      async fetch() {
        const listed = await (await getStorage()).list();
        return listed.applyOnOk((drafts) => {
          if (!onlyEarlier) return { drafts };
          earlierIds ??= new Set(drafts.map(({ id }) => id));
          return { drafts: drafts.filter(({ id }) => earlierIds?.has(id)) };
        });
      },
    });
    this.getStorage = getStorage;
    void this.followStorage();
  }

  loadDrafts({ silence = false } = {}) {
    return this.reload({ isSilence: silence });
  }

  async deleteDraft(localDraftId: string): Promise<EitherResult<undefined>> {
    return (await this.getStorage()).delete(localDraftId);
  }

  async clearDrafts(): Promise<EitherResult<undefined>> {
    return (await this.getStorage()).clear();
  }

  private async followStorage(): Promise<void> {
    const storage = await this.getStorage();
    this.addCleanup(storage.subscribe(() => void this.loadDrafts({ silence: true })));
  }
}
