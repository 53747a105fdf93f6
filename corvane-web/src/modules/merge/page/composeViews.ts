import { loadComposeViews } from '#web/modules/compose/index.ts';

export const {
  ComposeEditorInitializationGate,
  ComposeLayout,
  ComposeTabTitle,
  Subject,
  useComposerRelease,
  useComposeTabPage,
} = await loadComposeViews();

export type ComposePage = ReturnType<typeof useComposeTabPage>;
