/*
 * Lists the imported mailboxes and draws a lazily loaded folder tree for each, so the tree's code
 * is fetched when one is first rendered.
 */
import { lazy, Suspense } from 'react';
import { useFeatureSet, usePstMailboxList } from '#web/hooks/index.ts';
import type { PstMailboxTreeProps } from './PstMailboxTree.tsx';

/**
 * `lazy` expects a module with a default export, so the named export is wrapped as one.
 */
const PstMailboxTree = lazy(async () => ({
  default: (await import('./PstMailboxTree.tsx')).PstMailboxTree,
}));

export interface ImportedMailboxesProps
  extends Pick<PstMailboxTreeProps, 'size' | 'restoreCache' | 'onNavItemClick'> {
  /** Absent while the tab shows an account's mail. */
  selected?: { mailboxId: string | undefined; folderId: string };
}

/** The imported mailboxes that can be browsed. */
export function useImportedMailboxes() {
  const imported = useFeatureSet().pstMailboxes?.imported;
  const list = usePstMailboxList();
  // A list that is absent or failed counts as no mailboxes.
  if (!list?.isOk()) return [];
  return list.value.flatMap(({ id, name }) => {
    const pstMailSDK = imported?.getPstMailSDK(id);
    // flatMap drops a mailbox without an SDK, since its tree would have nothing to read.
    return pstMailSDK ? { id, name, pstMailSDK } : [];
  });
}

/** The folder trees of the imported mailboxes. */
export function ImportedMailboxes({ selected, ...tree }: ImportedMailboxesProps) {
  // Folder ids are matched together with the mailbox id, so just the tree of the selected mailbox
  // gets a selected folder.
  return (
    <Suspense>
      {useImportedMailboxes().map(({ id, ...mailbox }) => (
        <PstMailboxTree
          key={id}
          {...tree}
          {...mailbox}
          selectedFolderId={selected?.mailboxId === id ? selected.folderId : undefined}
        />
      ))}
    </Suspense>
  );
}
