/**
 * Joins attachment names, or the names and addresses of recipients, into one blank-separated
 * string, skipping missing and empty values so that no doubled blanks arise.
 */
export interface SearchableRecipient {
  name?: string;
  email?: string;
}

export function extractAttachmentsToString(attachments: readonly { fileName?: string }[]): string {
  return joinPresent(attachments.map(({ fileName }) => fileName));
}

export function extractRecipientsToString(recipients: readonly SearchableRecipient[]): string {
  return joinPresent(recipients.flatMap(({ name, email }) => [name, email]));
}

function joinPresent(values: (string | undefined)[]): string {
  return values.filter(Boolean).join(' ');
}
