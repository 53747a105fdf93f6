import { lazy, Suspense } from 'react';
import { useFeatureSet, usePstMailboxList } from '#web/hooks/index.ts';
import type { PstMailboxTreeProps } from './PstMailboxTree.tsx';

const PstMailboxTree = lazy(async () => ({
  default: (await import('./PstMailboxTree.tsx')).PstMailboxTree,
}));

interface ImportedMailboxesProps
  extends Pick<PstMailboxTreeProps, 'size' | 'restoreCache' | 'onNavItemClick'> {
  /** Absent while the tab shows an account's mail. */
  selected?: { mailboxId: string | undefined; folderId: string };
}

/** The sidebar's trees of the imported mailboxes. */
export function ImportedMailboxes({ selected, ...tree }: ImportedMailboxesProps) {
  const imported = useFeatureSet().pstMailboxes?.imported;
  const list = usePstMailboxList();
  if (!list?.isOk()) return null;
  return (
    <Suspense>
      {list.value.map(({ id, name }) => {
        const pstMailSDK = imported?.getPstMailSDK(id);
        const selectedFolderId = selected?.mailboxId === id ? selected.folderId : undefined;
        return (
          pstMailSDK && (
            <PstMailboxTree key={id} {...tree} {...{ pstMailSDK, name, selectedFolderId }} />
          )
        );
      })}
    </Suspense>
  );
}
