import { z } from 'zod';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Mail } from '../mailbox/Mail.ts';
import { parseMailId } from '../mailbox/mailId.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { ComposedMail } from './composedMail.ts';

const composeState = z.object({
  draftId: z.number().optional(),
  /** The mail id that the draft got from this compose's last save. */
  draftMailId: z.string().optional(),
  /** The draft that the compose began with. Other devices may have it open, too. */
  originId: z.number().optional(),
  isSent: z.boolean().optional(),
});

function readState({ records }: Mailbox, { composeKey, mailId }: ComposedMail) {
  const stored = composeState.parse((composeKey && records.read(`compose:${composeKey}`)) || {});
  return { ...stored, originId: stored.originId ?? parseMailId(mailId ?? '')?.id };
}

const alreadySent = () =>
  new ServiceRefusal(
    'mail.alreadySent',
    'This mail has been sent already. To send this version as well, press “Send” again.',
  );

/**
 * The draft that a composed mail replaces. Its `composeKey` finds the draft even when the client
 * never received the response to the first save. A draft that another compose has saved since stays.
 */
export function findContinuedDraft(mailbox: Mailbox, composed: ComposedMail): Mail | undefined {
  const { mails } = mailbox;
  const { composeKey, mailId } = composed;
  const { isSent, draftId, draftMailId } = readState(mailbox, composed);
  if (isSent) throw alreadySent();
  const draft = draftId ? mails.byId(draftId) : mails.findLatest(mailId ?? '');
  if (draft?.folderId !== SystemFolder.Drafts) return undefined;
  const isKnown = !composeKey || draft.mailId === mailId || draft.mailId === draftMailId;
  return isKnown ? draft : undefined;
}

/**
 * Stops a draft that is open on two devices from being sent by both, and in a version that lacks
 * what the other has saved, unless the user insists.
 */
export function refuseSendFromTwoDevices(mailbox: Mailbox, composed: ComposedMail): void {
  if (composed.isResend) return;
  const { originId, draftMailId, isSent } = readState(mailbox, composed);
  if (mailbox.records.read(`sentDraft:${originId}`)) throw alreadySent();
  const origin = originId ? mailbox.mails.byId(originId) : undefined;
  if (isSent || !composed.composeKey || origin?.folderId !== SystemFolder.Drafts) return;
  if (origin.mailId === composed.mailId || origin.mailId === draftMailId) return;
  throw new ServiceRefusal(
    'mail.draftChanged',
    'Another device has changed this draft; its version is in your drafts. To send this one all the same, press “Send” again.',
  );
}

export function rememberSave(mailbox: Mailbox, composed: ComposedMail, draft: Mail): void {
  const { originId = draft.id } = readState(mailbox, composed);
  write(mailbox, composed, { draftId: draft.id, draftMailId: draft.mailId, originId });
}

export function rememberSend(mailbox: Mailbox, composed: ComposedMail): void {
  const { originId } = readState(mailbox, composed);
  if (originId) mailbox.records.write(`sentDraft:${originId}`, true);
  write(mailbox, composed, { isSent: true });
}

function write(
  { records }: Mailbox,
  { composeKey }: ComposedMail,
  state: z.output<typeof composeState>,
): void {
  if (composeKey) records.write(`compose:${composeKey}`, state);
}
