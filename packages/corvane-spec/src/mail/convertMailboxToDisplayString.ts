import type { MailBox } from './mailBox.ts';

/** Writes a mailbox as people read and paste it; a name with special characters is quoted. */
export function convertMailboxToDisplayString({ addr, name = '' }: MailBox): string {
  const shownName = name.trim();
  if (shownName === '') return addr;
  if (/^[\w ']+$/.test(shownName)) return `${shownName}<${addr}>`;
  return `"${shownName.replace(/[\\"]/g, '\\$&')}"<${addr}>`;
}
