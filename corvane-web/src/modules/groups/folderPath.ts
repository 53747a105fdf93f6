import type { FolderStep } from '#web/modules/drive/index.ts';

/** Goes back up to a folder of the path, or one level down into any other. */
export function walkTo(path: readonly FolderStep[], folder: FolderStep): readonly FolderStep[] {
  const index = path.findIndex(({ id }) => id === folder.id);
  return index < 0 ? [...path, folder] : path.slice(0, index + 1);
}
