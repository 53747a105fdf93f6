/*
 * Opens a name dialog and creates a mail folder from the name that comes back. `onSubmit` sends
 * the request, then returns `failed` or `succeeded` to the dialog; `onCreated` runs only on
 * success, with the parent's id and not the new folder's.
 */
import { useCallback } from 'react';
import { failed, succeeded, useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getFolderNameErrorKey } from './folderNameError.ts';
import { useNameDialog } from './useNameDialog.ts';

export function useCreateFolderDialog(onCreated: (parentFolderId: string) => void) {
  const { t } = useTranslation();
  const navigation = useCoreSDK().mailSDK.getNavigationRM();
  const showError = useShowError();
  const { show, ctxHolder } = useNameDialog();

  const createFolder = useCallback(
    ({ parentFolderId }: { parentFolderId: string }) => {
      // An id missing from the map only changes the title to the general one; the request below
      // still sends that id.
      const parent = navigation.value.foldersIdMap[parentFolderId];
      void show({
        title: parent
          ? t('mail.nav.create.subfolder.title', { name: parent.name })
          : t('mail.nav.create.folder'),
        okText: t('mail.nav.create'),
        async onSubmit(name) {
          const result = await navigation.createFolder({ name, parentFolderId });
          if (result.isErr()) {
            // Errors that `getFolderNameErrorKey` has no key for fall back to the general message.
            const key = getFolderNameErrorKey(result.value) ?? 'mail.folder.select.create.failed';
            showError(result.value, key);
            return failed;
          }
          onCreated(parentFolderId);
          return succeeded;
        },
      });
    },
    [navigation, show, showError, onCreated, t],
  );
  return { createFolder, ctxHolder };
}
