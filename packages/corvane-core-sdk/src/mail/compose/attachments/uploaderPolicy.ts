/*
 * Decides whether a file may be attached to a mail and whether it goes in as a normal or a big
 * attachment. The limits start as a partial configuration, for instance from the system
 * environment, and `resolveMailAttachmentUploaderPolicy` fills the gaps. `admitFile` needs the
 * resolved policy and the mail's current count and size; it keeps no state, so the caller has to
 * pass up-to-date totals for each file.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getFileExtensionByName } from 'corvane-spec';
import { emptyFileError } from '../../../drive/upload/uploadFileToDiskStorage.ts';
import type { SystemEnv } from '../../../globalConfig/records.ts';

export interface MailAttachmentUploaderPolicy {
  disableBigAttachment: boolean;
  disableNormalAttachment: boolean;
  maxMailAttachmentCount: number;
  /** The total size of a mail's normal attachments, in bytes. */
  maxMailAttachmentSize: number;
  /** The size of one big attachment, in bytes. */
  maxMailBigAttachmentSize: number;
  forbiddenFileExtensions: readonly string[];
}

/**
 * A setting may be missing or `null`; both mean that the default applies.
 */
export type MailAttachmentUploaderConfig = {
  [Key in keyof MailAttachmentUploaderPolicy]?: MailAttachmentUploaderPolicy[Key] | null;
};

/**
 * Only `null` and `undefined` are replaced. A limit of 0 or a `false` is kept, so a count limit of
 * 0 admits no normal attachment.
 */
export function resolveMailAttachmentUploaderPolicy(
  config: MailAttachmentUploaderConfig,
): MailAttachmentUploaderPolicy {
  // The default is one byte less than 50 MiB, 52,428,799 bytes. It is resolved first because it is
  // also the fallback for the size of a big attachment.
  const maxMailAttachmentSize = config.maxMailAttachmentSize ?? 50 * 1024 * 1024 - 1;
  return {
    disableBigAttachment: config.disableBigAttachment ?? false,
    disableNormalAttachment: config.disableNormalAttachment ?? false,
    maxMailAttachmentCount: config.maxMailAttachmentCount ?? 100,
    maxMailAttachmentSize,
    maxMailBigAttachmentSize: config.maxMailBigAttachmentSize ?? maxMailAttachmentSize,
    forbiddenFileExtensions: config.forbiddenFileExtensions ?? [],
  };
}

/**
 * Big attachments count as enabled where the environment doesn't say. Other missing values pass
 * through as `undefined` and get their defaults later.
 */
export function getUploaderConfigFromSystemEnv(env: SystemEnv): MailAttachmentUploaderConfig {
  return {
    disableBigAttachment: !(env.booleanConfig?.bigAttachEnable ?? true),
    maxMailAttachmentCount: env.longConfig?.attachCountLimit,
    maxMailAttachmentSize: env.longConfig?.attachSizeLimit,
    maxMailBigAttachmentSize: env.longConfig?.netdiskItemSizeLimit,
    forbiddenFileExtensions: env.invalidAttachExt,
  };
}

/** Decides how a file is attached. One that doesn't fit into the mail becomes a big attachment. */
export function admitFile(
  file: Pick<File, 'name' | 'size'>,
  policy: MailAttachmentUploaderPolicy,
  mail: { count: number; size: number; forceAsBigAttachment?: boolean },
): EitherResult<'normal' | 'big'> {
  // Comes first, so an empty file is refused as empty even if its extension is forbidden too.
  if (file.size === 0) return emptyFileError();
  // Trimmed and in lower case, so `a. EXE` is caught by the entry `exe`. Without an extension the
  // value is `undefined`, which equals no entry.
  const extension = getFileExtensionByName(file.name)?.trim().toLowerCase();
  if (policy.forbiddenFileExtensions.some((entry) => entry.toLowerCase() === extension)) {
    const reason = `Received file with invalid extension: [${file.name}].`;
    return err({ code: GlobalErrCode.ATTACHMENT_UPLOAD_INVALID_EXT, reason });
  }

  // A limit of 0 makes every file too large for the mail, since empty ones are already refused.
  // The file then becomes big or is refused below.
  const sizeLimit = policy.disableNormalAttachment ? 0 : policy.maxMailAttachmentSize;
  // The limit itself is allowed: 40 + 60 bytes fit into 100.
  const fits = mail.size + file.size <= sizeLimit;
  // Where big attachments are disabled, `forceAsBigAttachment` has no effect and a file that fits
  // stays normal.
  if (!policy.disableBigAttachment && (mail.forceAsBigAttachment || !fits)) {
    // Only the file's own size matters here. The mail's size and count don't limit big
    // attachments.
    if (file.size <= policy.maxMailBigAttachmentSize) return ok('big');
    return err({
      code: GlobalErrCode.ATTACHMENT_UPLOAD_SINGLE_BIG_ATTACHMENT_SIZE_EXCEEDED,
      reason: 'The file exceeds the size limit of a big attachment.',
      sizeLimit: policy.maxMailBigAttachmentSize,
    });
  }
  // Reached only with big attachments disabled, as a file that doesn't fit has otherwise been
  // settled above.
  if (!fits) {
    const code = GlobalErrCode.ATTACHMENT_UPLOAD_ATTACHMENT_SIZE_EXCEEDED;
    return err({ code, reason: 'The attachments exceed the size limit of a mail.', sizeLimit });
  }
  const countLimit = policy.maxMailAttachmentCount;
  // `count` doesn't include the new file: under a limit of 100, a mail with 99 attachments takes
  // one more and a mail with 100 takes none.
  if (mail.count < countLimit) return ok('normal');
  const code = GlobalErrCode.ATTACHMENT_UPLOAD_ATTACHMENT_COUNT_EXCEEDED;
  return err({ code, reason: 'The mail has too many attachments.', countLimit });
}
