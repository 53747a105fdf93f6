/*
 * Walks the user through an import of mail files in one dialog: choosing the files, watching the
 * progress, then seeing the result. The stage isn't stored but derived from the hook's status
 * list, which is empty until startImport is called and afterwards has an entry per file. The outer
 * component supplies the frame, the inner one holds the selection and the import.
 */
import { CorVaneButton } from 'corvane-component';
import { useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneModal, DesignSpecButtonTextProvider } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DialogButtons } from '../shared/DialogButtons.ts';
import { EventShield } from '../shared/EventShield.tsx';
import { EmlFileImportStatus } from './EmlFileImportStatus.tsx';
import { EmlFileSelectList } from './EmlFileSelectList.tsx';
import { FileListItem } from './FileListItem.tsx';
import type { FileImportState, FileInfo, ImportEmlFile } from './importFilesTask.ts';
import { useImportMultipyEmlFile } from './useImportMultipyEmlFile.ts';

const FileList = styled.ul`
  max-height: min(320px, 50vh);
  margin: 0;
  padding: 0;
  overflow-y: auto;
  list-style: none;
`;

export interface ImportEmlModalProps {
  fileInfos: readonly FileInfo[];
  importEmlFile: ImportEmlFile;
  onOk: () => void;
  onCancel: () => void;
}

/** Closes only through its own buttons, so that a stray Escape can't stop an import. */
export function ImportEmlSelectFileModal(props: ImportEmlModalProps) {
  const { t } = useTranslation();
  const title = t('mail.nav.menu.import.eml.file');
  return (
    <EventShield>
      <CorVaneModal open hideFooter size="S" titleOption={{ title }}>
        <DesignSpecButtonTextProvider>
          <ImportMultipyEmlFile {...props} />
        </DesignSpecButtonTextProvider>
      </CorVaneModal>
    </EventShield>
  );
}

function ImportMultipyEmlFile({ fileInfos, importEmlFile, onOk, onCancel }: ImportEmlModalProps) {
  const { t } = useTranslation();
  // All files start out selected. The initialiser runs on mount only, so a later change of
  // fileInfos doesn't alter the selection.
  const [selectedIds, setSelectedIds] = useState(() => fileInfos.map(({ id }) => id));
  const { startImport, cancelImport, retry, fileImportStatusList } = useImportMultipyEmlFile({
    importEmlFile,
  });
  const count = (state: FileImportState) =>
    fileImportStatusList.filter(({ status }) => status === state).length;
  // Waiting files count too; otherwise the dialog would look finished between one file and the
  // next.
  const isImporting = count('waiting') + count('importing') > 0;

  if (fileImportStatusList.length === 0) {
    // Filtering fileInfos hands the files over in their original order, not in the order in which
    // they were ticked.
    return (
      <EmlFileSelectList
        fileList={fileInfos.map(({ id, file }) => ({ id, name: file.name }))}
        selectedFileIds={selectedIds}
        onSelected={setSelectedIds}
        onOk={() => startImport(fileInfos.filter(({ id }) => selectedIds.includes(id)))}
        onCancel={onCancel}
      />
    );
  }

  // Afterwards the files that need attention come first.
  const isImported = ({ status }: { status: FileImportState }) => Number(status === 'success');
  // Rows keep their places during the import. Afterwards success sorts as 1 and everything else as
  // 0, and equal rows keep their order: success A, failed B, success C, canceled D becomes B, D,
  // A, C. toSorted copies, so the hook's list isn't changed.
  const rows = isImporting
    ? fileImportStatusList
    : fileImportStatusList.toSorted((one, other) => isImported(one) - isImported(other));
  // One button stays mounted for both stages, first to stop the import and then to close the
  // dialog. autoFocus gives it the focus when it replaces the selection's buttons, and the focus
  // stays there when the import ends.
  return (
    <>
      <EmlFileImportStatus
        importStatus={isImporting ? 'importing' : 'finished'}
        totalCount={fileImportStatusList.length}
        successCount={count('success')}
        failedCount={count('failed')}
        cancelCount={count('canceled')}
        onRetryFailed={retry}
      />
      <FileList tabIndex={0} aria-label={t('mail.import.eml.files')}>
        {rows.map((entry) => (
          <FileListItem key={entry.id} {...entry} />
        ))}
      </FileList>
      <DialogButtons>
        <CorVaneButton
          autoFocus
          type={isImporting ? 'default' : 'primary'}
          onClick={isImporting ? cancelImport : onOk}
        >
          {t(isImporting ? 'mail.import.eml.stop' : 'misctext.close')}
        </CorVaneButton>
      </DialogButtons>
    </>
  );
}
