/*
 * Finds the key of an encrypted attachment and decrypts the file with it. An attachment names a
 * key id in its headers, and the mail's extData holds a JSON text with the algorithm and the keys,
 * which are themselves usually encrypted. The lookup unlocks these keys through the decryptKey it
 * was given, picks the one with that id, and its result is what the decryption takes as
 * cryptoInfo. Expected failures come back as error results instead of being thrown.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiAttachment, CoreApiMail } from 'corvane-incremental-sync';
import { jsonParse } from 'corvane-spec';
import { z } from 'zod';
import { attachmentCryptoKeyHeader } from '../mailCache/index.ts';
import type { CryptoServiceApi } from './cryptoServiceApi.ts';

export const smimeAttachmentCryptoKey = 'x-tervix-smime-attachment-crypto';

export interface AttachmentCryptoInfo {
  algorithm: string;
  /** In Base64. */
  key: string;
}

type DecryptKey = CryptoServiceApi['decryptKey'];

/**
 * An empty algorithm, type or key text makes the whole info unreadable.
 */
const text = z.string().min(1);
const attachmentCryptoInfo = z.object({
  algorithm: text,
  keyInfo: z.object({ type: text, keys: text }),
});
/**
 * Values may be anything here, so that one odd entry doesn't cost the mail its other keys;
 * unusable ones are dropped later.
 */
const keyMap = z.record(z.string(), z.unknown());

const parseError = {
  code: GlobalErrCode.ATTACHMENT_DOWNLOAD_PARSE_CRYPTO_INFO_ERROR,
  reason: 'parse attachment crypto info error',
};

/** The keys of a mail's attachments, by the ids that the attachments name. */
export async function getAttachmnetCryptoInfoMapFromJsonString({
  extDataAttachmentCryptoInfoJsonString,
  decryptKey,
}: {
  extDataAttachmentCryptoInfoJsonString: string;
  decryptKey: DecryptKey;
}): Promise<EitherResult<Map<string, AttachmentCryptoInfo>>> {
  const info = parseAs(attachmentCryptoInfo, extDataAttachmentCryptoInfoJsonString);
  if (!info) return err(parseError);
  const { algorithm, keyInfo } = info;

  let keysJson = keyInfo.keys;
  // With type "plain", the keys are already the JSON text. Any other type is passed on as the
  // algorithm that encrypted them.
  if (keyInfo.type !== 'plain') {
    const keys = await decryptKey({ algorithm: keyInfo.type, encryptedKey: keyInfo.keys });
    if (keys.isErr()) {
      return err({
        code: GlobalErrCode.ATTACHMENT_DOWNLOAD_DECRYPT_KEYS_FAILED,
        reason: 'decrypt attachment keys error',
      });
    }
    // The decrypted bytes are the same kind of JSON text, read as UTF-8.
    keysJson = Buffer.from(keys.value).toString();
  }
  const keys = parseAs(keyMap, keysJson);
  if (!keys) return err(parseError);
  const isUsable = (entry: [string, unknown]): entry is [string, string] =>
    entry[0] !== '' && typeof entry[1] === 'string' && entry[1] !== '';
  // All keys of a mail share its one algorithm. An entry with an empty id, or a key that is empty
  // or no string, is left out, so looking it up later fails as not found.
  return ok(
    new Map(
      Object.entries(keys)
        .filter(isUsable)
        .map(([id, key]) => [id, { algorithm, key }]),
    ),
  );
}

/**
 * Text that is no JSON and JSON of another shape both give undefined.
 */
function parseAs<Schema extends z.ZodType>(
  schema: Schema,
  json: string,
): z.output<Schema> | undefined {
  const parsed = jsonParse(json);
  return parsed.isOk() ? schema.safeParse(parsed.value).data : undefined;
}

/** Returns a function that finds an attachment's key; undefined for one that is not encrypted. */
export function createGetAttachmentCryptoInfoAPI({ decryptKey }: { decryptKey: DecryptKey }) {
  return async (
    mail: Pick<CoreApiMail, 'extData' | 'itemId'>,
    attachment: Pick<CoreApiAttachment, 'extHeaders' | 'id'>,
  ): Promise<EitherResult<AttachmentCryptoInfo | undefined>> => {
    const keyId = attachment.extHeaders?.[attachmentCryptoKeyHeader];
    // Success without a key means a plain attachment. Once a key id is named, a missing key is an
    // error, so that encrypted bytes don't pass for the file.
    if (keyId === undefined) return ok(undefined);
    const json = mail.extData?.[smimeAttachmentCryptoKey];
    if (typeof json !== 'string') {
      return err({
        code: GlobalErrCode.ATTACHMENT_DOWNLOAD_DECRYPT_ATTACHMENT_CRYPTO_INFO_NOT_FOUND,
        reason: `Require key info to decrypt attachment[id=${attachment.id}], but not found in mail[mailId=${mail.itemId}]`,
      });
    }
    // Nothing is cached, so each encrypted attachment unlocks the mail's keys again.
    const keys = await getAttachmnetCryptoInfoMapFromJsonString({
      extDataAttachmentCryptoInfoJsonString: json,
      decryptKey,
    });
    if (keys.isErr()) return keys;
    const found = keys.value.get(keyId);
    if (found) return ok(found);
    return err({
      code: GlobalErrCode.ATTACHMENT_DOWNLOAD_NOT_FOUND_CRYPTO_KEY,
      reason: `Crypto key not found. AttachmentCryptoKeyId: [${keyId}]`,
    });
  };
}

export interface AttachmentDecryption {
  inputFilePath: string;
  outputFilePath: string;
  cryptoInfo: AttachmentCryptoInfo;
}

export function createAttachmentCryptoApi({
  cryptoServiceApi,
}: {
  cryptoServiceApi: Pick<CryptoServiceApi, 'decryptMailAttachment'>;
}) {
  // The key stays in Base64 until here, where the cipher needs its bytes.
  return {
    /** Writes the plain attachment; an attachment that was changed leaves no file. */
    decrypt: ({ cryptoInfo, ...files }: AttachmentDecryption): Promise<EitherResult<undefined>> =>
      cryptoServiceApi.decryptMailAttachment({
        ...files,
        algorithm: cryptoInfo.algorithm,
        key: Buffer.from(cryptoInfo.key, 'base64'),
      }),
  };
}
