import { useEffect } from 'react';
import { useCurrentTab } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import { type TabViewProps, useTabRemoveListener } from '#web/service/tabs/index.ts';
import { releaseComposerOfClosedTab } from '../composer/composerOwnership.ts';
import {
  type ComposeTabProps,
  type ComposeTabState,
  composeTabConfig,
} from '../tabs/composeTabConfig.ts';
import { ComposeEditorInitializationGate } from './ComposeEditorInitializationGate.tsx';
import { ComposeLayout } from './ComposeLayout.tsx';
import { useComposePage } from './useComposePage.ts';

type Props = TabViewProps<ComposeTabProps, ComposeTabState>;

/** There is no legacy editor, so either choice mounts the same page. */
export function ComposeTab(props: Props) {
  const { composer } = props.tabProps;
  useEffect(
    () => () => {
      // The view also unmounts while its tab stays, for example when its account reconnects.
      const isOpen = composeTabConfig.findTabByProps((other) => other.composer === composer);
      if (!isOpen) releaseComposerOfClosedTab(composer);
    },
    [composer],
  );
  return (
    <ComposeEditorInitializationGate>
      {() => <MainComposePage {...props} />}
    </ComposeEditorInitializationGate>
  );
}

function MainComposePage({ tabProps, replaceState }: Props) {
  const { t } = useTranslation();
  const { composer, maxCollapsedMailboxesCount } = tabProps;
  const { close, isFocused } = useCurrentTab();
  const page = useComposePage({
    composer,
    isCompact: false,
    isActiveTab: isFocused,
    onComposeFinish() {
      // Back must not lead to a draft that no longer exists.
      replaceState({});
      close({ force: true });
    },
  });
  const { mail, closeGuard } = page;
  useTabTitle({ iconType: 'compose', text: mail.mailData.subject.trim() || t('compose.page') });

  const { isReady } = mail;
  const { draftMailId } = mail.draftInfo;
  const localDraftId = page.hasLocalBackup ? composer.composeKey : undefined;
  useEffect(() => {
    if (isReady && composer.isActive) replaceState({ draftMailId, localDraftId });
  }, [isReady, composer, draftMailId, localDraftId, replaceState]);

  useTabRemoveListener(({ tryPrevent }) => {
    if (!closeGuard.hasUnsavedChanges()) return;
    tryPrevent(async ({ focus, forceRemove }) => {
      focus();
      if (await closeGuard.requestClose()) forceRemove();
    });
  });

  return <ComposeLayout page={page} maxCollapsedMailboxesCount={maxCollapsedMailboxesCount} />;
}
