import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

export interface ExportFolder {
  id: string;
  name: string;
  parentId?: string;
}

export type MailExportScope = { type: 'account' } | { type: 'folder'; folderId: string };

/** The folders of a scope, each parent before its children. Top folders have no `parentId`. */
export function resolveExportFolders<Folder extends ExportFolder>({
  availableFolders,
  scope,
}: {
  availableFolders: readonly Folder[];
  scope: MailExportScope;
}): EitherResult<Folder[]> {
  const byId = new Map(availableFolders.map((folder) => [folder.id, folder]));
  const childrenOf = Map.groupBy(byId.values(), ({ parentId }) =>
    parentId !== undefined && byId.has(parentId) ? parentId : undefined,
  );
  const resolved = new Map<string, Folder>();

  function visit(folder: Folder, isTop: boolean) {
    if (resolved.has(folder.id)) return;
    const copy = { ...folder };
    if (isTop) delete copy.parentId;
    resolved.set(folder.id, copy);
    for (const child of childrenOf.get(folder.id) ?? []) visit(child, false);
  }

  if (scope.type === 'folder') {
    const selected = byId.get(scope.folderId);
    if (!selected) {
      const code = GlobalErrCode.MAIL_EXPORT_INVALID_PARAMS;
      return err({ code, reason: 'Selected mail folder no longer exists' });
    }
    visit(selected, true);
  } else {
    // Folders whose parents form a cycle hang below no root; the first of them becomes one.
    const roots = childrenOf.get(undefined) ?? [];
    for (const folder of [...roots, ...byId.values()]) visit(folder, true);
  }
  return ok([...resolved.values()]);
}
