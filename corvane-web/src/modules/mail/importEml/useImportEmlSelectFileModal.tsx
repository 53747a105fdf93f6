import { useComponentToImperativeAPI } from 'corvane-component';
import { lazy } from 'react';
import type { FileInfo, ImportEmlFile } from './importFilesTask.ts';

const ImportEmlSelectFileModal = lazy(async () => ({
  default: (await import('./ImportEmlSelectFileModal.tsx')).ImportEmlSelectFileModal,
}));

type Import = { fileInfos: readonly FileInfo[]; importEmlFile: ImportEmlFile };

const ImportDialog = ({ onFinish, ...props }: Import & { onFinish: () => void }) => (
  <ImportEmlSelectFileModal {...props} onOk={() => onFinish()} onCancel={() => onFinish()} />
);

export function useImportEmlSelectFileModal({ importEmlFile }: { importEmlFile: ImportEmlFile }) {
  const { show, ctxHolder } = useComponentToImperativeAPI(ImportDialog);
  return {
    contextHolder: ctxHolder,
    /** Resolves when the dialog closes. */
    importMultipyEmlFile: ({ files }: { files: readonly File[] }) =>
      show({ importEmlFile, fileInfos: files.map((file) => ({ id: crypto.randomUUID(), file })) }),
  };
}
