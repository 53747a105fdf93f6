import type { TabViewProps } from '#web/service/tabs/index.ts';
import {
  type ComposeTabProps,
  type ComposeTabState,
  composeTabConfig,
} from '../tabs/composeTabConfig.ts';
import { ComposeEditorInitializationGate } from './ComposeEditorInitializationGate.tsx';
import { ComposeLayout } from './ComposeLayout.tsx';
import { ComposeTabTitle } from './ComposeTabTitle.tsx';
import { useComposerRelease, useComposeTabPage } from './useComposeTabPage.ts';

export function ComposeTab({ tabProps }: TabViewProps<ComposeTabProps, ComposeTabState>) {
  useComposerRelease(tabProps.composer, composeTabConfig);
  return (
    <ComposeEditorInitializationGate>
      {(isEditorV2) => <MainComposePage {...tabProps} isEditorV2={isEditorV2} />}
    </ComposeEditorInitializationGate>
  );
}

function MainComposePage({
  composer,
  maxCollapsedMailboxesCount,
  isEditorV2,
}: ComposeTabProps & { isEditorV2: boolean }) {
  const page = useComposeTabPage(composer);
  return (
    <>
      <ComposeTabTitle page={page} />
      <ComposeLayout
        page={page}
        maxCollapsedMailboxesCount={maxCollapsedMailboxesCount}
        isEditorV2={isEditorV2}
      />
    </>
  );
}
