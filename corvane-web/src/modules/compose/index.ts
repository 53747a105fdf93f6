import { EditLOutlinedIcon } from 'corvane-component';
import { createElement } from 'react';
import { defineTab } from '#web/service/tabs/index.ts';
import { IdlePrefetch } from './page/IdlePrefetch.tsx';
import { loadComposeTab } from './page/lazyPages.ts';
import { composeTabConfig } from './tabs/composeTabConfig.ts';

export type { AttachmentTarget } from './attachments/AttachmentTarget.ts';
export { detachComposerFromTab, disposeComposer } from './composer/composerOwnership.ts';
export { startMailTypeAhead } from './composer/mailTypeAhead.ts';
export { enterLeftField, getPageMemory, leaveCaret } from './composer/pageMemory.ts';
export { useDirectSend } from './composer/useDirectSend.ts';
export { sendDelayChoices } from './composer/useSendDelay.ts';
export type { SendDialogs } from './composer/useSendDialogs.ts';
export { useComposeImageProps } from './images/useComposeImageProps.ts';
export * from './localDrafts/useLocalDraftListModal.tsx';
export type {
  CompactComposePageHandle,
  CompactComposePageProps,
} from './page/CompactComposePage.tsx';
export { CompactComposePage, loadComposeViews } from './page/lazyPages.ts';
export * from './quote/composeFromMailData.ts';
export * from './quote/loadQuoteSettings.ts';
export * from './quote/quoteLabels.ts';
export * from './support/ReplySuggestionsPanel.tsx';
export * from './support/useEditorSelection.ts';
export * from './support/useStableMimeId.ts';
export * from './tabs/composeDefaults.ts';
export * from './tabs/composeOpeners.ts';
export * from './tabs/composeTabConfig.ts';
export * from './tabs/composeTabIdentifier.ts';
export { registerComposePopup } from './tabs/composeWindows.ts';
export * from './tabs/mailMergeTab.ts';
export { popupTabs } from './tabs/popupTabs.ts';

const composeTab = defineTab({
  config: composeTabConfig,
  titleKey: 'shell.module.compose',
  Icon: EditLOutlinedIcon,
  loadView: loadComposeTab,
});

export const composeTabs = [composeTab];

/** Prepares the compose tab while the window is idle, so that the first mail opens at once. */
export const PrefetchCompose = () =>
  createElement(IdlePrefetch, { preloadView: composeTab.preload });

export const loadRecipientInput = () => import('./recipients/useRecipientInput.tsx');
