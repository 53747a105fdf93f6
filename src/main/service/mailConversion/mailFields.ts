import type { CoreApiMail, CoreApiRecipient } from 'corvane-incremental-sync';
import { MailReplyForwardStatus, MailSendStatus } from 'corvane-interface';
import type { IMailData, IUserProfile } from 'corvane-request-routes';
import { jsonParse, personToProfile, toPerson } from 'corvane-spec';
import { z } from 'zod';

const smimeCheck = z.object({
  signStatus: z.string().optional(),
  signer: z.object({ email: z.string(), name: z.string().optional() }).optional(),
  decryptedStatus: z.string().optional(),
});

/** The service leaves out an address that it can't read, for instance one that isn't ASCII. */
export function transformRcp({ alias, address }: Partial<CoreApiRecipient>): IUserProfile {
  const profile = personToProfile(toPerson({ name: alias, email: address }));
  return { ...profile, name: profile.displayName };
}

export function calculateMailForwardRepliedStatus({
  replied,
  forwarded,
}: Pick<CoreApiMail, 'replied' | 'forwarded'>): MailReplyForwardStatus {
  if (replied) return MailReplyForwardStatus.Replied;
  return forwarded ? MailReplyForwardStatus.Forwarded : MailReplyForwardStatus.None;
}

/** The id that survives moves. */
export function getStableId({ extData, itemId }: Pick<CoreApiMail, 'extData' | 'itemId'>): string {
  return typeof extData?.stableId === 'string' ? extData.stableId : itemId;
}

/** Pages treat the flag as one more tag. */
export function getTagList({ tags = [], flag }: CoreApiMail): string[] {
  return [...new Set(flag ? [...tags, flag] : tags)].sort();
}

export function getSendStatus({ sentStatus }: CoreApiMail): MailSendStatus | undefined {
  return Object.values(MailSendStatus).find((status) => `${status}` === sentStatus);
}

export function hasAttachments({ attachList, bigAttachList }: CoreApiMail): boolean {
  return Boolean(attachList?.length || bigAttachList?.length);
}

export function isHighPriority({ priority }: CoreApiMail): boolean {
  return priority === 1;
}

/** The envelope sender, if it differs from both displayed senders. */
export function getMailFrom({ mailfrom, sender, from }: CoreApiMail): string | undefined {
  return mailfrom && mailfrom !== sender?.address && mailfrom !== from.address
    ? mailfrom
    : undefined;
}

/** What the service found when it checked an S/MIME mail. */
export function readSmimeCheck({ extData }: Pick<CoreApiMail, 'extData'>): IMailData['smime'] {
  const json = extData?.['x-tervix-smime-check'];
  const parsed = typeof json === 'string' ? jsonParse(json) : undefined;
  return parsed?.isOk() ? smimeCheck.safeParse(parsed.value).data : undefined;
}
