import { CorVaneButton, useRunningFn } from 'corvane-component';
import { GlobalErrCode } from 'corvane-err-utils';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { selectFiles } from '#web/utils/index.ts';

export function ImportMembers({ groupId }: { groupId: string }) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();

  const [isImporting, importFile] = useRunningFn(async (file: File) => {
    const imported = await peopleSDK.importMembers({ id: groupId, file });
    if (imported.isOk()) {
      return void message.success(t('contact.mailgroup.manageMembers.importMembersSuccess'));
    }
    const { code } = imported.value;
    const fallbackKey =
      code === GlobalErrCode.CONTACT_MAIL_GROUP_MEMBERS_IMPORT_FAILED_FILE_TOO_LARGE
        ? 'contact.mailgroup.manageMembers.fileTooLarge'
        : 'contact.mailgroup.manageMembers.importMembersFailure';
    showError(imported.value, fallbackKey);
  });

  async function chooseFile() {
    const [file] = await selectFiles({ multiple: false });
    if (file) await importFile(file);
  }

  return (
    <CorVaneButton
      loading={isImporting}
      title={t('contact.mailgroup.manageMembers.importHint')}
      onClick={chooseFile}
    >
      {t('contact.mailgroup.manageMembers.importMembers')}
    </CorVaneButton>
  );
}
