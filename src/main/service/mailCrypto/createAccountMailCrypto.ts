import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import type { ApiGatewayHttpClient } from 'corvane-httpclient';
import type { CoreApiAttachment, CoreApiMail } from 'corvane-incremental-sync';
import { type Content, KeyFailureCode, keyPassword } from 'corvane-olym-crypto-sdk';
import type { AttachmentCryptoDeps } from '../attachment/index.ts';
import { type OutgoingMail, processHtmlMailData } from '../outgoingMail/index.ts';
import {
  type AttachmentCryptoInfo,
  type AttachmentDecryption,
  createAttachmentCryptoApi,
  createGetAttachmentCryptoInfoAPI,
  getAttachmnetCryptoInfoMapFromJsonString,
  smimeAttachmentCryptoKey,
} from './attachmentCrypto.ts';
import { createAttachmentCryptoDeps } from './createAttachmentCryptoDeps.ts';
import {
  createMailCryptoCapabilityFromOLYMCrypto,
  type MailCryptoCapability,
} from './createMailCryptoCapability.ts';
import { type CryptoServiceApi, createCryptoServiceApi } from './cryptoServiceApi.ts';
import {
  addPlainAttachmentKeys,
  contentCipher,
  contentKeyLength,
  decryptAttachments,
  encryptWebMailServerMaillData,
  isMailToEncrypt,
  type UploadDecrypted,
} from './encryptWebMailServerMaillData.ts';
import { generateRandomBytes } from './generateRandomBytes.ts';
import { inlinePictures, type ReadPicture } from './inlinePictures.ts';
import { decryptCoreAPIMailData } from './mailBodyCrypto.ts';
import type { MailCryptoFactoryDeps } from './resolveMailCryptoFactoryDeps.ts';

/** Protected mail of one account. Its key is unlocked when the first such mail needs it. */
export interface AccountMailCrypto extends AttachmentCryptoDeps {
  /** Returns the mail with a readable body, which must never be stored. Plain mail stays as it is. */
  decryptMail<Mail extends Pick<CoreApiMail, 'extData' | 'bodyHTML'>>(
    mail: Mail,
  ): Promise<EitherResult<Mail>>;
  /** The keys of a mail's attachments by their ids; undefined if none is encrypted. */
  getAttachmentKeyMap(
    mail: Pick<CoreApiMail, 'extData'>,
  ): Promise<EitherResult<Map<string, AttachmentCryptoInfo> | undefined>>;
  /** Undefined for an attachment that is not encrypted. */
  getAttachmentCryptoInfo(
    mail: Pick<CoreApiMail, 'extData' | 'itemId'>,
    attachment: Pick<CoreApiAttachment, 'extHeaders' | 'id'>,
  ): Promise<EitherResult<AttachmentCryptoInfo | undefined>>;
  decryptAttachment(files: AttachmentDecryption): Promise<EitherResult<undefined>>;
  /** In Base64, for one attachment. Fails while the account can't encrypt. */
  createAttachmentKey(): Promise<EitherResult<string>>;
  /** Encrypts a file while it passes. */
  encryptAttachment(encryptKey: string, content: Content): Promise<EitherResult<Content>>;
  /** Encrypts a mail whose author wants that. Any other mail leaves with all its files readable. */
  encryptOutgoingMail(
    mail: OutgoingMail,
    purpose: 'save' | 'send',
    files: { readPicture: ReadPicture; uploadDecrypted: UploadDecrypted },
  ): Promise<EitherResult<OutgoingMail>>;
}

const spendingPassword: ReadonlySet<string> = new Set([
  KeyFailureCode.WrongPassword,
  KeyFailureCode.UsedPassword,
  KeyFailureCode.ExpiredPassword,
  KeyFailureCode.NoKey,
  KeyFailureCode.ExpiredKey,
]);

/**
 * A key server that has refused a key takes no password twice. Before there is the next one, another
 * try would only replace the reason by "used already".
 */
function getRetryTime({ code }: BasicError): number {
  const stepMs = keyPassword.timeStep * 1000;
  const now = Date.now();
  return spendingPassword.has(code) ? now - (now % stepMs) + stepMs : now;
}

/** A key that ends soon is renewed when it is loaded, and the application can run for months. */
const keyCheckIntervalMs = 24 * 60 * 60 * 1000;

/** Mails for other people or former keys don't fit either, and the user may open many of them. */
const keyRenewalIntervalMs = 5 * 60 * 1000;

export function createAccountMailCrypto({
  apiGatewayHttpClient,
  encryptRecipientLimit,
  tempDir,
  getUid,
  initializeOLYMCrypto,
}: MailCryptoFactoryDeps & { apiGatewayHttpClient: ApiGatewayHttpClient }): AccountMailCrypto {
  let unlocking: Promise<EitherResult<MailCryptoCapability>> | undefined;
  /** When the next mail loads the key again. */
  let retryAt = Number.POSITIVE_INFINITY;

  async function unlock(
    earlier: EitherResult<MailCryptoCapability> | undefined,
  ): Promise<EitherResult<MailCryptoCapability>> {
    const api = await initializeOLYMCrypto(apiGatewayHttpClient);
    // Without a new key, the earlier one still opens the mails that it has opened before.
    const capability =
      api.isErr() && earlier?.isOk()
        ? earlier
        : api.applyOnOk(createMailCryptoCapabilityFromOLYMCrypto);
    retryAt = capability.isErr() ? getRetryTime(capability.value) : Date.now() + keyCheckIntervalMs;
    return capability;
  }

  function getCapability() {
    if (!unlocking || Date.now() >= retryAt) {
      retryAt = Number.POSITIVE_INFINITY;
      unlocking = Promise.resolve(unlocking).then(unlock);
    }
    return unlocking;
  }

  let renewing: ReturnType<typeof initializeOLYMCrypto> | undefined;
  let renewableAt = 0;

  /** The key may have been replaced since it was stored here, so one that doesn't fit is renewed. */
  const decryptKey: CryptoServiceApi['decryptKey'] = async (encrypted) => {
    const keyInUse = getCapability();
    const decrypted = await crypto.decryptKey(encrypted);
    const isFitting = decrypted.isOk() || decrypted.value.code !== KeyFailureCode.OtherKey;
    if (isFitting || Date.now() < renewableAt) return decrypted;
    // Another mail has done it meanwhile.
    if (unlocking !== keyInUse) return decryptKey(encrypted);

    renewing ??= initializeOLYMCrypto(apiGatewayHttpClient, { isKeyReplaced: true }).finally(() => {
      renewing = undefined;
    });
    const api = await renewing;
    // The key was loaded moments ago.
    if (api.isErr()) return api.value.code === KeyFailureCode.UsedPassword ? decrypted : api;
    renewableAt = Date.now() + keyRenewalIntervalMs;
    unlocking = Promise.resolve(api.applyOnOk(createMailCryptoCapabilityFromOLYMCrypto));
    return crypto.decryptKey(encrypted);
  };

  const crypto = createCryptoServiceApi(getCapability);
  const cryptoServiceApi = { ...crypto, decryptKey };
  const getAttachmentCryptoInfo = createGetAttachmentCryptoInfoAPI({ decryptKey });
  const decryptAttachment = createAttachmentCryptoApi({ cryptoServiceApi }).decrypt;

  return {
    decryptMail: (source) => decryptCoreAPIMailData({ cryptoServiceApi, source }),
    async getAttachmentKeyMap({ extData }) {
      const json = extData?.[smimeAttachmentCryptoKey];
      if (typeof json !== 'string') return ok(undefined);
      return getAttachmnetCryptoInfoMapFromJsonString({
        extDataAttachmentCryptoInfoJsonString: json,
        decryptKey,
      });
    },
    getAttachmentCryptoInfo,
    decryptAttachment,
    ...createAttachmentCryptoDeps({ getAttachmentCryptoInfo, decryptAttachment }, tempDir),

    async createAttachmentKey() {
      const capability = await getCapability();
      if (capability.isErr()) return capability;
      const key = await generateRandomBytes(contentKeyLength);
      return key.applyOnOk((bytes) => bytes.toString('base64'));
    },
    async encryptAttachment(encryptKey, content) {
      const capability = await getCapability();
      if (capability.isErr()) return capability;
      const file = capability.value.file[contentCipher];
      if (file) return file.encryptContent(Buffer.from(encryptKey, 'base64'), content);
      const reason = 'the security middleware lacks an algorithm';
      return err({ code: KeyFailureCode.Other, reason });
    },

    async encryptOutgoingMail(mail, purpose, { readPicture, uploadDecrypted }) {
      if (!isMailToEncrypt(mail)) {
        return purpose === 'send'
          ? decryptAttachments(mail, uploadDecrypted)
          : ok(addPlainAttachmentKeys(mail));
      }
      const whole = await inlinePictures(processHtmlMailData({ mailData: mail }), readPicture);
      if (whole.isErr()) return whole;
      return encryptWebMailServerMaillData(whole.value, purpose, {
        getCapability,
        getUid,
        apiGatewayHttpClient,
        encryptRecipientLimit,
      });
    },
  };
}
