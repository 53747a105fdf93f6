import { createReadStream } from 'node:fs';
import { dirname, extname } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { avatarProtocol, mailAttachmentDownloadProtocol } from '#common/customProtocol/index.ts';
import { getAccountInstance } from '../service/accountInstance/index.ts';
import {
  createAttachmentDownloadHandler,
  createAttachmentProtocolHandler,
  createAttachmentSchemeHandler,
  createResolveAttachmentStreamByUri,
} from '../service/attachment/index.ts';
import { createAvatarSchemeHandler } from '../service/avatar/index.ts';
import {
  type CacheResult,
  createAccountDownloadFile,
  createDownloadFileFragment,
  createPreviewFragment,
  createPreviewSaver,
  explainFullDisk,
  isSafeToOpen,
} from '../service/downloadFile/index.ts';
import { emptyDecryptedFiles, getDecryptedFilesPath } from '../service/mailCrypto/index.ts';
import { removeOpenedFile } from '../service/openedFiles/openedFiles.ts';
import {
  createPstAttachmentHandler,
  findMailbox,
  isPstAccountId,
} from '../service/pstMailbox/index.ts';
import { createResourceRequestHook } from '../service/resourceRequests/index.ts';
import { getPreviewCachePath, resolveRegisteredAccountRoot } from '../service/storage/index.ts';
import { checkFileExists } from '../utils/fileOperations/index.ts';
import type { Services } from './services.ts';

type AttachmentServices = Pick<
  Services,
  'accounts' | 'bridge' | 'host' | 'openFileHandler' | 'pstDataSource' | 'saveAs' | 'stores' | 't'
>;

/** Opens the attachment that a URI names, for whichever running account or mailbox it belongs to. */
function createAttachmentResolver({ accounts, pstDataSource }: AttachmentServices) {
  return createResolveAttachmentStreamByUri({
    async resolveHandler(accountId) {
      if (isPstAccountId(accountId)) {
        return createPstAttachmentHandler(pstDataSource.getMailResource, accountId);
      }
      const account = await accounts.getInstance(accountId);
      return account?.isOk() ? account.value.attachmentHandler : undefined;
    },
  });
}

/** Serves inline images, avatars and editor images, and saves and opens attachments. */
export function setUpAttachments(services: AttachmentServices): void {
  const { host, bridge, accounts, stores, openFileHandler, pstDataSource, saveAs, t } = services;
  const resolveStreamByUri = createAttachmentResolver(services);
  void emptyDecryptedFiles(stores.userRootPath);
  host.app.onQuit(() => emptyDecryptedFiles(stores.userRootPath));
  const session = host.session();
  session.handleScheme(
    mailAttachmentDownloadProtocol.slice(0, -1),
    createAttachmentSchemeHandler(createAttachmentProtocolHandler(resolveStreamByUri)),
  );
  session.handleScheme(
    avatarProtocol.slice(0, -1),
    createAvatarSchemeHandler(accounts.getInstance),
  );
  session.setRequestHook(createResourceRequestHook(accounts));

  bridge.registerFragment(
    createDownloadFileFragment({
      downloadByAttachmentUri: createAttachmentDownloadHandler({
        resolveStreamByUri,
        saveStream: saveAs,
      }),
      downloadFileWithUrl: createAccountDownloadFile({
        getAccount: (accountId) => getAccountInstance(accounts, accountId),
        saveStream: saveAs,
      }),
    }),
  );

  /** Opening it could run a program of the sender's. */
  async function saveInsteadOfOpening(filePath: string, filename: string) {
    const saved = await saveAs({
      filename,
      getStream: async () => ok(createReadStream(filePath)),
    });
    await removeOpenedFile(dirname(filePath));
    const isCancelled =
      saved.isErr() &&
      saved.value.code === GlobalErrCode.ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE;
    return saved.isOk() || isCancelled ? ok() : saved;
  }

  async function download(uri: string, accountId: string): Promise<EitherResult<CacheResult>> {
    const root = isPstAccountId(accountId)
      ? (await findMailbox(stores.accountRepository, accountId)).applyOnOk(
          pstDataSource.paths.getAccountDataRoot,
        )
      : await resolveRegisteredAccountRoot(stores, accountId);
    if (root.isErr()) return root;
    const source = await resolveStreamByUri(uri);
    if (source.isErr()) return source;
    const opened = [source];
    const downloadToCache = createAttachmentDownloadHandler({
      // A download that starts again needs a new stream.
      resolveStreamByUri: async () => opened.pop() ?? resolveStreamByUri(uri),
      saveStream: createPreviewSaver(
        source.value.isDecrypted
          ? getDecryptedFilesPath(stores.userRootPath)
          : getPreviewCachePath(root.value),
      ),
    });
    return explainFullDisk(await downloadToCache(uri), t);
  }

  const prepared = new Map<string, CacheResult>();

  async function prepareLocalFile(uri: string, accountId: string) {
    const saved = await download(uri, accountId);
    if (saved.isErr()) return saved;
    prepared.set(uri, saved.value);
    return ok();
  }

  /** Another file may have taken its place in the cache. */
  async function takePrepared(uri: string) {
    const file = prepared.get(uri);
    prepared.delete(uri);
    if (!file) return undefined;
    const exists = await checkFileExists(file.filePath);
    return exists.isOk() && exists.value ? ok(file) : undefined;
  }

  async function previewLocalFile(uri: string, accountId: string) {
    const saved = (await takePrepared(uri)) ?? (await download(uri, accountId));
    if (saved.isErr()) return saved;
    const { filePath, filename } = saved.value;
    // An attached mail opens in a window of ours: few systems have a program for it.
    if (openFileHandler.has(extname(filePath))) {
      openFileHandler.openFile(filePath);
      return ok();
    }
    try {
      if (!(await isSafeToOpen(filePath))) return await saveInsteadOfOpening(filePath, filename);
      await host.openExternal(filePath);
      return ok();
    } catch (cause) {
      const code = GlobalErrCode.WINDOW_MANAGER_OPEN_EXTERNAL_URL_ERROR;
      return err({ code, reason: 'no program opened the file', cause, filename });
    }
  }
  bridge.registerFragment(createPreviewFragment({ prepareLocalFile, previewLocalFile }));
}
