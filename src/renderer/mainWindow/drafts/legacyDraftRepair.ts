import type { MailBackup, MailBackupStorage } from 'corvane-core-sdk';
import { mailAttachmentDownloadProtocol } from '#common/customProtocol/index.ts';

const attachmentUriPattern = new RegExp(`${mailAttachmentDownloadProtocol}//[^\\s"'<>)]+`, 'g');

/** Adds the account to attachment URIs that were stored before URIs named one. */
export function resolveLegacyBodyAttachmentUris(accountId: string, html: string): string {
  return html.replace(attachmentUriPattern, (uri) =>
    /[?&;]accountId=/.test(uri)
      ? uri
      : uri.replace('?', () => `?accountId=${encodeURIComponent(accountId)}&amp;`),
  );
}

export function repairLegacyDraftItem(accountId: string, item: MailBackup): MailBackup {
  const { body } = item.sendMailData;
  if (body?.contentType !== 'html') return item;
  const content = resolveLegacyBodyAttachmentUris(accountId, body.content);
  return { ...item, sendMailData: { ...item.sendMailData, body: { ...body, content } } };
}

/** Repairs drafts as they are read. */
export function withLegacyAttachmentUriRepair(
  storage: MailBackupStorage,
  repair: (item: MailBackup) => MailBackup,
): MailBackupStorage {
  return {
    ...storage,
    list: async () => (await storage.list()).applyOnOk((items) => items.map(repair)),
    get: async (id) => (await storage.get(id)).applyOnOk(repair),
  };
}
