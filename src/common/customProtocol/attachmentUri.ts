import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

/** Serves attachments. Includes the colon, like `URL.protocol`. */
export const mailAttachmentDownloadProtocol = 'corvane-desktop-mail-attachment:';

const host = 'downloadattachment';

/** Stands for the whole mail, decrypted, in place of the id of one of its attachments. */
export const decryptedMailFileId = 'decrypted-mail';

/** One attachment or inline image of a mail. */
export interface AttachmentUriReference {
  mailId: string;
  accountId?: string;
  attachmentId: string;
  name: string;
}

/** In URLs of pictures. The main process signs those of the mail, event or template that holds them. */
export const signatureField = 'signature';

/** A file without a name goes by its id, since a URI must have one. */
export function buildDownloadAttachmentSchemeUri({
  mailId,
  accountId,
  attachmentId,
  name,
  signature,
}: AttachmentUriReference & { signature?: string }): string {
  const query = new URLSearchParams({
    mailId,
    ...(accountId && { accountId }),
    attachmentId,
    name: name || attachmentId,
    ...(signature && { [signatureField]: signature }),
  });
  return `${mailAttachmentDownloadProtocol}//${host}?${query}`;
}

export function parseDownloadAttachmentSchemeUri(
  uri: string,
): EitherResult<AttachmentUriReference> {
  const query = URL.parse(uri)?.searchParams ?? [];
  const { mailId, accountId, attachmentId, name } = Object.fromEntries(query);
  if (mailId && attachmentId && name) {
    return ok({ mailId, accountId: accountId || undefined, attachmentId, name });
  }
  return err({
    code: GlobalErrCode.ATTACHMENT_DOWNLOAD_PARSE_ATTACHMENTINFO_SCHEMEURI_FAILED,
    reason: `parse download attachment scheme uri failed, origin uri: ${uri}`,
  });
}

export function isDownloadAttachmentSchemeUri(uri: string): boolean {
  return URL.parse(uri)?.protocol === mailAttachmentDownloadProtocol;
}

/** Binds a URI to the account that uses it. URIs in older drafts name no account yet. */
export function resolveAccountAttachmentUri(accountId: string, uri: string): EitherResult<string> {
  const code = GlobalErrCode.ATTACHMENT_DOWNLOAD_PARSE_ATTACHMENTINFO_SCHEMEURI_FAILED;
  const parsed = parseDownloadAttachmentSchemeUri(uri);
  if (parsed.isErr()) return err({ code, reason: 'Invalid attachment URI' });
  const owner = parsed.value.accountId ?? accountId;
  if (!accountId || owner !== accountId || !isDownloadAttachmentSchemeUri(uri)) {
    return err({ code, reason: 'Attachment data source does not match download account' });
  }
  const bound = new URL(uri);
  bound.searchParams.set('accountId', accountId);
  return ok(bound.href);
}
