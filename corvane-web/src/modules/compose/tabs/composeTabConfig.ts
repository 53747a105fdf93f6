import {
  readAccountPath,
  readSingleParameter,
  TabConfig,
  type TabLocation,
  writeAccountPath,
  writeQuery,
} from '#web/service/tabs/index.ts';
import { releaseUnshownComposer } from '../composer/composerOwnership.ts';
import { getPageMemory } from '../composer/pageMemory.ts';
import { resolveComposeRmDefaultsFromMailto } from './composeDefaults.ts';
import { generateComposeTabIdentifier } from './composeTabIdentifier.ts';
import {
  type Composer,
  type ComposeWindow,
  type ComposeWindowTest,
  holdsDraft,
  holdsLocalDraft,
} from './composeWindows.ts';

export type { Composer } from './composeWindows.ts';

export type ComposeTabProps = ComposeWindow & { maxCollapsedMailboxesCount?: number };

/** Where the mail is found after a restart. A local backup is newer than the server's draft. */
export type ComposeTabState = { draftMailId?: string; localDraftId?: string };

/** In a draft that opens again, the caret is where the user had stopped writing. */
export function startBehindText(composer: Composer): Composer {
  getPageMemory(composer).caretOffset = Number.POSITIVE_INFINITY;
  return composer;
}

export const composeTabConfig = new TabConfig<ComposeTabProps, ComposeTabState>('compose', {
  serialize: serializeComposeTab,
  deserializeState: readComposeTabState,
  resolveProps(location, context): ComposeTabProps {
    const sdk = context.getCoreSdk(readAccountPath(location.pathname).accountId);
    const { accountId, mailSDK } = sdk;
    const { draftMailId, localDraftId } = readComposeTabState(location);
    if (localDraftId) {
      return (
        findOpenProps(holdsLocalDraft(accountId, localDraftId)) ?? {
          accountId,
          composer: startBehindText(mailSDK.createLocalDraftComposeRM(localDraftId)),
        }
      );
    }
    if (draftMailId) {
      return (
        findOpenProps(holdsDraft(sdk, draftMailId)) ?? {
          accountId,
          identifier: generateComposeTabIdentifier({ type: 'draft', accountId, draftMailId }),
          composer: startBehindText(context.getDraftMailComposeRM({ draftMailId, accountId })),
        }
      );
    }
    const mailto = readSingleParameter(location.search, 'mailto');
    const defaults = resolveComposeRmDefaultsFromMailto(mailto);
    return { accountId, composer: context.getNewMailComposeRM({ accountId, defaults }) };
  },
  generateKey: ({ composer }) => composer.composeId,
  canClose: true,
  canRestore: canRestoreComposeTab,
  onClose: releaseUnshownComposer,
});

export function serializeComposeTab(
  { accountId }: ComposeWindow,
  { draftMailId, localDraftId }: ComposeTabState,
): Partial<TabLocation> {
  return {
    pathname: writeAccountPath(accountId),
    search: writeQuery({ draftMailId, localDraftId }),
  };
}

export function canRestoreComposeTab(
  _props: ComposeWindow,
  { draftMailId, localDraftId }: ComposeTabState,
): boolean {
  return Boolean(draftMailId ?? localDraftId);
}

export function readComposeTabState({ search }: TabLocation): ComposeTabState {
  return {
    draftMailId: readSingleParameter(search, 'draftMailId'),
    localDraftId: readSingleParameter(search, 'localDraftId'),
  };
}

/** Equal props mean the same tab, so a URL that names an open draft leads to its tab. */
function findOpenProps(test: ComposeWindowTest): ComposeTabProps | undefined {
  return composeTabConfig.findTabByProps(test)?.props;
}
