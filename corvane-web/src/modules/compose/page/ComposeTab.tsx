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

/** There is no legacy editor, so either choice mounts the same page. */
export function ComposeTab({ tabProps }: TabViewProps<ComposeTabProps, ComposeTabState>) {
  useComposerRelease(tabProps.composer, composeTabConfig);
  return (
    <ComposeEditorInitializationGate>
      {() => <MainComposePage {...tabProps} />}
    </ComposeEditorInitializationGate>
  );
}

function MainComposePage({ composer, maxCollapsedMailboxesCount }: ComposeTabProps) {
  const page = useComposeTabPage(composer);
  return (
    <>
      <ComposeTabTitle page={page} />
      <ComposeLayout page={page} maxCollapsedMailboxesCount={maxCollapsedMailboxesCount} />
    </>
  );
}
