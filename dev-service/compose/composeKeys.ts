import { z } from 'zod';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { ComposedMail } from './composedMail.ts';

const composeState = z.object({ draftId: z.number().optional(), isSent: z.boolean().optional() });

/**
 * The draft that a composed mail replaces. Its `composeKey` finds the draft even when the client
 * never received the response to the first save, and stops a mail from being sent twice.
 */
export function findContinuedDraft(
  { mails, records }: Mailbox,
  { composeKey, mailId }: ComposedMail,
): Mail | undefined {
  const state = composeState.parse((composeKey && records.read(`compose:${composeKey}`)) || {});
  if (state.isSent)
    throw new ServiceRefusal('mail.alreadySent', 'This mail has been sent already.');
  const draft = state.draftId ? mails.byId(state.draftId) : mails.findLatest(mailId ?? '');
  return draft?.folderId === SystemFolder.Drafts ? draft : undefined;
}

export function rememberCompose(
  { records }: Mailbox,
  { composeKey }: ComposedMail,
  state: z.output<typeof composeState>,
): void {
  if (composeKey) records.write(`compose:${composeKey}`, state);
}
