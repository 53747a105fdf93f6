import {
  type BasicError,
  type EitherResult,
  err,
  ok,
  type SerializedResult,
  serializeResult,
} from 'corvane-err-utils';
import type { UploadRequest } from 'corvane-request-routes';
import { BridgeFragment } from 'desktop-bridge';
import type { MailCryptoContract } from '#common/bridge/mailCrypto.ts';
import type { HostTransfers, ReceivedFile, TransferResponse } from '../../host/index.ts';
import { getLogger } from '../../monitor/logger.ts';
import { messageOf } from '../../utils/exceptions.ts';
import { postContent } from '../httpClient/index.ts';
import type { SecretProtection } from '../storage/index.ts';
import type { AccountMailCrypto } from './createAccountMailCrypto.ts';
import { unsupportedEncryptionError } from './mailBodyCrypto.ts';

const logger = getLogger('main.service.mailCrypto');

const progressIntervalMs = 50;

/** The page doesn't send the file again, which would fail as well. */
function refuse({ reason }: BasicError): TransferResponse {
  logger.warn(`an attachment can't be encrypted: ${reason}`);
  return { status: 500, text: new URLSearchParams({ msg: reason }).toString() };
}

interface Dependencies {
  getAccount(
    accountId: string,
  ): Promise<EitherResult<{ mailCrypto?: AccountMailCrypto | undefined }>>;
  transfers: HostTransfers;
  /** For the texts of encrypted mails that a page keeps on this computer. */
  secrets: Pick<SecretProtection, 'protect' | 'unprotect'>;
}

interface EncryptedUpload {
  accountId: string;
  encryptKey: string;
  upload: UploadRequest;
  onProgress(sentBytes: number): void;
}

/** Encrypts for the pages: attachments before their upload, and the drafts that a page keeps. */
export function createMailCryptoFragment({
  getAccount,
  transfers,
  secrets,
}: Dependencies): BridgeFragment<MailCryptoContract> {
  async function getMailCrypto(accountId: string): Promise<EitherResult<AccountMailCrypto>> {
    const account = await getAccount(accountId);
    if (account.isErr()) return account;
    const { mailCrypto } = account.value;
    return mailCrypto ? ok(mailCrypto) : err(unsupportedEncryptionError);
  }

  async function request<T>(
    accountId: string,
    question: (mailCrypto: AccountMailCrypto) => Promise<EitherResult<T>>,
  ): Promise<SerializedResult<T>> {
    const mailCrypto = await getMailCrypto(accountId);
    return serializeResult(mailCrypto.isErr() ? mailCrypto : await question(mailCrypto.value));
  }

  /**
   * Nothing of the file is ever stored here. An exception fails the page's request, which then sends
   * the file again as after a lost connection.
   */
  async function forwardEncrypted(
    { content, size, signal }: ReceivedFile,
    { accountId, encryptKey, upload, onProgress }: EncryptedUpload,
  ): Promise<TransferResponse> {
    const mailCrypto = await getMailCrypto(accountId);
    if (mailCrypto.isErr()) return refuse(mailCrypto.value);
    // The page still needs the connection if the service refuses the file halfway.
    const chunks = content.iterator({ destroyOnReturn: false });
    const encrypted = await mailCrypto.value.encryptAttachment(encryptKey, { chunks, size });
    if (encrypted.isErr()) return refuse(encrypted.value);
    return postContent(upload, encrypted.value, { onProgress, signal });
  }

  const fragment = new BridgeFragment<MailCryptoContract>('mailCrypto', {
    createAttachmentKey: (_event, accountId) =>
      request(accountId, (mailCrypto) => mailCrypto.createAttachmentKey()),
    getEncryptionUrl({ sender }, accountId, encryptKey, upload) {
      let reportedAt = 0;
      const url = transfers.receive((file) =>
        forwardEncrypted(file, {
          accountId,
          encryptKey,
          upload,
          onProgress(sentBytes) {
            if (performance.now() < reportedAt + progressIntervalMs) return;
            reportedAt = performance.now();
            fragment.sendToWebcontents(sender, 'uploadProgress', url, sentBytes);
          },
        }).catch((exception) => {
          // The page only learns that its request has failed.
          if (!file.signal.aborted)
            logger.warn(`an encrypted upload failed: ${messageOf(exception)}`);
          throw exception;
        }),
      );
      return url;
    },
    protectText: async (_event, text) => serializeResult(await secrets.protect(text)),
    unprotectText: (_event, accountId, text) => request(accountId, () => secrets.unprotect(text)),
  });
  return fragment;
}
