import type { EitherResult } from 'corvane-err-utils';
import { QueryReactiveModel } from '../../../base/QueryReactiveModel.ts';
import type { Backup, BackupStorage, MailBackup } from './backupStorage.ts';

/**
 * The local backups of one kind that only the user can bring further: those that an earlier run of
 * the application has left, and those that the service did not take.
 */
export class LocalDraftListReactiveModel<
  Item extends Backup = MailBackup,
> extends QueryReactiveModel<{ drafts: Item[] }> {
  override isDropFromCache = false;

  readonly #getStorage: () => Promise<BackupStorage<Item>>;

  constructor(getStorage: () => Promise<BackupStorage<Item>>) {
    let earlierIds: ReadonlySet<string> | undefined;
    super({
      empty: { drafts: [] },
      async fetch() {
        const listed = await (await getStorage()).list();
        return listed.applyOnOk((items) => {
          const ids = new Set(items.map(({ id }) => id));
          earlierIds = earlierIds?.intersection(ids) ?? ids;
          return { drafts: items.filter((item) => !item.awaitsSave || earlierIds?.has(item.id)) };
        });
      },
    });
    this.#getStorage = getStorage;
    void this.#followStorage();
  }

  loadDrafts({ silence = false } = {}) {
    return this.reload({ isSilence: silence });
  }

  async deleteDraft(localDraftId: string): Promise<EitherResult<undefined>> {
    return (await this.#getStorage()).delete(localDraftId);
  }

  async clearDrafts(): Promise<EitherResult<undefined>> {
    return (await this.#getStorage()).clear();
  }

  async #followStorage(): Promise<void> {
    const storage = await this.#getStorage();
    this.addCleanup(
      storage.subscribe((written) => {
        // These follow each pause in typing.
        if (!written?.awaitsSave) void this.loadDrafts({ silence: true });
      }),
    );
  }
}
