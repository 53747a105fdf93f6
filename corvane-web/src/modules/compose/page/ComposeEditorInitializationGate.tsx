import { type ReactNode, useState } from 'react';
import { SpinLoading } from '#web/components/index.ts';
import { useFeatureSet } from '#web/hooks/index.ts';

/** Decides once per window which editor it uses, and mounts nothing until it can. */
export function ComposeEditorInitializationGate({
  children,
}: {
  children: (isEditorV2: boolean) => ReactNode;
}) {
  const { editorSelectionResolved, allowComposeEditorBeforeConfigResolved, editorV2 } =
    useFeatureSet();
  const canChoose = editorSelectionResolved || allowComposeEditorBeforeConfigResolved === true;
  const current = canChoose ? (editorV2?.enable ?? false) : undefined;
  const [kept, setKept] = useState(current);
  if (kept === undefined && current !== undefined) setKept(current);

  const choice = kept ?? current;
  if (choice !== undefined) return children(choice);
  return (
    <div data-testid="compose-editor-initializing" style={{ width: '100%', height: '100%' }}>
      <SpinLoading />
    </div>
  );
}
