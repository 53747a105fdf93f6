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

  /** `isListed` can leave out those that the next start takes care of. */
  constructor(
    getStorage: () => Promise<BackupStorage<Item>>,
    isListed: (item: Item) => boolean = () => true,
  ) {
    let earlierIds: ReadonlySet<string> | undefined;
    super({
      empty: { drafts: [] },
      async fetch() {
        const listed = await (await getStorage()).list();
        return listed.applyOnOk((items) => {
          const ids = new Set(items.map(({ id }) => id));
          earlierIds = earlierIds?.intersection(ids) ?? ids;
          const isLeft = (item: Item) => !item.awaitsSave || earlierIds?.has(item.id);
          return { drafts: items.filter((item) => isLeft(item) && isListed(item)) };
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
