import type {
  BodyText,
  ForwardedNormalAttachment,
  MailItemTarget,
  MailSDK,
} from 'corvane-core-sdk';
import { getForwardLabels, getReplyLabels, type LabelOptions } from '../quote/quoteLabels.ts';
import { type Composer, type ComposeTabProps, composeTabConfig } from './composeTabConfig.ts';

type OpenerDeps = { mailSDK: MailSDK; accountId?: string };

/** Opens and focuses a compose tab, or focuses the open one with the same identifier. */
export function openComposeTabV2(props: ComposeTabProps): void {
  (findByIdentifier(props.identifier) ?? composeTabConfig.openTab({ props })).focus();
}

export function openComposeTabFromDraft({ mailSDK, accountId }: OpenerDeps, draftMailId: string) {
  const composeId = mailSDK.getDraftSessionService().findUuidByDraftMailId(draftMailId);
  const identifier = toIdentifier(accountId, ['draft', draftMailId]);
  const tab =
    composeTabConfig.findTabByProps(
      (props) =>
        props.identifier === identifier ||
        (props.accountId === accountId && props.composer.composeId === composeId),
    ) ??
    composeTabConfig.openTab({
      props: { accountId, identifier, composer: mailSDK.createComposeDraftMailRM(draftMailId) },
      initialState: { draftMailId },
    });
  tab.focus();
}

export function openReplyComposeTab(
  deps: OpenerDeps,
  {
    mailId,
    replyAll,
    withAttachments = false,
    initialBody,
    ...labelOptions
  }: LabelOptions & {
    mailId: string;
    replyAll: boolean;
    withAttachments?: boolean;
    initialBody?: BodyText;
  },
): void {
  openOnce(deps, ['reply', mailId, Number(replyAll), Number(withAttachments)], () =>
    deps.mailSDK.createComposeReplyRM({
      replyMailId: mailId,
      replyLabels: getReplyLabels(labelOptions),
      replyOptions: { replyAll, withAttachments },
      initialBody,
    }),
  );
}

export function openForwardComposeTab(
  deps: OpenerDeps,
  { mailId, ...labelOptions }: LabelOptions & { mailId: string },
): void {
  openOnce(deps, ['forward', mailId], () =>
    deps.mailSDK.createComposeForwardRM(mailId, getForwardLabels(labelOptions)),
  );
}

export function openForwardAsAttachmentComposeTab(deps: OpenerDeps, target: MailItemTarget): void {
  openOnce(deps, ['forwardAsAttachment', target.type, target.ids.join(',')], () =>
    deps.mailSDK.createFowardAsAttachmentComposeRM(target),
  );
}

export function openForwardAttachmentsComposeTab(
  deps: OpenerDeps,
  attachments: readonly ForwardedNormalAttachment[],
): void {
  const ids = attachments.map(({ attachmentId }) => attachmentId).join(',');
  openOnce(deps, ['forwardAttachments', ids], () =>
    deps.mailSDK.createForwardAttachmentsComposeRm(attachments),
  );
}

export function openSendAllComposeTab(deps: OpenerDeps, mailId: string): void {
  openOnce(deps, ['sendAll', mailId], () => deps.mailSDK.createSendAllComposeRM(mailId));
}

export function openSendAgainComposeTab(deps: OpenerDeps, mailId: string): void {
  openOnce(deps, ['sendAgain', mailId], () =>
    deps.mailSDK.createSendAgainComposeReactiveModel({ fromMailId: mailId }),
  );
}

/** Creates the model only if no tab is open for the same request. */
function openOnce({ accountId }: OpenerDeps, parts: (string | number)[], create: () => Composer) {
  const identifier = toIdentifier(accountId, parts);
  const openTab = findByIdentifier(identifier);
  if (openTab) openTab.focus();
  else openComposeTabV2({ composer: create(), identifier, accountId });
}

function toIdentifier(accountId: string | undefined, parts: (string | number)[]): string {
  return [...(accountId ? [`@${accountId}`] : []), ...parts].join('/');
}

function findByIdentifier(identifier: string | undefined) {
  if (!identifier) return undefined;
  return composeTabConfig.findTabByProps((props) => props.identifier === identifier);
}
