import { DialogSuspense, type PreviewRestrictions } from 'corvane-component';
import { lazy, useCallback, useState } from 'react';
import { createSettingsV2Hook, useFeatureSet, useIsTabShown } from '#web/hooks/index.ts';
import type { FilePreviewEntry, FilePreviewModalOptions } from './FilePreviewModal.tsx';
import { usePreviewLayerTexts } from './usePreviewLayerTexts.ts';

const FilePreviewModal = lazy(async () => ({
  default: (await import('./FilePreviewModal.tsx')).FilePreviewModal,
}));

export interface FilePreviewRequest {
  entries: readonly FilePreviewEntry[];
  /** The `uniqueKey` of the entry to show first. */
  focusedKey: string;
  previewInNewTab?: (uniqueKey: string) => void;
}

/** Previews files in a dialog. Render `previewNode` once. */
export function useFilePreviewInModal(options: FilePreviewModalOptions) {
  const [shown, setShown] = useState<FilePreviewRequest & { key: number }>();
  // It would cover the tab that another window or a notification has just opened.
  if (!useIsTabShown() && shown) setShown(undefined);
  const show = useCallback(
    (request: FilePreviewRequest) =>
      setShown((last) => ({ ...request, key: (last?.key ?? 0) + 1 })),
    [],
  );
  const close = () => setShown(undefined);
  const previewNode = shown && (
    <DialogSuspense key={shown.key} onCancel={close}>
      <FilePreviewModal
        {...options}
        entries={shown.entries}
        focusedKey={shown.focusedKey}
        onClose={close}
      />
    </DialogSuspense>
  );
  return { show, previewNode };
}

const useOpenModeSetting = createSettingsV2Hook(['attachmentPreviewOpenMode']);

/** Previews files in a dialog or a tab, as the user prefers. Render `previewNode` once. */
export function useFilePreview(restrictions: PreviewRestrictions = {}) {
  const { halfScreenPreviewAttachmentInModal } = useFeatureSet();
  const { settings } = useOpenModeSetting();
  const prefersTab = settings.attachmentPreviewOpenMode === 'NEW_TAB';
  const { show: showModal, previewNode } = useFilePreviewInModal({
    ...usePreviewLayerTexts(),
    ...restrictions,
    mode: halfScreenPreviewAttachmentInModal ? 'half-screen' : 'full-screen',
  });

  const show = useCallback(
    ({ entries, focusedKey, previewInNewTab }: FilePreviewRequest): void => {
      if (prefersTab && previewInNewTab) {
        previewInNewTab(focusedKey);
        return;
      }
      showModal({
        focusedKey,
        entries: entries.map((entry) => ({
          ...entry,
          onOpenInNewTab: previewInNewTab && (() => previewInNewTab(entry.uniqueKey)),
        })),
      });
    },
    [prefersTab, showModal],
  );
  return { show, previewNode };
}
