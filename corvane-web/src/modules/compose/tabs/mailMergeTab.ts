import type { MailSDK } from 'corvane-core-sdk';
import {
  readAccountPath,
  readSingleParameter,
  TabConfig,
  writeAccountPath,
  writeQuery,
} from '#web/service/tabs/index.ts';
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
