import { DocumentIcon } from 'corvane-component';
import { type PallDocSelection, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { AttachmentMenuEntry } from '../attachments/ComposeAttachmentEntry.tsx';

export type PendingPallDoc = PallDocSelection & { addType?: 'link' | 'file' };

/** The attachment menu's entry for online documents, in a host that has a selector for them. */
export function useMailComposePallDocSelector({
  addFiles,
  addLinks,
  onSelect,
}: {
  addFiles: boolean;
  addLinks: boolean;
  onSelect: (documents: PendingPallDoc[]) => unknown;
}): AttachmentMenuEntry | undefined {
  const { t } = useTranslation();
  const { pallDocSelector } = useFeatureSet();
  if (!pallDocSelector || !(addFiles || addLinks)) return undefined;

  function toPending(item: PallDocSelection): PendingPallDoc {
    const accessLink = addLinks ? item.accessLink : undefined;
    const downloadInfo = addFiles ? item.downloadInfo : undefined;
    const addType = accessLink?.isOk() ? 'link' : downloadInfo?.isOk() ? 'file' : undefined;
    return { ...item, accessLink, downloadInfo, addType };
  }

  return {
    key: 'pall-doc',
    label: (
      <span style={{ display: 'flex', alignItems: 'center', gap: 8 }}>
        <DocumentIcon size={20} />
        {t('pallmail.attachment.pallDoc')}
      </span>
    ),
    async onClick() {
      const selection = await pallDocSelector({
        includeAccessLink: addLinks,
        includeDownloadInfo: addFiles,
      });
      if (!selection.isCancel) await onSelect(selection.result.map(toPending));
    },
  };
}
