import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { NumericBoolean } from 'corvane-interface';
import { convertToEnvironmentRelatedFileType } from 'corvane-request-routes';
import { CreationGuard } from '../../base/CreationGuard.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { toArrayBuffer } from '../../drive/upload/uploadFileToDiskStorage.ts';

/** The gateway's id of a mail's content, which survives moves. */
export async function getMailStableMimeId(
  deps: SdkDeps,
  { mailId }: { mailId: string },
): Promise<EitherResult<string>> {
  const result = await deps.requestClient.request('GatewayLoadMail', {
    access: { accessTarget: await deps.getUserSettingField('loginEmail') },
    param: { mailId, fields: ['stableMimeId'] },
  });
  if (result.isErr()) return result;
  const stableMimeId = result.value.data?.mailItems?.stableMimeId;
  if (stableMimeId) return ok(stableMimeId);
  return err({
    code: GlobalErrCode.MAIL_GET_STABLEMIMEID_NOT_FOUND,
    reason: '[GatewayLoadMail] rpc response data no stableMimeId.',
  });
}

interface StoredMail {
  folderId: string;
  messageId?: string;
  /** Epoch milliseconds. */
  date?: number;
}

/** A copy has another id than its original, but the same Message-ID. */
async function findCopy(
  { requestClient }: SdkDeps,
  { folderId, messageId, date }: StoredMail,
  originalId?: string,
): Promise<EitherResult<string | undefined>> {
  if (!messageId || !date) return ok(undefined);
  // Some services keep no milliseconds.
  const query = { folderId, startTime: date - 1000, endTime: date + 1000 };
  const listed = await requestClient.request('MailQueryListIds', {
    query: JSON.stringify(query),
    session: NumericBoolean.False,
    offset: 0,
  });
  if (listed.isErr()) return listed;
  for (const { id: mailId } of listed.value.dataList ?? []) {
    if (mailId === originalId) continue;
    const mail = await requestClient.request('MailLoadMail', { mailId });
    if (mail.isErr()) return mail;
    if (mail.value.data?.messageId === messageId) return ok(mailId);
  }
  return ok(undefined);
}

const copies = new CreationGuard<undefined>();

export async function copyMail(
  deps: SdkDeps,
  { mailId, targetFolderId }: { mailId: string; targetFolderId: string },
): Promise<EitherResult<unknown>> {
  const destinationEmail = await deps.getUserSettingField('loginEmail');
  const stableMimeId = await getMailStableMimeId(deps, { mailId });
  if (stableMimeId.isErr()) return stableMimeId;
  const request = {
    stableMimeId: stableMimeId.value,
    destinationEmail,
    destinationFolderId: targetFolderId,
  };
  return copies.create<unknown>(deps.globalEventBus, {
    content: JSON.stringify(request),
    sent: undefined,
    async find() {
      const original = await deps.requestClient.request('MailLoadMail', { mailId });
      if (original.isErr()) return original;
      const { messageId, timestamp: date } = original.value.data ?? {};
      return findCopy(deps, { folderId: targetFolderId, messageId, date }, mailId);
    },
    save: async (copyId) =>
      copyId === undefined ? deps.requestClient.request('CopyMail', request) : ok(),
  });
}

const imports = new CreationGuard<File>();

/** The imported mail shows with the next refresh. */
export async function importEmlFile(
  deps: SdkDeps,
  { folderId, file }: { folderId: string; file: File },
): Promise<EitherResult<undefined>> {
  const fileInfo = await convertToEnvironmentRelatedFileType(file);
  if (fileInfo.isErr()) return fileInfo;
  const { name, size, lastModified } = file;
  const imported = await imports.create<unknown>(deps.globalEventBus, {
    content: JSON.stringify([folderId, name, size, lastModified]),
    sent: file,
    async find(sent) {
      const content = await toArrayBuffer(sent);
      if (content.isErr()) return content;
      const { parseMailFile } = await import('corvane-mime');
      const mail = await parseMailFile(new Uint8Array(content.value));
      return mail.isOk() ? findCopy(deps, { folderId, ...mail.value }) : ok(undefined);
    },
    save: async (mailId) =>
      mailId === undefined
        ? deps.requestClient.request('MailImportEmlFile', { folderId, fileInfo: fileInfo.value })
        : ok(),
  });
  return withoutValue(imported);
}
