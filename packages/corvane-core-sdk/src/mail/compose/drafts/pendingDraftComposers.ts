import type { SdkDeps } from '../../../base/sdkDeps.ts';

type Deps = Pick<SdkDeps, 'getDraftStorage'>;

/** The composes whose edits are at least as new as their backups. */
export function createPendingDraftComposers<Composer>() {
  type Entries = Map<string, { composer: Composer; count: number }>;
  /** Keyed by the storage getter, of which each SDK instance has its own. */
  const registries = new WeakMap<Deps['getDraftStorage'], Entries>();

  return {
    /** Returns a release function. */
    retainPendingDraftComposer(
      { getDraftStorage }: Deps,
      localDraftId: string,
      composer: Composer,
    ): () => void {
      const entries: Entries = registries.get(getDraftStorage) ?? new Map();
      registries.set(getDraftStorage, entries);
      const existing = entries.get(localDraftId);
      const entry = existing?.composer === composer ? existing : { composer, count: 0 };
      entry.count += 1;
      entries.set(localDraftId, entry);
      return () => {
        entry.count -= 1;
        if (entry.count === 0 && entries.get(localDraftId) === entry) entries.delete(localDraftId);
      };
    },
    findPendingDraftComposer: (
      { getDraftStorage }: Deps,
      localDraftId: string,
    ): Composer | undefined => registries.get(getDraftStorage)?.get(localDraftId)?.composer,
  };
}
