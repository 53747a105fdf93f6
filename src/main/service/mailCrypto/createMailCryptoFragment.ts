import { createWriteStream } from 'node:fs';
import { mkdtemp, open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import {
  type EitherResult,
  err,
  GlobalErrCode,
  ok,
  type SerializedResult,
  serializeResult,
} from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { EncryptedFile, MailCryptoContract } from '#common/bridge/mailCrypto.ts';
import type { HostTransfers } from '../../host/index.ts';
import { messageOf } from '../../utils/exceptions.ts';
import type { AccountMailCrypto } from './createAccountMailCrypto.ts';
import { unsupportedEncryptionError } from './mailBodyCrypto.ts';

interface Dependencies {
  getAccount(
    accountId: string,
  ): Promise<EitherResult<{ mailCrypto?: AccountMailCrypto | undefined }>>;
  transfers: HostTransfers;
  tempDir: string;
}

/** Encrypts for the pages: attachments before their upload, and the drafts that a page keeps. */
export function createMailCryptoFragment({
  getAccount,
  transfers,
  tempDir,
}: Dependencies): BridgeFragment<MailCryptoContract> {
  async function request<T>(
    accountId: string,
    question: (mailCrypto: AccountMailCrypto) => Promise<EitherResult<T>>,
  ): Promise<SerializedResult<T>> {
    const account = await getAccount(accountId);
    if (account.isErr()) return serializeResult(account);
    const { mailCrypto } = account.value;
    return serializeResult(
      mailCrypto ? await question(mailCrypto) : err(unsupportedEncryptionError),
    );
  }

  async function encryptFile(
    mailCrypto: AccountMailCrypto,
    content: Readable,
  ): Promise<EitherResult<EncryptedFile>> {
    const directory = await mkdtemp(join(tempDir, 'corvane-upload-'));
    try {
      const inputFilePath = join(directory, 'plain');
      await pipeline(content, createWriteStream(inputFilePath, { mode: 0o600 }));
      const encrypted = await mailCrypto.encryptAttachment(inputFilePath);
      if (encrypted.isErr()) return encrypted;
      const { encryptedFilePath, encryptKey } = encrypted.value;
      // An open file can still be read when it has lost its name.
      const file = await open(encryptedFilePath);
      const { size } = await file.stat();
      return ok({ url: transfers.offer(file.createReadStream(), size), encryptKey });
    } catch (cause) {
      const reason = `encrypting an attachment failed: ${messageOf(cause)}`;
      return err({ code: GlobalErrCode.CRYPTO_ENCRYPT_FILE_ERROR, reason, cause });
    } finally {
      await rm(directory, { recursive: true, force: true });
    }
  }

  return new BridgeFragment<MailCryptoContract>('mailCrypto', {
    getEncryptionUrl: async (_event, accountId) =>
      transfers.receive((content) =>
        request(accountId, (mailCrypto) => encryptFile(mailCrypto, content)),
      ),
    protectText: (_event, accountId, text) =>
      request(accountId, ({ protectText }) => protectText(text)),
    unprotectText: (_event, accountId, protectedText) =>
      request(accountId, ({ unprotectText }) => unprotectText(protectedText)),
  });
}
