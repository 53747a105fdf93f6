import { type ComponentType, createElement, lazy, useState } from 'react';
import { loadWidgetKitTexts } from '#web/service/i18n/loadWidgetKitTexts.ts';
import type { MailEditorProps } from './mailEditor/mailEditorProps.ts';

let loadedMailEditor: ComponentType<MailEditorProps> | undefined;

/** Loads the editor's chunk ahead of its first use; call it when the page is idle. */
export async function preloadEditor() {
  const [{ MailEditor }, { warmUpEditor }] = await Promise.all([
    import('./mailEditor/MailEditor.tsx'),
    import('./core/warmUpEditor.ts'),
  ]);
  loadedMailEditor = MailEditor;
  return { MailEditor, warmUpEditor };
}

const LazyMailEditor = lazy(async () => ({ default: (await preloadEditor()).MailEditor }));

export function MailEditor(props: MailEditorProps) {
  // A lazy component suspends once even if its chunk is there, and React then waits up to 300 ms.
  const [Editor] = useState(() => loadedMailEditor ?? LazyMailEditor);
  return createElement(Editor, props);
}

export const RoosterEditor = lazy(async () => ({
  default: (await import('./RoosterEditor.tsx')).RoosterEditor,
}));

export const PureEditor = lazy(async () => {
  const [{ PureEditor: Editor }] = await Promise.all([
    import('./classic/PureEditor.tsx'),
    loadWidgetKitTexts(),
  ]);
  return { default: Editor };
});
