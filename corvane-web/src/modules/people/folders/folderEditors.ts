import { type EitherResult, GlobalErrCode } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useExclusiveInPlaceEditor } from '#web/components/index.ts';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

function useFolderNameEditor(
  save: (submission: { id: string; value: string }) => Promise<EitherResult<unknown>>,
  failedKey: ParseKeys,
) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  return useExclusiveInPlaceEditor({
    maxLength: 240,
    async onSubmit(submission) {
      const saved = await save(submission);
      if (saved.isOk()) return saved;
      if (saved.value.code === GlobalErrCode.PEOPLE_CONTACT_FOLDER_NAME_EMPTY) {
        void message.error(t('misctext.name.empty.err'));
      } else showError(saved.value, failedKey);
      return saved;
    },
  });
}

export function useCreateContactFolder() {
  const { peopleSDK } = useCoreSDK();
  const { startEdit, activeId, editorNode } = useFolderNameEditor(
    ({ value }) => peopleSDK.createContactFolder({ folderName: value }),
    'people.contacts.folder.add.failed',
  );
  return {
    editorNode,
    activeParentFolderKey: activeId,
    startCreateContactFolder: ({ parentFolderKey }: { parentFolderKey: string }) =>
      startEdit({ id: parentFolderKey, defaultValue: '' }),
  };
}

export function useRenameContactFolder() {
  const { peopleSDK } = useCoreSDK();
  const { startEdit, activeId, editorNode } = useFolderNameEditor(
    ({ id, value }) => peopleSDK.getContactsFoldersRM().updateContactFolder({ id, name: value }),
    'people.contacts.folder.rename.failed',
  );
  return {
    editorNode,
    activeRenameFolderId: activeId,
    startRenameContactFolder: (folder: { folderId: string; originName: string }) =>
      startEdit({ id: folder.folderId, defaultValue: folder.originName }),
  };
}
