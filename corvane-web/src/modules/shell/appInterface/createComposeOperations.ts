/*
 * Builds the mail operations that end in a compose tab, such as a new mail, a reply, a forward or
 * a mail merge. Each one first resolves the SDK of its account through `runWithAccountSdk`, which
 * shows an error instead of running the action if the account isn't available. The action then
 * creates a composer model and opens a tab for it, or leaves both to a helper of the compose
 * module.
 */
import type { TFunction } from 'i18next';
import type { MailActionMessage } from '#common/bridge/app.ts';
import type { CoreSDK, MailInterface } from '#web/hooks/index.ts';
import {
  type ComposeDefaults,
  getLabelOptions,
  loadComposeDefaultsFromMailData,
  type MailDataAction,
  openComposeTabV2,
  openDraftInItsTab,
  openForwardAsAttachmentComposeTab,
  openForwardAttachmentsComposeTab,
  openForwardComposeTab,
  openMailMergeComposeTab,
  openReplyComposeTab,
  openSendAgainComposeTab,
  openSendAllComposeTab,
  startMailTypeAhead,
} from '#web/modules/compose/index.ts';
import type { RunWithAccountSdk } from './useRunWithAccountSdk.ts';

/** The operations of one account's application interface that open a compose tab. */
export function createComposeOperations({
  accountId,
  runWithAccountSdk,
  t,
}: {
  accountId: string;
  runWithAccountSdk: RunWithAccountSdk;
  t: TFunction;
}) {
  // With the account id bound, the operations below pass only their action. Those that may act on
  // another account call `runWithAccountSdk` directly.
  const withSdk = runWithAccountSdk.bind(undefined, accountId);
  async function openNewMail({ mailSDK }: CoreSDK, defaults: ComposeDefaults) {
    const composer = mailSDK.createComposeNewMailRM(defaults);
    // Comes before the first await, so it is in place while `init` is still running.
    startMailTypeAhead(composer);
    // Mostly the mail is ready at once. The page then renders it without first rendering a skeleton.
    await Promise.race([composer.init(), scheduler.yield()]);
    // Reached as soon as either promise of the race fulfils, so the composer may still be
    // initialising here. If `init` rejects first, no tab opens.
    openComposeTabV2({ accountId, composer });
  }

  // The first call fixes the action and the second takes the mail, so one helper serves reply,
  // reply all and forward. The defaults go in as a loader function, so the tab opens without this
  // code awaiting them.
  const fromMailData = (action: MailDataAction) => (mail: MailActionMessage) =>
    withSdk((sdk) =>
      openComposeTabV2({
        accountId,
        composer: sdk.mailSDK.createComposeNewMailRM(() =>
          loadComposeDefaultsFromMailData(sdk, action, mail, t),
        ),
      }),
    );

  // `satisfies` checks the operations against the interface but keeps the exact inferred type, so
  // whoever spreads this object still sees which operations it holds.
  return {
    startCompose: (defaults) => withSdk((sdk) => openNewMail(sdk, defaults)),
    // A draft can belong to another account than this interface, in which case that account's SDK
    // opens it.
    startComposeFromDraft: (draftMailId, draftAccountId = accountId) =>
      runWithAccountSdk(draftAccountId, (sdk) => openDraftInItsTab(sdk, draftMailId)),
    startMailMerge: () =>
      withSdk(({ mailSDK }) =>
        openMailMergeComposeTab(mailSDK.createComposeMailMergeRM(), { accountId }),
      ),
    // The label options are spread last, so they win over fields of the same name in the request.
    replyMail: (reply) =>
      withSdk((sdk) => openReplyComposeTab(sdk, { ...reply, ...getLabelOptions(sdk, t) })),
    forwardMail: (mailId) =>
      withSdk((sdk) => openForwardComposeTab(sdk, { mailId, ...getLabelOptions(sdk, t) })),
    forwardMailAsAttachment: (target) =>
      withSdk((sdk) => openForwardAsAttachmentComposeTab(sdk, target)),
    forwardMailAttachments: (attachments) =>
      withSdk((sdk) => openForwardAttachmentsComposeTab(sdk, attachments)),
    forwardDriveFiles: (files) =>
      withSdk(({ mailSDK }) =>
        openComposeTabV2({
          accountId,
          composer: mailSDK.createForwardNetDriveFilesComposeRM(files),
        }),
      ),
    sendAll: (mailId) => withSdk((sdk) => openSendAllComposeTab(sdk, mailId)),
    sendAgain: (mailId) => withSdk((sdk) => openSendAgainComposeTab(sdk, mailId)),
    replyMailWithMailData: fromMailData('reply'),
    replyAllMailWithMailData: fromMailData('replyAll'),
    forwardMailWithMailData: fromMailData('forward'),
  } satisfies Partial<MailInterface>;
}
