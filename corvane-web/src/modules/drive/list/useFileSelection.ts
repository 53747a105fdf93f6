import type { NetDriveFile } from 'corvane-core-sdk';
import { useMemo, useState } from 'react';

interface Active {
  fileId?: string;
  index: number;
  /** Set while rows are ticked from one on, with what was ticked before. */
  range?: { startId?: string; before: ReadonlySet<string> };
}

/** The ticked rows, in list order, and the row that the keyboard is on. */
export function useFileSelection(fileList: readonly NetDriveFile[]) {
  const [ids, setIds] = useState<ReadonlySet<string>>(new Set());
  const [active, setActive] = useState<Active>({ index: 0 });
  const files = useMemo(() => fileList.filter(({ fileId }) => ids.has(fileId)), [fileList, ids]);
  // When the active row goes, the one that takes its place becomes active.
  const activeIndex = useMemo(() => {
    const index = fileList.findIndex(({ fileId }) => fileId === active.fileId);
    return index >= 0 ? index : Math.min(active.index, fileList.length - 1);
  }, [fileList, active]);

  const activate = (index: number, range?: Active['range']) =>
    setActive({ index, fileId: fileList[index]?.fileId, range });
  const idsOf = (rows: readonly NetDriveFile[]) => rows.map(({ fileId }) => fileId);
  function replace(rows: readonly NetDriveFile[]) {
    setIds(new Set(idsOf(rows)));
    setActive(({ fileId, index }) => ({ fileId, index }));
  }

  return {
    files,
    activeIndex,
    activate: (index: number) => activate(index),
    has: (fileId: string) => ids.has(fileId),
    clear: () => replace([]),
    selectAll: () => replace(fileList),
    /** "extend" ticks all rows from where the range began to this one, instead of those up to the last one. */
    select(index: number, mode: 'only' | 'toggle' | 'extend') {
      if (mode === 'extend') {
        const range = active.range ?? { startId: fileList[activeIndex]?.fileId, before: ids };
        const start = fileList.findIndex(({ fileId }) => fileId === range.startId);
        const ends = [start >= 0 ? start : activeIndex, index];
        const hit = fileList.slice(Math.min(...ends), Math.max(...ends) + 1);
        setIds(range.before.union(new Set(idsOf(hit))));
        activate(index, range);
        return;
      }
      const hit = new Set(idsOf(fileList.slice(index, index + 1)));
      setIds(mode === 'only' ? hit : ids.symmetricDifference(hit));
      activate(index);
    },
  };
}

export type FileSelection = ReturnType<typeof useFileSelection>;
