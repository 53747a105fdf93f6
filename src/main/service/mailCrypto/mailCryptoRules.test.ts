/*
 * Checks single rules of protected mail without a service, with stubs in place of the account, the
 * key load and the secret store. The functions are called directly, and where time matters only
 * the clock is faked, so that promises run as usual.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import type { ApiGatewayHttpClient } from 'corvane-httpclient';
import type { BridgePage } from 'desktop-bridge';
import { expect, it, onTestFinished, vi } from 'vitest';
import { edition as standard } from '#common/customConfig/editions/standard.ts';
import type { HostTransfers } from '../../host/index.ts';
import { createAccountMailCrypto } from './createAccountMailCrypto.ts';
import { createMailCryptoFragment } from './createMailCryptoFragment.ts';
import type { OLYMCryptoApi } from './createOLYMCryptoService.ts';
import { findSecurityMiddleware } from './loadSecurityMiddleware.ts';
import { getMailBodyCryptoInfo } from './mailBodyCrypto.ts';
import { modifyAttachmentKeyInfo } from './outgoingAttachmentKeys.ts';

it('numbers the keys of the encrypted attachments only', () => {
  const header = 'x-tervix-attachment-crypto-key-id';
  const plain = { extHeaders: { other: 'x' } };
  const attachments = [{ encryptKey: 'a', extHeaders: { other: 'x' } }, plain, { encryptKey: 'b' }];
  // The plain attachment in the middle takes no number: the second key gets id 1 and not 2, its
  // position in the list. The keys themselves are gone from the attachments.
  expect(modifyAttachmentKeyInfo(attachments)).toEqual({
    processedAttachmentList: [
      { extHeaders: { other: 'x', [header]: '0' } },
      plain,
      { extHeaders: { [header]: '1' } },
    ],
    keyIdToKeyMap: { 0: 'a', 1: 'b' },
  });
  // Without any key, the map is left out and not returned empty.
  expect(modifyAttachmentKeyInfo([plain]).keyIdToKeyMap).toBeUndefined();
});

it.each([
  ['{"algorithm":"plain"}', undefined],
  ['{"algorithm":""}', 'MAIL_DECRYPT_PARSE_CRYPTO_INFO_ERROR'],
  ['{"algorithm":"sm4-cbc"}', 'MAIL_DECRYPT_PARSE_CRYPTO_INFO_ERROR'],
  ['no JSON', 'MAIL_DECRYPT_PARSE_CRYPTO_INFO_ERROR'],
])('reads the body encryption %s', (json, code) => {
  const info = getMailBodyCryptoInfo({ 'x-tervix-smime-body-crypto': json });
  // Covers both outcomes with one comparison: the code of an error, or undefined for a plain mail.
  expect(info.isErr() ? info.value.code : info.value).toBe(code);
});

it('has no encrypted mail in an edition without a security middleware', () => {
  expect(findSecurityMiddleware(standard)).toBeUndefined();
  // Support alone is not enough; the edition must also name a middleware.
  expect(findSecurityMiddleware({ isMailCryptoSupported: true })).toBeUndefined();
});

it('checks every day whether the key has to be renewed, and keeps it while that fails', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const unreachable = err({ code: 'mail_crypto_key_server_unreachable', reason: '' });
  // The first load fails, the second succeeds and every later one fails, as if the server had gone
  // away again.
  const initializeOLYMCrypto = vi
    .fn<() => Promise<EitherResult<OLYMCryptoApi>>>()
    .mockResolvedValueOnce(unreachable)
    .mockResolvedValueOnce(ok({} as OLYMCryptoApi))
    .mockResolvedValue(unreachable);
  const unused = async () => ok('');
  const { createAttachmentKey } = createAccountMailCrypto({
    encryptRecipientLimit: 1,
    tempDir: '',
    getUid: unused,
    apiGatewayHttpClient: {} as ApiGatewayHttpClient,
    initializeOLYMCrypto,
  });

  // This failure must not be kept, or the next call could not succeed with load 2.
  expect((await createAttachmentKey()).isOk()).toBe(false);
  // In the first round, load 2 brings the key and the second call reuses it. A day later, load 3
  // fails, yet both calls succeed with the key from load 2, and the second of them doesn't try
  // again.
  for (const loads of [2, 3]) {
    expect((await createAttachmentKey()).isOk()).toBe(true);
    expect((await createAttachmentKey()).isOk()).toBe(true);
    expect(initializeOLYMCrypto).toHaveBeenCalledTimes(loads);
    vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000);
  }
});

it('encrypts what a page keeps while its account is gone, but then decrypts nothing', async () => {
  const { api } = createMailCryptoFragment({
    // No account can be had at all, so protectText passes only if it doesn't ask for one.
    getAccount: async () => err({ code: 'expired', reason: '' }),
    transfers: {} as HostTransfers,
    secrets: { protect: async (text) => ok(btoa(text)), unprotect: async (text) => ok(atob(text)) },
  });
  const event = { sender: {} as BridgePage };
  expect(await api.protectText(event, 'Dear Ann')).toMatchObject({ value: btoa('Dear Ann') });
  // The stub could decode this text, so the error shows that the account is asked for first.
  expect(await api.unprotectText(event, 'ann@x.example', btoa('Dear Ann'))).toMatchObject({
    value: { code: 'expired' },
  });
});
