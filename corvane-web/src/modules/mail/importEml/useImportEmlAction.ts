import { failed, succeeded, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { selectFiles } from '#web/utils/index.ts';
import type { MenuAction } from '../commands/menuAction.ts';
import { useImportEmlSelectFileModal } from './useImportEmlSelectFileModal.tsx';

/** Lets the user choose .eml files, and imports them into a folder. */
export function useImportEmlAction(folderId: string): MenuAction {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { contextHolder, importMultipyEmlFile } = useImportEmlSelectFileModal({
    importEmlFile: (file) => mailSDK.importEmlFile({ folderId, file }),
  });

  async function action() {
    const files = await selectFiles({ multiple: true, accept: ['eml'] });
    if (files.length === 0) return failed;
    await importMultipyEmlFile({ files });
    return succeeded;
  }
  return { title: t('mail.nav.menu.import.eml.file'), action, contextHolder };
}
