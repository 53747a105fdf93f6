import {
  type BasicError,
  type EitherResult,
  err,
  isServiceUnreachable,
  ok,
} from 'corvane-err-utils';
import { MailItemType, NumericBoolean } from 'corvane-interface';
import { CreationGuard } from '../../../base/CreationGuard.ts';
import { malformedResponse } from '../../../base/checkResponse.ts';
import { type IsAdded, noteItems } from '../../../base/noteItems.ts';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import { SystemFolderIds } from '../../constants/index.ts';
import type { MailItemTarget } from '../../records.ts';
import type { AttachmentPayload } from '../attachments/mailAttachment.ts';
import { getComposeAttachmentsOfMail } from '../attachments/storedAttachments.ts';

interface ForwardedMailsDraft {
  draftMailId: string;
  attachList: AttachmentPayload[];
}

const dayMs = 24 * 3600_000;

interface Attempt {
  isAdded: IsAdded;
  /** With another one under way, nobody can tell whose a new draft is. */
  isAlone: boolean;
}

const creations = new CreationGuard<Attempt>();
const underWay = new Set<Attempt>();

/**
 * Has the service create a draft that carries the given mails as attachments. If the response gets lost,
 * that draft is looked for: nobody would remove it from the drafts.
 */
export async function getDraftMailWithForwardedMails(
  deps: SdkDeps,
  target: MailItemTarget,
): Promise<EitherResult<ForwardedMailsDraft>> {
  const attempt: Attempt = { isAdded: () => false, isAlone: underWay.size === 0 };
  for (const other of underWay) other.isAlone = false;
  underWay.add(attempt);
  const draft = await createDraft(deps, target, attempt).finally(() => underWay.delete(attempt));
  if (draft.isOk()) deps.globalEventBus.emit('MailDraftUpdate', {});
  return draft;
}

async function createDraft(
  deps: SdkDeps,
  target: MailItemTarget,
  attempt: Attempt,
): Promise<EitherResult<ForwardedMailsDraft>> {
  const noted = await noteItems(() => listRecentDrafts(deps));
  if (noted.isErr()) return noted;
  attempt.isAdded = noted.value;
  const { type, ids } = target;
  const json = JSON.stringify(ids);
  const request = type === MailItemType.mail ? { mails: json } : { sessions: json };
  return creations.create<ForwardedMailsDraft, ForwardedMailsDraft>(deps.globalEventBus, {
    content: JSON.stringify(request),
    lookalikes: 'forwarded mails',
    sent: attempt,
    async find(earlier) {
      if (!earlier.isAlone || !attempt.isAlone) return ok(undefined);
      return findDraft(deps, target, { ...earlier, isRecent: earlier === attempt });
    },
    async save(found) {
      if (found) return ok(found);
      const response = await deps.requestClient.request('MailForwardMail', request);
      if (response.isErr()) return response;
      const { data } = response.value;
      if (!data) return malformedResponse('MailForwardMail');
      return ok({ draftMailId: data.mailId, attachList: getComposeAttachmentsOfMail(data) });
    },
  });
}

async function listRecentDrafts({ requestClient }: SdkDeps) {
  const query = { folderId: SystemFolderIds.draft, startTime: Date.now() - dayMs };
  const listed = await requestClient.request('MailQueryListIds', {
    query: JSON.stringify(query),
    session: NumericBoolean.False,
    offset: 0,
  });
  return listed.applyOnOk(({ dataList = [] }) => dataList);
}

/** A mail that can't be read must not keep the user from forwarding. */
const noneUnlessUnreachable = (error: BasicError) =>
  isServiceUnreachable(error) ? err(error) : ok(undefined);

/** The service names a file after its mail, as far as a file name can hold the subject. */
function isNamedAfter(filename: string, subject: string): boolean {
  const toLetters = (text: string) => text.replace(/[^\p{L}\p{N}]+/gu, '');
  const name = toLetters(filename.replace(/\.eml$/i, ''));
  return name !== '' && toLetters(subject).startsWith(name);
}

/**
 * Resolves to the only new draft that holds nothing but as many mails, and is open nowhere. One that the
 * user has written on another device would be lost with an unused forward, so rather none than that.
 */
async function findDraft(
  deps: SdkDeps,
  { type, ids }: MailItemTarget,
  { isAdded, isRecent }: Pick<Attempt, 'isAdded'> & { isRecent: boolean },
): Promise<EitherResult<ForwardedMailsDraft | undefined>> {
  const isOfMails = type === MailItemType.mail;
  // Since an earlier attempt, another device can have forwarded any conversation.
  if (!isOfMails && !isRecent) return ok(undefined);
  const first: EitherResult<{ subject?: string }> = isOfMails
    ? await deps.getMailDetailAsync({ mailId: ids[0] ?? '' })
    : ok({});
  if (first.isErr()) return noneUnlessUnreachable(first.value);
  const { subject: subjectOfFirst = '' } = first.value;
  const isOfFirst = ({ filename }: AttachmentPayload) =>
    !isOfMails || isNamedAfter(filename, subjectOfFirst);
  const listed = await listRecentDrafts(deps);
  if (listed.isErr()) return listed;
  const found: ForwardedMailsDraft[] = [];
  for (const { id: mailId } of listed.value.filter(isAdded)) {
    if (deps.draftSessionService.findUuidByDraftMailId(mailId)) continue;
    const mail = await deps.getMailDetailAsync({ mailId });
    if (mail.isErr()) return noneUnlessUnreachable(mail.value);
    const attachList = getComposeAttachmentsOfMail(mail.value);
    const { to, cc, bcc, subject, body } = mail.value;
    const isWritten =
      [to, cc, bcc].flat().length > 0 || `${subject ?? ''}${body ?? ''}`.trim() !== '';
    const holdsMails =
      attachList.every(({ filename }) => /\.eml$/i.test(filename)) &&
      attachList.some(isOfFirst) &&
      (isOfMails ? attachList.length === ids.length : attachList.length >= ids.length);
    if (holdsMails && !isWritten) found.push({ draftMailId: mailId, attachList });
  }
  return ok(found.length === 1 ? found[0] : undefined);
}
