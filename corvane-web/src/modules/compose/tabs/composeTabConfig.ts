import type { MailSDK } from 'corvane-core-sdk';
import {
  readAccountPath,
  readSingleParameter,
  TabConfig,
  writeAccountPath,
  writeQuery,
} from '#web/service/tabs/index.ts';
import { resolveComposeRmDefaultsFromMailto } from './composeDefaults.ts';

export type Composer = ReturnType<MailSDK['createComposeNewMailRM']>;

export type ComposeTabProps = {
  composer: Composer;
  /** Finds the tab again when the same reply or forward is requested twice. */
  identifier?: string;
  accountId?: string;
  maxCollapsedMailboxesCount?: number;
};

export type ComposeTabState = { draftMailId?: string };

export const composeTabConfig = new TabConfig<ComposeTabProps, ComposeTabState>('compose', {
  serialize: ({ accountId }, { draftMailId }) => ({
    pathname: writeAccountPath(accountId),
    search: writeQuery({ draftMailId }),
  }),
  deserializeState: ({ search }) => ({ draftMailId: readSingleParameter(search, 'draftMailId') }),
  resolveProps({ pathname, search }, context) {
    const { accountId, mailSDK } = context.getCoreSdk(readAccountPath(pathname).accountId);
    const draftMailId = readSingleParameter(search, 'draftMailId');
    const composer = draftMailId
      ? mailSDK.createComposeDraftMailRM(draftMailId)
      : mailSDK.createComposeNewMailRM(
          resolveComposeRmDefaultsFromMailto(readSingleParameter(search, 'mailto')),
        );
    return { accountId, composer };
  },
  generateKey: ({ composer }) => composer.composeId,
  canClose: true,
  // Only a saved draft has anything to come back to.
  canRestore: (_props, { draftMailId }) => draftMailId !== undefined,
});
