import { escapeHtmlEntities } from 'corvane-utils';
import type { ServiceContext } from '../ServiceContext.ts';
import { postmaster } from '../sample/people.ts';
import { actionMailHeader } from '../wire/actionMailHeader.ts';

interface SystemMail {
  subject: string;
  text: string;
  /** A link that the client carries out itself, recognised by its attributes. */
  button?: { label: string; attributes: Record<string, string> };
  notice?: Parameters<typeof actionMailHeader>[0];
}

/** Tells a user something in the service's name; nothing happens for one without a mailbox. */
export function sendSystemMail(
  { mailboxOf, postOffice }: ServiceContext,
  email: string,
  { subject, text, button, notice }: SystemMail,
): void {
  const mailbox = mailboxOf(email);
  if (!mailbox) return;
  const attributes = Object.entries(button?.attributes ?? {})
    .map(([name, value]) => `${name}="${escapeHtmlEntities(value)}"`)
    .join(' ');
  const link = button ? `<p><a href="#" ${attributes}>${button.label}</a></p>` : '';
  postOffice.receive(mailbox, {
    headers: { 'auto-submitted': 'auto-generated', ...(notice && actionMailHeader(notice)) },
    from: postmaster,
    to: [{ email, name: mailbox.account.displayName }],
    cc: [],
    bcc: [],
    subject,
    body: `<p>${escapeHtmlEntities(text)}</p>${link}`,
    isHtml: true,
    attachments: [],
    date: Date.now(),
    messageId: `<${crypto.randomUUID()}@northmere.example>`,
  });
}
