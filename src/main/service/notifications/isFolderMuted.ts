/** Whether the user's notification settings silence new mail in this folder. */
export function isFolderMuted(
  { mailNotifyEnabled, mutedFolderIds }: Readonly<Record<string, unknown>>,
  folderId: string,
): boolean {
  return (
    mailNotifyEnabled === false ||
    (Array.isArray(mutedFolderIds) && mutedFolderIds.includes(folderId))
  );
}
