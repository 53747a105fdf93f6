import type { MailRecipient } from '#common/bridge/app.ts';

export function toRecipient({ name = '', email = '' }: Partial<MailRecipient>): MailRecipient {
  return { name, email };
}
