import { expect, it } from 'vitest';
import { edition as standard } from '#common/customConfig/editions/standard.ts';
import { findSecurityMiddleware } from './loadSecurityMiddleware.ts';
import { getMailBodyCryptoInfo } from './mailBodyCrypto.ts';
import { modifyAttachmentKeyInfo } from './outgoingAttachmentKeys.ts';

it('numbers the keys of the encrypted attachments only', () => {
  const header = 'x-tervix-attachment-crypto-key-id';
  const plain = { extHeaders: { other: 'x' } };
  const attachments = [{ encryptKey: 'a', extHeaders: { other: 'x' } }, plain, { encryptKey: 'b' }];
  expect(modifyAttachmentKeyInfo(attachments)).toEqual({
    processedAttachmentList: [
      { extHeaders: { other: 'x', [header]: '0' } },
      plain,
      { extHeaders: { [header]: '1' } },
    ],
    keyIdToKeyMap: { 0: 'a', 1: 'b' },
  });
  expect(modifyAttachmentKeyInfo([plain]).keyIdToKeyMap).toBeUndefined();
});

it.each([
  ['{"algorithm":"plain"}', undefined],
  ['{"algorithm":""}', 'MAIL_DECRYPT_PARSE_CRYPTO_INFO_ERROR'],
  ['{"algorithm":"sm4-cbc"}', 'MAIL_DECRYPT_PARSE_CRYPTO_INFO_ERROR'],
  ['no JSON', 'MAIL_DECRYPT_PARSE_CRYPTO_INFO_ERROR'],
])('reads the body encryption %s', (json, code) => {
  const info = getMailBodyCryptoInfo({ 'x-tervix-smime-body-crypto': json });
  expect(info.isErr() ? info.value.code : info.value).toBe(code);
});

it('has no encrypted mail in an edition without a security middleware', () => {
  expect(findSecurityMiddleware(standard)).toBeUndefined();
  expect(findSecurityMiddleware({ isMailCryptoSupported: true })).toBeUndefined();
});
