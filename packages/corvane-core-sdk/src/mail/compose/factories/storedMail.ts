import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isSameEmail, toPeople, toPerson } from 'corvane-spec';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { parseServiceMailTrackingConfig } from '../../../globalConfig/mailTracking.ts';
import type { MailDetail } from '../../mailDetail/index.ts';
import type { IMailData } from '../../records.ts';
import { getComposeAttachmentsOfMail } from '../attachments/storedAttachments.ts';
import { toEditableHtml } from '../body/transformQuotedHtml.ts';
import {
  type ComposeMailRmV2,
  findClosingComposer,
  type RecallableSend,
} from '../ComposeMailRmV2.ts';
import { alreadySentCode } from '../ComposeWriter.ts';
import type {
  ComposeDepsSource,
  ComposePreparation,
  PrepareCompose,
} from '../composePreparation.ts';
import {
  readEncryption,
  readMissingFiles,
  readSentCopyChoice,
  readSmimeChoice,
} from '../drafts/draftHeaders.ts';
import { recallDelayedMail, type SendMailResult } from '../send/sendMail.ts';
import { type ComposeMailData, type SendMailOption, SendMailType } from '../sendMailData.ts';
import {
  createCompose,
  inheritSmimeChoice,
  loadReadableMail,
  prepareDefaults,
} from './createCompose.ts';
import {
  type ContinuedBackup,
  type FirstWords,
  isOriginOutOfReach,
  withFirstWords,
} from './firstWords.ts';
import { findUnfinishedDraft, prepareLocalDraft, prependHtml } from './localDraft.ts';

export function createComposeDraftMailRM(source: ComposeDepsSource, draftMailId: string) {
  const origin = { unloadedDraft: draftMailId };
  // One whose window closed before it had loaded still saves what was typed, which changes the id.
  const closing = findClosingComposer(source, draftMailId);
  const prepare: PrepareCompose = async (deps) => {
    await closing?.whenEnded();
    return prepareDraft(deps, closing?.value.draftInfo.draftMailId ?? draftMailId);
  };
  return createCompose(source, prepare, { origin });
}

/** A delayed mail that opens while it is being recalled. `restart` tries that again. */
export function createRecalledMailRM(
  source: ComposeDepsSource,
  {
    recall,
    recallKey: uuid,
    recallDeadlineTimestamp: deadline,
    isMailMerge,
    draftMailIds,
  }: Omit<RecallableSend, keyof SendMailResult>,
): ComposeMailRmV2 {
  let recalled: Awaited<ReturnType<typeof recall>> | undefined;
  const prepare: PrepareCompose = async (deps) => {
    if (!recalled?.isOk()) recalled = await recall();
    if (recalled.isErr()) {
      if (recalled.value.code === alreadySentCode) void composer.forgetRecall();
      return recallFailure(recalled.value);
    }
    const prepareIt = isMailMerge ? prepareMergeDraft : prepareDraft;
    const prepared = await prepareIt(deps, recalled.value.draftMailId);
    return prepared.applyOnOk((draft) => ({ ...draft, earlierDraftMailIds: draftMailIds }));
  };
  // After a sudden end, the browser may still have the tab that sent the mail, and not the new one.
  const earlierIds = draftMailIds.length > 0 ? draftMailIds : [uuid];
  const origin = {
    unloadedDraft: earlierIds.at(-1),
    draftMailIds: earlierIds,
    unloadedRecall: { uuid, deadline },
    isMailMerge,
  };
  const composer = createCompose(source, prepare, { origin });
  return composer;
}

const recallFailure = (error: BasicError) =>
  err({ ...error, code: GlobalErrCode.MAIL_COMPOSE_RECALL_FAILED });

/** A copy of a sent mail, to be edited and sent again. */
export function createSendAgainComposeReactiveModel(
  source: ComposeDepsSource,
  { fromMailId, localDraftId }: { fromMailId: string } & ContinuedBackup,
) {
  const prepare = withFirstWords(localDraftId, (deps, words) =>
    prepareStoredMail(deps, fromMailId, { isDraft: false, words }),
  );
  return createCompose(source, prepare, {
    localDraftId,
    origin: { unloadedSendAgain: fromMailId },
  });
}

export function createMailMergeDraftComposeMailReactiveModel(
  source: ComposeDepsSource,
  draftMailId: string,
) {
  const origin = { unloadedDraft: draftMailId, isMailMerge: true };
  return createCompose(source, (deps) => prepareMergeDraft(deps, draftMailId), { origin });
}

/** The sheet is not kept with the draft. It must be chosen again, and supplies the recipients. */
async function prepareMergeDraft(deps: SdkDeps, draftMailId: string) {
  const prepared = await prepareDraft(deps, draftMailId);
  return prepared.applyOnOk((draft) => ({
    ...draft,
    relatedMailIds: [],
    mailMergeFileId: '',
    defaultValue: {
      ...draft.defaultValue,
      toRecipients: [],
      ccRecipients: [],
      bccRecipients: [],
    },
  }));
}

/** The kind of mail that a stored mail was written as, according to its private headers. */
export function getSendMailOptionsFromMail(
  mail: Pick<IMailData, 'clientExtraInfo' | 'calendar'>,
): SendMailOption {
  const headers = mail.clientExtraInfo ?? {};
  const replyMailId = headers['x-tervix-replied-mail'];
  if (typeof replyMailId === 'string') return { type: SendMailType.ReplyMail, replyMailId };
  const forwardMailId = headers['x-tervix-forwarded-mail'];
  if (typeof forwardMailId === 'string') return { type: SendMailType.ForwardMail, forwardMailId };
  if (headers['x-tervix-forwarded-cal'] !== undefined) {
    if (mail.calendar?.method === 'REQUEST') return { type: SendMailType.ForwardEvent };
    if (mail.calendar?.method === 'REPLY') return { type: SendMailType.ReplyEvent };
  }
  return { type: SendMailType.NewMail };
}

async function prepareDraft(deps: SdkDeps, draftMailId: string) {
  const left = await findUnfinishedDraft(deps, draftMailId);
  if (left && !left.unloadedDraft) {
    const unfinished = await prepareLocalDraft(deps, left.id);
    if (unfinished.isOk()) return unfinished;
  }
  let storedId = draftMailId;
  if (left?.unloadedRecall) {
    const recalled = await recallDelayedMail(deps, left.unloadedRecall);
    if (recalled.isOk()) storedId = recalled.value.draftMailId;
    // Otherwise, the mail has left, and there is no draft to be found.
    else if (isOriginOutOfReach(recalled.value)) return recallFailure(recalled.value);
  }
  const prepare = withFirstWords(left?.unloadedDraft && left.id, (_, words) =>
    prepareStoredMail(deps, storedId, { isDraft: true, words }),
  );
  const earlierDraftMailIds = left?.unloadedRecall && left.draftMailIds;
  return (await prepare(deps)).applyOnOk((draft) => ({ ...draft, earlierDraftMailIds }));
}

async function prepareStoredMail(
  deps: SdkDeps,
  mailId: string,
  { isDraft, words }: { isDraft: boolean; words?: FirstWords },
): Promise<EitherResult<ComposePreparation>> {
  // Starts loading the sender identities alongside the mail.
  deps.getSendersInfoRM();
  const loaded = await loadReadableMail(deps, mailId);
  if (loaded.isErr()) return loaded;
  const mail = loaded.value;
  const defaults = await prepareDefaults(deps, getSendMailOptionsFromMail(mail));
  // While the list can't be loaded, the service decides: the mail must not change its sender silently.
  const mayUseSender =
    deps.getSendersInfoRM().value.error !== undefined ||
    defaults.senders.get().some(({ from }) => isSameEmail(from.email, mail.from.email));
  const fields = toComposeFields(mail, deps, { isReceived: !isDraft && !mayUseSender });
  return ok({
    ...defaults,
    relatedMailIds: isDraft ? [] : [mailId],
    mailTrackingConfig: parseServiceMailTrackingConfig(mail.clientExtraInfo),
    missingFiles: isDraft ? readMissingFiles(mail.clientExtraInfo) : [],
    defaultValue: {
      ...defaults.defaultValue,
      ...fields,
      body: words?.text ? prependHtml(fields.body, words.text.content, deps) : fields.body,
      saveToSendFolder:
        readSentCopyChoice(mail.clientExtraInfo) ?? defaults.defaultValue.saveToSendFolder,
      ...(mayUseSender && { from: toPerson(mail.from) }),
      draftMailId: isDraft ? mail.mailId : undefined,
    },
  });
}

function toComposeFields(
  mail: MailDetail,
  { htmlParser }: Pick<SdkDeps, 'htmlParser'>,
  origin: { isReceived: boolean },
): Partial<ComposeMailData> & Pick<ComposeMailData, 'body'> {
  const { html: isHtml, body = '' } = mail;
  const {
    confidentialMode,
    operationForbidden = false,
    ...limits
  } = mail.confidentialityForSave ?? {};
  return {
    toRecipients: toPeople(mail.to),
    ccRecipients: toPeople(mail.cc),
    bccRecipients: toPeople(mail.bcc),
    subject: mail.subject,
    body: isHtml
      ? { contentType: 'html', content: toEditableHtml(body, htmlParser, origin) }
      : { contentType: 'text', content: body },
    attachments: getComposeAttachmentsOfMail(mail),
    calendar: mail.serviceCalendar,
    separatedSend: mail.separatedSend,
    highPriority: mail.highPriority,
    // Another client may not have written the header.
    endToEndEncrypted: mail.endToEndEncrypted || readEncryption(mail.clientExtraInfo),
    smimeChoice: readSmimeChoice(mail.clientExtraInfo) ?? inheritSmimeChoice(mail),
    requireReceipt: mail.requireReceipt,
    confidentialMailConfig: confidentialMode ? { operationForbidden, ...limits } : undefined,
  };
}
