import type { BasicError, EitherResult } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { LocalDraftItem } from './draftStorage.ts';

export interface LocalDraftListValue {
  drafts: LocalDraftItem[];
  isLoading: boolean;
  error?: BasicError;
}

/** The account's local backups, following every change of their store. */
export class LocalDraftListReactiveModel extends ReactiveModel<LocalDraftListValue> {
  override isDropFromCache = false;

  private readonly deps: Pick<SdkDeps, 'getDraftStorage'>;
  private readonly mutex = new VersionMutex();
  private isDeactivated = false;
  private unsubscribe: (() => void) | undefined;

  constructor(deps: Pick<SdkDeps, 'getDraftStorage'>) {
    super({ initValue: { drafts: [], isLoading: true } });
    this.deps = deps;
    void this.followStorage();
    void this.loadDrafts();
  }

  async loadDrafts({ silence = false } = {}): Promise<void> {
    const ticket = this.mutex.update();
    if (!silence) this.setValue({ ...this.value, isLoading: true });
    const listed = await (await this.deps.getDraftStorage()).list();
    if (ticket.isExpired()) return;
    this.setValue(
      listed.isOk()
        ? { isLoading: false, drafts: listed.value }
        : { isLoading: false, drafts: [], error: listed.value },
    );
  }

  async deleteDraft(localDraftId: string): Promise<EitherResult<undefined>> {
    return (await this.deps.getDraftStorage()).delete(localDraftId);
  }

  async clearDrafts(): Promise<EitherResult<undefined>> {
    return (await this.deps.getDraftStorage()).clear();
  }

  override deactivate(): void {
    this.isDeactivated = true;
    this.unsubscribe?.();
  }

  private async followStorage(): Promise<void> {
    const storage = await this.deps.getDraftStorage();
    if (this.isDeactivated) return;
    this.unsubscribe = storage.subscribe(() => void this.loadDrafts({ silence: true }));
  }
}
