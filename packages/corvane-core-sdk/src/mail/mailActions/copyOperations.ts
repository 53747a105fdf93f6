import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { NumericBoolean } from 'corvane-interface';
import { convertToEnvironmentRelatedFileType } from 'corvane-request-routes';
import { toArrayBuffer } from '../../attachment/toArrayBuffer.ts';
import { CreationGuard } from '../../base/CreationGuard.ts';
import { noteItems } from '../../base/noteItems.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';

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

/** Resolves to the mails of one second; `date` is in epoch milliseconds. */
async function listMailsOf(
  { requestClient }: SdkDeps,
  { folderId, date }: { folderId: string; date: number },
): Promise<EitherResult<{ id: string }[]>> {
  // Some services keep no milliseconds.
  const query = { folderId, startTime: date - 1000, endTime: date + 1000 };
  const listed = await requestClient.request('MailQueryListIds', {
    query: JSON.stringify(query),
    session: NumericBoolean.False,
    offset: 0,
  });
  return listed.applyOnOk(({ dataList = [] }) => dataList);
}

/** A copy has another id than its original, but the same Message-ID. */
async function findCopy(
  deps: SdkDeps,
  { folderId, messageId, date }: { folderId: string; messageId?: string; date?: number },
  originalId?: string,
): Promise<EitherResult<string | undefined>> {
  if (!messageId || !date) return ok(undefined);
  const listed = await listMailsOf(deps, { folderId, date });
  if (listed.isErr()) return listed;
  for (const { id: mailId } of listed.value) {
    if (mailId === originalId) continue;
    const mail = await deps.requestClient.request('MailLoadMail', { mailId });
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

const imports = new CreationGuard<FindImported>();
type FindImported = () => Promise<EitherResult<string | undefined>>;

/** The files without a Message-ID that were imported, by the dates of their mails. */
const anonymousImports = new Map<number, Set<string>>();
const longestHeader = 64 * 1024;

/** Resolves to what finds the mail of a file after a lost response. */
async function prepareSearch(
  deps: SdkDeps,
  { folderId, file, content }: { folderId: string; file: File; content: string },
): Promise<EitherResult<FindImported>> {
  async function parse(): Promise<EitherResult<{ messageId?: string; date?: number }>> {
    const bytes = await toArrayBuffer(file);
    if (bytes.isErr()) return bytes;
    const { parseMailFile } = await import('corvane-mime');
    const mail = await parseMailFile(new Uint8Array(bytes.value));
    return mail.isOk() ? mail : ok({});
  }
  const start = await toArrayBuffer(file.slice(0, longestHeader));
  if (start.isErr()) return start;
  const [header = ''] = new TextDecoder().decode(start.value).split(/\r?\n\r?\n/, 1);
  if (/^message-id:/im.test(header)) {
    return ok(async () => {
      const mail = await parse();
      return mail.isOk() ? findCopy(deps, { folderId, ...mail.value }) : mail;
    });
  }
  // Such a mail is only known by its second, and by not having been there before.
  const mail = await parse();
  if (mail.isErr()) return mail;
  const { date } = mail.value;
  if (!date) return ok(async () => ok(undefined));
  const sameDate = anonymousImports.get(date) ?? new Set();
  anonymousImports.set(date, sameDate.add(content));
  const noted = await noteItems(() => listMailsOf(deps, { folderId, date }));
  return noted.applyOnOk((isAdded) => async () => {
    const listedDates = [date - 1000, date, date + 1000];
    const candidates = listedDates.flatMap((each) => [...(anonymousImports.get(each) ?? [])]);
    if (candidates.length > 1) return ok(undefined);
    return (await listMailsOf(deps, { folderId, date })).applyOnOk(
      (mails) => mails.find(isAdded)?.id,
    );
  });
}

/** The imported mail shows with the next refresh. */
export async function importEmlFile(
  deps: SdkDeps,
  { folderId, file }: { folderId: string; file: File },
): Promise<EitherResult<undefined>> {
  const fileInfo = await convertToEnvironmentRelatedFileType(file);
  if (fileInfo.isErr()) return fileInfo;
  const content = JSON.stringify([folderId, file.name, file.size, file.lastModified]);
  const search = await prepareSearch(deps, { folderId, file, content });
  if (search.isErr()) return search;
  const imported = await imports.create<unknown>(deps.globalEventBus, {
    content,
    sent: search.value,
    find: (findImported) => findImported(),
    save: async (mailId) =>
      mailId === undefined
        ? deps.requestClient.request('MailImportEmlFile', { folderId, fileInfo: fileInfo.value })
        : ok(),
  });
  return withoutValue(imported);
}
