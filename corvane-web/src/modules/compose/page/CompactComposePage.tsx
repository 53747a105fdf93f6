import { type Ref, useEffect, useImperativeHandle } from 'react';
import { useBeforeQuit } from '#web/hooks/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import type { ComposeTabState } from '../tabs/composeTabConfig.ts';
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
  /** Tells where the mail is found after a restart. */
  onStore?: (state: ComposeTabState) => void;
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
  onStore,
}: CompactComposePageProps & { isEditorV2: boolean }) {
  const page = useComposePage({
    composer,
    isCompact: true,
    onComposeFinish: onClose,
  });
  const { draftMailId } = page.mail.draftInfo;
  const localDraftId = page.hasLocalBackup ? composer.composeKey : undefined;
  const store = useStableCallback((state: ComposeTabState) => onStore?.(state));
  useEffect(() => store({ draftMailId, localDraftId }), [store, draftMailId, localDraftId]);
  useBeforeQuit(async () => {
    if (await page.closeGuard.backUp()) {
      const latest = composer.value.draftInfo.draftMailId;
      store({ draftMailId: latest, localDraftId: composer.composeKey });
    }
  });
  useImperativeHandle(ref, () => ({ ...page.closeGuard, syncEditorContent: page.body.handOver }));
  return (
    <ComposeLayout
      page={page}
      maxCollapsedMailboxesCount={maxCollapsedMailboxesCount}
      isEditorV2={isEditorV2}
    />
  );
}
