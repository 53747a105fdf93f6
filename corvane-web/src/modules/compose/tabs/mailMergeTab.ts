import type { MailSDK } from 'corvane-core-sdk';
import type { CoreSDK } from '#web/hooks/index.ts';
import {
  readAccountPath,
  readSingleParameter,
  TabConfig,
  writeAccountPath,
  writeQuery,
} from '#web/service/tabs/index.ts';
import { openComposeTabFromDraft } from './composeOpeners.ts';
import { composeTabConfig } from './composeTabConfig.ts';
import { generateComposeTabIdentifier } from './composeTabIdentifier.ts';
import { type Composer, type ComposeWindow, holdsDraft } from './composeWindows.ts';

export type MailMergeTabState = { draftMailId?: string };

export const mailMergeComposeTabConfig = new TabConfig<ComposeWindow, MailMergeTabState>(
  'mail-merge',
  {
    serialize: ({ accountId }, { draftMailId }) => ({
      pathname: writeAccountPath(accountId),
      search: writeQuery({ draftMailId }),
    }),
    deserializeState: ({ search }) => ({ draftMailId: readSingleParameter(search, 'draftMailId') }),
    resolveProps({ pathname, search }, context) {
      const { accountId, mailSDK } = context.getCoreSdk(readAccountPath(pathname).accountId);
      const draftMailId = readSingleParameter(search, 'draftMailId');
      if (!draftMailId) return { accountId, composer: mailSDK.createComposeMailMergeRM() };
      return {
        accountId,
        identifier: generateComposeTabIdentifier({ type: 'draft', accountId, draftMailId }),
        composer: mailSDK.createComposeMailMergeDraftRM(draftMailId),
      };
    },
    generateKey: ({ composer }) => composer.composeId,
    canClose: true,
    canRestore: (_props, { draftMailId }) => draftMailId !== undefined,
  },
);

export function openMailMergeComposeTab(
  composer: Composer,
  {
    identifier,
    accountId,
    initialState = {},
  }: Omit<ComposeWindow, 'composer'> & { initialState?: MailMergeTabState } = {},
): void {
  const props = { composer, identifier, accountId };
  const tab = mailMergeComposeTabConfig.openTab({ props, initialState });
  // Focusing replaces the state with what the URL carries of it.
  if (Object.keys(initialState).length > 0) setTimeout(() => tab.replaceState(initialState));
  tab.focus();
}

export function openMailMergeComposeTabFromDraft(
  deps: { mailSDK: MailSDK; accountId?: string },
  draftMailId: string,
): void {
  const { mailSDK, accountId } = deps;
  const openTab = mailMergeComposeTabConfig.findTabByProps(holdsDraft(deps, draftMailId));
  if (openTab) openTab.focus();
  else {
    openMailMergeComposeTab(mailSDK.createComposeMailMergeDraftRM(draftMailId), {
      accountId,
      identifier: generateComposeTabIdentifier({ type: 'draft', accountId, draftMailId }),
      initialState: { draftMailId },
    });
  }
}

/**
 * Opens a draft in the kind of tab that wrote it. Only the loaded draft tells which, so an ordinary
 * tab opens at once and gives way if the draft is a mail merge.
 */
export async function openDraftInItsTab(sdk: CoreSDK, draftMailId: string): Promise<void> {
  const holdsIt = holdsDraft(sdk, draftMailId);
  const mergeTab = mailMergeComposeTabConfig.findTabByProps(holdsIt);
  if (mergeTab) return mergeTab.focus();
  const wasOpen = composeTabConfig.findTabByProps(holdsIt);
  openComposeTabFromDraft(sdk, draftMailId);
  if (wasOpen) return;

  const draft = await sdk.deps.getMailDetailAsync({ mailId: draftMailId });
  const props = composeTabConfig.findTabByProps(holdsIt)?.props;
  if (!props || draft.isErr() || !draft.value.clientExtraInfo['x-tervix-mail-merge']) return;
  const { key } = composeTabConfig.openTab({ props });
  openMailMergeComposeTabFromDraft(sdk, draftMailId);
  composeTabConfig.tabController.remove(key);
}
