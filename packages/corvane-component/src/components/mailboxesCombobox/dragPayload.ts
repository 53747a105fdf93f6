import { jsonParse } from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';

/** Not plain text: a text field must not take recipients and have them vanish from their own. */
export const dragDataType = 'application/x-corvane-mailboxes';

export function writeDragPayload(mailboxes: readonly MailBoxDisplayItem[]): string {
  return JSON.stringify(mailboxes.map(({ addr, name }) => ({ addr, name })));
}

function isMailbox(value: unknown): value is MailBoxDisplayItem {
  return (
    typeof value === 'object' &&
    value !== null &&
    'addr' in value &&
    typeof value.addr === 'string' &&
    'name' in value &&
    typeof value.name === 'string'
  );
}

/** Reads the mailboxes of a drag; anything else counts as none. */
export function parseDragPayload(text: string): MailBoxDisplayItem[] {
  const parsed = jsonParse(text);
  return parsed.isOk() && Array.isArray(parsed.value) && parsed.value.every(isMailbox)
    ? parsed.value
    : [];
}
