import type { DraftStorage, LocalDraftItem, SendMailData } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { jsonParse } from 'corvane-spec';
import { createSerialQueue } from 'corvane-utils';
import { callBridge } from '#common/bridge/callBridge.ts';
import { norvo } from '../../norvo.ts';

/** The backup of an encrypted mail. Its `sendMailData` has only what lists show. */
type ProtectedItem = LocalDraftItem & { protectedMail?: string };

const unreadableError = {
  code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_OPERATION_FAILED,
  reason: 'The key of the stored mail is gone.',
};

/** Keeps the text and the files of encrypted mails from lying on the disk in the clear. */
export function protectEncryptedDrafts(accountId: string, storage: DraftStorage): DraftStorage {
  /** Encrypting takes a while, after which a backup must not replace a newer one or undo a removal. */
  const inOrder = createSerialQueue();

  async function protect(item: LocalDraftItem): Promise<EitherResult<ProtectedItem>> {
    const mail = item.sendMailData;
    if (!mail.endToEndEncrypted) return ok(item);
    const json = JSON.stringify(mail);
    const text = await callBridge(norvo.mailCrypto.protectText(accountId, json));
    const uploaded = new Set(
      mail.attachments.map((each) => ('clientId' in each ? each.clientId : undefined)),
    );
    return text.applyOnOk((protectedMail) => ({
      ...item,
      protectedMail,
      sendMailData: { ...mail, attachments: [], body: { ...mail.body, content: '' } },
      // The service has the encrypted copy of an uploaded file. Of others, only the name is kept.
      localFiles: item.localFiles
        .filter(({ id }) => !uploaded.has(id))
        .map(({ content: _, ...file }) => ({ ...file, error: file.error ?? unreadableError })),
    }));
  }

  async function unprotect(item: ProtectedItem): Promise<EitherResult<LocalDraftItem>> {
    const { protectedMail, ...plain } = item;
    if (protectedMail === undefined) return ok(item);
    const text = await callBridge(norvo.mailCrypto.unprotectText(accountId, protectedMail));
    if (text.isErr()) return text;
    const mail = jsonParse(text.value ?? '');
    return mail.isErr()
      ? err(unreadableError)
      : ok({ ...plain, sendMailData: mail.value as SendMailData });
  }

  return {
    ...storage,
    async get(id) {
      const item = await storage.get(id);
      return item.isErr() ? item : unprotect(item.value);
    },
    set: (item) =>
      inOrder(async () => {
        const stored = await protect(item);
        return stored.isErr() ? stored : storage.set(stored.value);
      }),
    delete: (id) => inOrder(() => storage.delete(id)),
    clear: () => inOrder(storage.clear),
  };
}
