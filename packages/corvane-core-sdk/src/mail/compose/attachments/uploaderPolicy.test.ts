/*
 * Checks `admitFile` at the edges of its limits, each time for a mail that already has one
 * attachment of 40 bytes.
 */
import { expect, it } from 'vitest';
import {
  admitFile,
  type MailAttachmentUploaderConfig,
  resolveMailAttachmentUploaderPolicy,
} from './uploaderPolicy.ts';

const limits = {
  maxMailAttachmentSize: 100,
  maxMailBigAttachmentSize: 500,
  forbiddenFileExtensions: ['exe'],
};
/**
 * The `reason` is left out, and `toMatchObject` ignores it.
 */
const refusal = (code: string, limit = {}) => ({ code: `ATTACHMENT_UPLOAD_${code}`, ...limit });

// With 40 bytes in the mail, 60 more just reach the limit of 100, while 61 exceed it and make the
// file big. A file named `exe` has no extension, so it isn't forbidden.
it.each<[string, number, MailAttachmentUploaderConfig, unknown]>([
  ['exe', 60, {}, 'normal'],
  ['a.txt', 61, {}, 'big'],
  ['a.txt', 1, { disableNormalAttachment: true }, 'big'],
  ['a.exe', 0, {}, refusal('ATTACHMENT_SIZE_IS_ZERO')],
  ['a.EXE', 1, {}, refusal('INVALID_EXT')],
  ['a. exe', 1, {}, refusal('INVALID_EXT')],
  [
    'a.txt',
    61,
    { disableBigAttachment: true },
    refusal('ATTACHMENT_SIZE_EXCEEDED', { sizeLimit: 100 }),
  ],
  ['a.txt', 501, {}, refusal('SINGLE_BIG_ATTACHMENT_SIZE_EXCEEDED', { sizeLimit: 500 })],
  [
    'a.txt',
    101,
    { maxMailBigAttachmentSize: null },
    refusal('SINGLE_BIG_ATTACHMENT_SIZE_EXCEEDED', { sizeLimit: 100 }),
  ],
  [
    'a.txt',
    1,
    { maxMailAttachmentCount: 0 },
    refusal('ATTACHMENT_COUNT_EXCEEDED', { countLimit: 0 }),
  ],
])('admits %s of %i bytes to a mail of 40 bytes under %j', (name, size, config, value) => {
  // A `null` in `config` overwrites the limit from `limits`, so the default applies: 100, the
  // mail's own limit, for big attachments.
  const policy = resolveMailAttachmentUploaderPolicy({ ...limits, ...config });
  expect(admitFile({ name, size }, policy, { count: 1, size: 40 })).toMatchObject({ value });
});
