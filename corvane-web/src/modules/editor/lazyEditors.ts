import { type ComponentType, createElement, useState } from 'react';
import { loadWidgetKitTexts } from '#web/service/i18n/loadWidgetKitTexts.ts';
import { createLazyView, type LazyView } from '#web/utils/index.ts';
import type { PureEditorProps } from './classic/pureEditorProps.ts';
import type { MailEditorProps } from './mailEditor/mailEditorProps.ts';
import type { RoosterEditorProps } from './types.ts';

export const mailEditor = createLazyView<MailEditorProps>(
  async () => (await import('./mailEditor/MailEditor.tsx')).MailEditor,
);

/** The code of the classic editor, which loads with the first mail that needs it. */
export const classicEditor = createLazyView<PureEditorProps>(async () => {
  const [{ PureEditor }] = await Promise.all([
    import('./classic/PureEditor.tsx'),
    loadWidgetKitTexts(),
  ]);
  return PureEditor;
});

/** The code of the editor without what only mails and events have. */
export const richEditor = createLazyView<RoosterEditorProps>(
  async () => (await import('./RoosterEditor.tsx')).RoosterEditor,
);

/** Loads the editor's chunk ahead of its first use; call it when the page is idle. */
export async function preloadEditor() {
  const [{ warmUpEditor }] = await Promise.all([
    import('./core/warmUpEditor.ts'),
    mailEditor.preload(),
  ]);
  return { warmUpEditor };
}

/** An editor keeps the component that it starts with: another one would lose its text. */
function useEditorView<Props extends object>(view: LazyView<Props>): ComponentType<Props> {
  const [Editor] = useState(() => view.getView());
  return Editor;
}

export const MailEditor = (props: MailEditorProps) =>
  createElement(useEditorView(mailEditor), props);

export const PureEditor = (props: PureEditorProps) =>
  createElement(useEditorView(classicEditor), props);

export const RoosterEditor = (props: RoosterEditorProps) =>
  createElement(useEditorView(richEditor), props);
