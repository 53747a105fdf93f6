import { type Ref, useImperativeHandle } from 'react';
import { useBeforeQuit } from '#web/hooks/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { ComposeEditorInitializationGate } from './ComposeEditorInitializationGate.tsx';
import { ComposeLayout } from './ComposeLayout.tsx';
import { useComposePage } from './useComposePage.ts';

export interface CompactComposePageHandle {
  hasUnsavedChanges(): boolean;
  /** Offers to save unsaved changes, and resolves to whether the window may close. */
  requestClose(): Promise<boolean>;
  /** Writes the body into the composer. Await it before handing the composer to a tab. */
  syncEditorContent(): Promise<void>;
}

export interface CompactComposePageProps {
  ref?: Ref<CompactComposePageHandle>;
  composer: Composer;
  maxCollapsedMailboxesCount?: number;
  /** The mail was sent, or could not be opened. */
  onClose: () => void;
}

/** The compose page of a popup window. It fills its parent, whose owner disposes of the composer. */
export function CompactComposePage(props: CompactComposePageProps) {
  return (
    <ComposeEditorInitializationGate>
      {(isEditorV2) => <Page {...props} isEditorV2={isEditorV2} />}
    </ComposeEditorInitializationGate>
  );
}

function Page({
  ref,
  composer,
  maxCollapsedMailboxesCount = 3,
  isEditorV2,
  onClose,
}: CompactComposePageProps & { isEditorV2: boolean }) {
  const page = useComposePage({
    composer,
    isCompact: true,
    isActiveTab: false,
    onComposeFinish: onClose,
  });
  useBeforeQuit(page.closeGuard.backUp);
  useImperativeHandle(ref, () => ({ ...page.closeGuard, syncEditorContent: page.body.handOver }));
  return (
    <ComposeLayout
      page={page}
      maxCollapsedMailboxesCount={maxCollapsedMailboxesCount}
      isEditorV2={isEditorV2}
    />
  );
}
