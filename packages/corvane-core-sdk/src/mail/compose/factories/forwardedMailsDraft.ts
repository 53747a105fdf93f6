import { type EitherResult, ok } from 'corvane-err-utils';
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
    find: async ({ isAdded, isAlone }) =>
      isAlone && attempt.isAlone ? findDraft(deps, target, isAdded) : ok(undefined),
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

/** Resolves to the only new draft that holds nothing but as many mails, and is open nowhere. */
async function findDraft(
  deps: SdkDeps,
  { type, ids }: MailItemTarget,
  isAdded: IsAdded,
): Promise<EitherResult<ForwardedMailsDraft | undefined>> {
  const listed = await listRecentDrafts(deps);
  if (listed.isErr()) return listed;
  const found: ForwardedMailsDraft[] = [];
  for (const { id: mailId } of listed.value.filter(isAdded)) {
    if (deps.draftSessionService.findUuidByDraftMailId(mailId)) continue;
    const mail = await deps.getMailDetailAsync({ mailId });
    if (mail.isErr()) return mail;
    const attachList = getComposeAttachmentsOfMail(mail.value);
    const { to, cc, bcc } = mail.value;
    const holdsMails =
      attachList.every(({ filename }) => /\.eml$/i.test(filename)) &&
      (type === MailItemType.mail
        ? attachList.length === ids.length
        : attachList.length >= ids.length);
    if (holdsMails && [to, cc, bcc].flat().length === 0) {
      found.push({ draftMailId: mailId, attachList });
    }
  }
  return ok(found.length === 1 ? found[0] : undefined);
}
