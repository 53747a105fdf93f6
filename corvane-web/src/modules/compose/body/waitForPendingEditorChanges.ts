import { waitUpTo } from 'corvane-utils';
import type { RefObject } from 'react';
import type { ComposeEditorHandle } from '#web/modules/editor/index.ts';

export type EditorRef = RefObject<ComposeEditorHandle | null>;

/** Resolves to false if a cut failed, which the editor has then reported already. */
export async function waitForPendingEditorChanges(
  editorRef: EditorRef,
  timeoutMs?: number,
): Promise<boolean> {
  if (timeoutMs === undefined) return waitForCutsAndUploads(editorRef);
  return (await waitUpTo(timeoutMs, waitForCutsAndUploads(editorRef))) ?? true;
}

async function waitForCutsAndUploads(editorRef: EditorRef): Promise<boolean> {
  const [isCutDone] = await Promise.all([
    editorRef.current?.waitForPendingCut?.(),
    editorRef.current?.waitForPendingImageUpload?.(),
  ]);
  if (isCutDone === false) return false;
  // Another cut may have started while the images were uploading.
  return (await editorRef.current?.waitForPendingCut?.()) !== false;
}
