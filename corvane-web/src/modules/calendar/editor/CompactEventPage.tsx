import { type Ref, useImperativeHandle } from 'react';
import { useBeforeQuit } from '#web/hooks/index.ts';
import { EventEditorLayout } from './EventEditorLayout.tsx';
import { type EventEditorOptions, useEventEditor } from './useEventEditor.ts';

export interface CompactEventPageHandle {
  /** Asks about unsaved changes, and resolves to whether the window may close. */
  requestClose(): Promise<boolean>;
  /** Until the user has seen how the save ended. */
  isSending: boolean;
}

/** The event editor of a popup window. It fills its parent, whose owner disposes of the model. */
export function CompactEventPage({
  ref,
  ...options
}: Required<EventEditorOptions> & { ref?: Ref<CompactEventPageHandle> }) {
  const editor = useEventEditor(options);
  useBeforeQuit(editor.backUp);
  const { requestClose, isSending } = editor;
  useImperativeHandle(ref, () => ({ requestClose, isSending }));
  return <EventEditorLayout editor={editor} />;
}
