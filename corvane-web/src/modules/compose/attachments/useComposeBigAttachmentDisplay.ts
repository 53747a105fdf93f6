import type { ComposeAttachment } from 'corvane-core-sdk';
import { useCallback, useRef } from 'react';
import type { ComposeEditorHandle } from '#web/modules/editor/index.ts';

/** Holds the editor's handle. `setEditorRef` must keep its identity. */
export function useComposeBigAttachmentDisplay(
  _attachments: readonly ComposeAttachment[],
  _enabled: boolean,
) {
  const editorRef = useRef<ComposeEditorHandle>(null);
  const setEditorRef = useCallback((handle: ComposeEditorHandle | null) => {
    editorRef.current = handle;
  }, []);
  return { editorRef, setEditorRef };
}
