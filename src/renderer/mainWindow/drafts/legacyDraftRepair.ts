import type { DraftStorage, LocalDraftItem, LocalFileSnapshot } from 'corvane-core-sdk';
import { GlobalErrCode, ok } from 'corvane-err-utils';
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

export function repairLegacyDraftItem(accountId: string, item: LocalDraftItem): LocalDraftItem {
  const { body } = item.sendMailData;
  if (body?.contentType !== 'html') return item;
  const content = resolveLegacyBodyAttachmentUris(accountId, body.content);
  return { ...item, sendMailData: { ...item.sendMailData, body: { ...body, content } } };
}

/** Reads a stored file into memory, so that it outlives the backup that holds it. */
export async function readStoredFile(file: LocalFileSnapshot): Promise<LocalFileSnapshot> {
  if (!(file.content instanceof Blob)) return { ...file };
  return { ...file, content: new Uint8Array(await file.content.arrayBuffer()) };
}

/** Repairs drafts as they are read. Only `get` loads the files, since a list doesn't need them. */
export function withLegacyAttachmentUriRepair(
  storage: DraftStorage,
  repair: (item: LocalDraftItem) => LocalDraftItem,
): DraftStorage {
  return {
    ...storage,
    list: async () => (await storage.list()).applyOnOk((items) => items.map(repair)),
    async get(id) {
      const item = await storage.get(id);
      if (item.isErr()) return item;
      const localFiles = await Promise.all(item.value.localFiles.map(readFileOrRecordError));
      return ok({ ...repair(item.value), localFiles });
    },
  };
}

/** One unreadable file must not cost the user the rest of the draft. */
function readFileOrRecordError(file: LocalFileSnapshot): Promise<LocalFileSnapshot> {
  return readStoredFile(file).catch((cause) => ({
    ...file,
    content: undefined,
    error: {
      code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_OPERATION_FAILED,
      reason: 'Cannot read stored attachment.',
      cause,
    },
  }));
}
