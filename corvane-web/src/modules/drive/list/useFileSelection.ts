import type { NetDriveFile } from 'corvane-core-sdk';
import { useMemo, useState } from 'react';

/** The ticked rows, in list order, and the row that the keyboard is on. */
export function useFileSelection(fileList: readonly NetDriveFile[]) {
  const [ids, setIds] = useState<ReadonlySet<string>>(new Set());
  const [active, setActive] = useState<{ fileId?: string; index: number }>({ index: 0 });
  const files = useMemo(() => fileList.filter(({ fileId }) => ids.has(fileId)), [fileList, ids]);
  // When the active row goes, the one that takes its place becomes active.
  const activeIndex = useMemo(() => {
    const index = fileList.findIndex(({ fileId }) => fileId === active.fileId);
    return index >= 0 ? index : Math.min(active.index, fileList.length - 1);
  }, [fileList, active]);

  const activate = (index: number) => setActive({ index, fileId: fileList[index]?.fileId });
  const idsOf = (rows: readonly NetDriveFile[]) => rows.map(({ fileId }) => fileId);

  return {
    files,
    activeIndex,
    activate,
    has: (fileId: string) => ids.has(fileId),
    clear: () => setIds(new Set()),
    selectAll: () => setIds(new Set(idsOf(fileList))),
    /** "extend" adds all rows from the active one to this one. */
    select(index: number, mode: 'only' | 'toggle' | 'extend') {
      const from = mode === 'extend' ? activeIndex : index;
      const range = fileList.slice(Math.min(from, index), Math.max(from, index) + 1);
      const hit = new Set(idsOf(range));
      if (mode === 'only') setIds(hit);
      else setIds(mode === 'toggle' ? ids.symmetricDifference(hit) : ids.union(hit));
      activate(index);
    },
  };
}

export type FileSelection = ReturnType<typeof useFileSelection>;
