import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { ComposeMailRmV2 } from '../ComposeMailRmV2.ts';

type Deps = Pick<SdkDeps, 'getDraftStorage'>;
type Entries = Map<string, { composer: ComposeMailRmV2; count: number }>;

/** Keyed by the storage getter, of which each SDK instance has its own. */
const registries = new WeakMap<Deps['getDraftStorage'], Entries>();

/** Notes that a compose holds edits at least as new as a backup. Returns a release function. */
export function retainPendingDraftComposer(
  { getDraftStorage }: Deps,
  localDraftId: string,
  composer: ComposeMailRmV2,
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
}

export function findPendingDraftComposer(
  { getDraftStorage }: Deps,
  localDraftId: string,
): ComposeMailRmV2 | undefined {
  return registries.get(getDraftStorage)?.get(localDraftId)?.composer;
}
