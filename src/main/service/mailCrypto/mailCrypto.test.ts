/*
 * Exercises protected mail from end to end against a service started for each test, with real
 * files and stores in a temporary folder. The variables below are shared by the helpers and filled
 * anew by beforeEach, so these tests can't run concurrently. startAccount builds an account on top
 * of them, and a second call with the same address finds what the first one stored. A mail usually
 * goes from encryptOutgoingMail through deliver, which gives it the shape of a received one, to
 * decryptMail.
 */
import { randomBytes } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { type EitherResult, ok } from 'corvane-err-utils';
import { ApiGatewayHttpClient } from 'corvane-httpclient';
import type { CoreApiMail } from 'corvane-incremental-sync';
import { hotp } from 'corvane-olym-crypto-sdk';
import { createDevelopmentMiddleware } from 'corvane-olym-crypto-sdk/development';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { edition as local } from '#common/customConfig/editions/local.ts';
import { type DevService, startDevService } from '../../../../dev-service/index.ts';
import { startLogging } from '../../monitor/logger.ts';
import type { OutgoingMail } from '../outgoingMail/index.ts';
import { type LocalStores, openLocalStores } from '../storage/index.ts';
import { batchGetEmailInfo } from './batchGetEmailInfo.ts';
import { createOLYMCryptoService } from './createOLYMCryptoService.ts';
import {
  type AccountMailCrypto,
  createAccountMailCrypto,
  createInitializeOLYMSDK,
  findSecurityMiddleware,
  resolveMailCryptoFactoryDeps,
} from './index.ts';
import { getOTPSecretKey } from './keyPassword.ts';

const clara = 'clara.whitfield@northmere.example';
const jonas = 'jonas.adeyemi@northmere.example';
/**
 * The dash and the Chinese characters take several bytes each in UTF-8, so a wrong encoding on the
 * way would show.
 */
const text = '<p>The harbour contract ends in May – 港口</p>';

let root: string;
let data: string;
let service: DevService;
let stores: LocalStores;
const opened: { close(): Promise<unknown> }[] = [];

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'mail-crypto-'));
  data = join(root, 'data');
  await mkdir(join(data, 'logs'), { recursive: true });
  startLogging(join(data, 'logs'));
  service = await startDevService({ dataDirectory: join(root, 'service') });
  stores = unwrap(await openLocalStores(data, { getSystemKey: async () => undefined }));
});

afterEach(async () => {
  // splice(0) empties the list while it returns the storages, so the next test doesn't close them
  // again. They go before the stores that opened them, and the folder goes last, when nothing
  // should hold its files any more.
  for (const storage of opened.splice(0)) await storage.close();
  await stores.close();
  await service.stop();
  await rm(root, { recursive: true, maxRetries: 10 });
});

/**
 * Puts the whole error into the message, so that a failing test shows its code and not only that
 * something went wrong.
 */
function unwrap<T>(result: EitherResult<T>): T {
  if (result.isErr()) throw new Error(JSON.stringify(result.value));
  return result.value;
}

/** An account as after its sign-in. Each call stands for a start of the application. */
async function startAccount(email: string, customConfig: Record<string, string> = {}) {
  const { accessToken } = service.control.signIn({ email });
  const getAccessToken = async () => ok(accessToken);
  const apiGatewayHttpClient = new ApiGatewayHttpClient({
    accessTokenManager: { getAccessToken, refreshAccessToken: getAccessToken },
    userAgent: 'Corvane/1',
    enableTraceId: true,
    apiPrefix: `${service.url}/`,
  });
  const [info] = unwrap(await batchGetEmailInfo(apiGatewayHttpClient, [email]));
  const userStorage = unwrap(await stores.openUserStorage(email));
  opened.push(userStorage);
  // Both ids must be stored before the first key load, because initializeOLYMCrypto returns an
  // error if either is empty.
  await userStorage.setUid(info?.uid ?? '');
  // The same for each start of an account, so a restart finds the one-time password secret that is
  // stored under this id.
  await userStorage.setDeviceId(`device-of-${email}`);

  const loadMiddleware = findSecurityMiddleware(local);
  if (!loadMiddleware) throw new Error('the local edition has no security middleware');
  // A test's customConfig is spread last and can therefore replace the server's URL as well as add
  // a limit.
  const deps = unwrap(
    resolveMailCryptoFactoryDeps({
      mailCrypto: {
        olymSdkLogFilePath: join(data, 'logs/olymengine.log'),
        deviceName: 'linux-x64',
        tempDir: data,
        initializeOLYMSDK: createInitializeOLYMSDK(loadMiddleware),
      },
      customConfig: { olym_server_url: `${service.url}/olym`, ...customConfig },
      userStorage,
      accountRootPath: join(data, email),
    }),
  );
  if (!deps) throw new Error('the account has no mail crypto');
  const accountCrypto = createAccountMailCrypto({ ...deps, apiGatewayHttpClient });
  const crypto = {
    ...accountCrypto,
    encryptOutgoingMail: (mail: OutgoingMail, purpose: 'save' | 'send') =>
      accountCrypto.encryptOutgoingMail(mail, purpose, {
        readPicture: async ({ tempUrl }) => ok(`data:${tempUrl}`),
        uploadDecrypted: () => Promise.reject(new Error('nothing to decrypt')),
      }),
  };
  return { crypto, userStorage, apiGatewayHttpClient, uid: info?.uid ?? '' };
}

/**
 * The header is what asks for encryption: a mail without it is expected to leave unchanged, as a
 * later test shows.
 */
const toJonas = (changes: Partial<OutgoingMail> = {}): OutgoingMail => ({
  extendHeaders: { 'x-tervix-p2p-encryption': '1' },
  to: [{ email: jonas }],
  html: true,
  body: text,
  ...changes,
});

/** The mail as its recipients get it. */
function deliver({
  body,
  extData,
  attachList = [],
}: OutgoingMail): CoreApiMail & { bodyHTML: string } {
  // Only the extHeaders are carried over, with the key's id in them. The reader must find the key
  // itself through the mail.
  const attachments = attachList as { extHeaders?: Record<string, string> }[];
  return {
    itemId: 'received',
    folderId: '2',
    messageId: 'm',
    sessionId: 's',
    from: { address: clara },
    read: false,
    forwarded: false,
    replied: false,
    priority: 3,
    date: 0,
    flag: '',
    bodyHTML: body ?? '',
    extData: extData as Record<string, string>,
    attachList: attachments.map(({ extHeaders }, index) => ({
      id: `${index}`,
      name: 'figures.bin',
      size: 0,
      extHeaders,
    })),
  };
}

/**
 * Joins the content of all files below the directory into one buffer, in which a test can search
 * for text that must not be there.
 */
async function readAllFiles(directory: string): Promise<Buffer> {
  const entries = await readdir(directory, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile());
  return Buffer.concat(
    await Promise.all(files.map(({ parentPath, name }) => readFile(join(parentPath, name)))),
  );
}

/** Resolves to the file's key. */
async function encryptFile(
  crypto: Pick<AccountMailCrypto, 'createAttachmentKey' | 'encryptAttachment'>,
  plainPath: string,
  encryptedPath: string,
): Promise<string> {
  const encryptKey = unwrap(await crypto.createAttachmentKey());
  const { size } = await stat(plainPath);
  const plain = { chunks: createReadStream(plainPath), size };
  const encrypted = unwrap(await crypto.encryptAttachment(encryptKey, plain));
  await writeFile(encryptedPath, encrypted.chunks);
  // The size is handed out together with the stream, before anything has been read from it, so it
  // must be right in advance.
  expect(await stat(encryptedPath)).toMatchObject({ size: encrypted.size });
  return encryptKey;
}

it('carries a mail and its attachment to a colleague, and leaves no secret on disk', async () => {
  const sender = await startAccount(clara);
  // 17 bytes of text and 700,001 random ones make 700,018, which is 2 more than a multiple of
  // SM4's 16-byte block, so the last block is a partial one. The readable start is what the search
  // on disk looks for later.
  const content = Buffer.concat([Buffer.from('quarterly figures'), randomBytes(700_001)]);
  await writeFile(join(root, 'plain'), content);
  const encryptedFilePath = join(root, 'encrypted');
  const encryptKey = await encryptFile(sender.crypto, join(root, 'plain'), encryptedFilePath);
  const sent = unwrap(
    await sender.crypto.encryptOutgoingMail(toJonas({ attachList: [{ encryptKey }] }), 'send'),
  );
  const received = deliver(sent);

  const reader = await startAccount(jonas);
  expect(unwrap(await reader.crypto.decryptMail(received)).bodyHTML).toBe(text);
  const [attachment] = received.attachList ?? [];
  if (!attachment) throw new Error('the attachment is missing');
  const stream = unwrap(
    await reader.crypto.getDecryptedAttachmentStream({
      mail: received,
      attachment,
      control: {},
      getEncryptedStream: async () => ok(createReadStream(encryptedFilePath)),
    }),
  );
  expect(content.equals(await buffer(stream))).toBe(true);
  // Once the stream has been read to its end, no temporary file may be left in the folder given as
  // tempDir.
  expect((await readdir(data)).filter((name) => name.startsWith('corvane-attachment'))).toEqual([]);

  // initializeOLYMSDK stores this password after the key server has accepted it, so it exists only
  // because the mail above was read.
  const password = unwrap(await reader.userStorage.getOlymLastOtpPassword());
  const secret = unwrap(
    await reader.userStorage.getOlymConfig(`OLYMOTPSecretKey:device-of-${jonas}`),
  );
  expect(password).toMatch(/^\d{8}$/);
  const written = await readAllFiles(data);
  // Shows that the search reaches what was logged during decryption; otherwise finding no secret
  // would say little about the log. The plain file lies outside of `data` and isn't searched.
  expect(written.includes('decryptEnvelope 0')).toBe(true);
  // With an empty or missing secret, the `&&` yields that value instead of false and the check
  // fails, so a secret that was never stored can't pass as well hidden.
  for (const plain of ['harbour contract', 'quarterly figures', encryptKey, password, secret]) {
    expect(plain && (written.includes(plain) || JSON.stringify(sent).includes(plain))).toBe(false);
  }

  // With the key on the device, the next start needs no key server.
  const offline = { olym_server_url: 'http://127.0.0.1:9' };
  const restarted = await startAccount(jonas, offline);
  expect(unwrap(await restarted.crypto.decryptMail(received)).bodyHTML).toBe(text);
  // A proper account with a key of its own, but not one of the mail's readers: it fails at the
  // wrapped key and never gets to the body.
  const stranger = await startAccount('mei.tanaka@northmere.example');
  expect((await stranger.crypto.decryptMail(received)).value).toMatchObject({
    code: 'MAIL_DECRYPT_BODY_DECRYPT_ENCRPTEDKEY_ERROR',
  });
});

it('reads new mail after the key has been replaced, and asks for the key only once', async () => {
  const sender = await startAccount(clara);
  const send = async () =>
    deliver(unwrap(await sender.crypto.encryptOutgoingMail(toJonas(), 'send')));
  // Encrypted for the key that is about to be replaced; the two mails below are encrypted after
  // the change.
  const former = await send();
  const reader = await startAccount(jonas);
  unwrap(await reader.crypto.decryptMail(former));

  service.control.changeMailKey({ email: jonas, state: 'valid' });
  const mails = [await send(), await send()];
  // A one-time password is valid for 30 seconds, and only once.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31_000 });
  onTestFinished(() => void vi.useRealTimers());
  // Both start while the reader still holds the former key. Two separate fetches would send the
  // same one-time password, as the faked clock stands still, and the second would be refused. So
  // the two calls have to share one.
  const read = await Promise.all(mails.map((mail) => reader.crypto.decryptMail(mail)));
  expect(read.map((mail) => unwrap(mail).bodyHTML)).toEqual([text, text]);
  const failure = { cause: { code: 'mail_crypto_other_key' } };
  expect((await reader.crypto.decryptMail(former)).value).toMatchObject(failure);
  // The failed attempt on the former mail must not cost the reader the key that works.
  expect(unwrap(await reader.crypto.decryptMail(mails[0] ?? former)).bodyHTML).toBe(text);
});

it('reports a changed byte in body or attachment, and returns nothing of it', async () => {
  const { crypto } = await startAccount(clara);
  // Saved and not sent, so the sender can open it herself and one account is enough here.
  const draft = deliver(unwrap(await crypto.encryptOutgoingMail(toJonas(), 'save')));
  const body = Buffer.from(draft.bodyHTML, 'base64');
  // The first byte, one in the second block of 16, and the last.
  for (const position of [0, 20, body.length - 1]) {
    const changed = Buffer.from(body);
    // Flipping a bit always changes the byte, whereas a fixed value could happen to be the one
    // already there.
    changed[position] = (changed[position] ?? 0) ^ 1;
    const mail = { ...draft, bodyHTML: changed.toString('base64') };
    expect((await crypto.decryptMail(mail)).value).toMatchObject({
      code: 'MAIL_DECRYPT_BODY_ERROR',
      cause: { code: 'CRYPTO_SM4_DECRYPT_ERROR' },
    });
  }

  await writeFile(join(root, 'plain'), randomBytes(300_000));
  const encryptedFilePath = join(root, 'encrypted');
  const encryptKey = await encryptFile(crypto, join(root, 'plain'), encryptedFilePath);
  const intact = await readFile(encryptedFilePath);
  const changed = Buffer.from(intact);
  changed[150_000] = (changed[150_000] ?? 0) ^ 1;
  await mkdir(join(root, 'opened'));
  // A flipped bit in the middle, a missing end, little more than the beginning, and an empty file.
  // `changed` is a copy, so `intact` can still be cut from the undamaged bytes.
  for (const damaged of [changed, intact.subarray(0, -16), intact.subarray(0, 40), '']) {
    await writeFile(encryptedFilePath, damaged);
    const decrypted = await crypto.decryptAttachment({
      inputFilePath: encryptedFilePath,
      outputFilePath: join(root, 'opened/file'),
      cryptoInfo: { algorithm: 'sm4-cbc', key: encryptKey },
    });
    expect(decrypted.value).toMatchObject({ code: 'CRYPTO_DECRYPT_FILE_ERROR', sdkErrorCode: 8 });
  }
  // Neither the output nor an unfinished file beside it may remain from the four attempts.
  expect(await readdir(join(root, 'opened'))).toEqual([]);
});

it('does not call an attachment damaged whose download ends early', async () => {
  const { crypto } = await startAccount(clara);
  const encryptKey = unwrap(await crypto.createAttachmentKey());
  const attachList = [{ encryptKey }];
  const mail = deliver(unwrap(await crypto.encryptOutgoingMail(toJonas({ attachList }), 'save')));
  const [attachment] = mail.attachList ?? [];
  if (!attachment) throw new Error('the attachment is missing');
  async function* loseConnection() {
    yield randomBytes(100);
    throw new Error('aborted');
  }
  // Builds a new stream for each call, because the first read uses its stream up and the request
  // is made twice.
  const getEncryptedStream = async () => ok(Readable.from(loseConnection()));
  const request = { mail, attachment, control: {}, getEncryptedStream };
  const read = async () => (await crypto.getDecryptedAttachmentStream(request)).value;
  const failure = { code: 'DOWNLOAD_FILE_FROM_REMOTE_FAILED' };
  expect(await read()).toMatchObject(failure);
  // As on a full disk, there is no place for it.
  await rename(data, `${data}-moved`);
  // The missing folder must not replace the download's error with one about the temporary file.
  expect(await read()).toMatchObject(failure);
  // Moved back before afterEach closes the stores, whose files are in there.
  await rename(`${data}-moved`, data);
});

it('leaves no key behind when the account signs out before its key has loaded', async () => {
  const { crypto } = await startAccount(clara);
  // The key is loaded only on first use, so at this moment nothing has been fetched. The load that
  // follows finds no account folder and must not create it again.
  await rm(join(data, clara), { recursive: true });
  expect((await crypto.createAttachmentKey()).isErr()).toBe(true);
  expect(await readdir(data)).not.toContain(clara);
});

it('says why the key server refuses a password', async () => {
  const { apiGatewayHttpClient, uid: user } = await startAccount(clara);
  const deviceId = 'laptop';
  const secret = unwrap(
    await getOTPSecretKey({
      apiGatewayHttpClient,
      requestData: { deviceId, deviceName: 'linux-x64', deviceType: 'pc' },
      // A storage that remembers nothing, so the secret comes from the service and belongs to this
      // device id.
      getValueFromStorage: async () => ok(undefined),
      setValueToStroage: async () => ok(),
    }),
  );
  const options = { logPath: '', keyStorageRootPath: data, deviceId };
  // Each attempt gets a new crypto service, so only what the key server remembers can influence
  // the next answer.
  const load = async (password: string, serverUrl = `${service.url}/olym`) =>
    unwrap(
      createOLYMCryptoService(createDevelopmentMiddleware(), { ...options, serverUrl }),
    ).loadSM9KeyFromServer({ user, password });
  // The number of whole 30-second steps since 1970, which is the counter of a time-based password:
  // 95,000 ms would give step 3. With it, hotp can make the password of any moment.
  const step = Math.floor(Date.now() / 30_000);
  const passwordOf = (each: number) => unwrap(hotp(secret, each, 8));

  const refused = async (password: string, code: string) =>
    expect((await load(password)).value).toMatchObject({ code });
  await refused('12 wrong', 'mail_crypto_wrong_password');
  // Five steps are 150 seconds ago. The server must tell an old password of this device from one
  // that was never right.
  await refused(passwordOf(step - 5), 'mail_crypto_expired_password');
  // Has to succeed first, since only an accepted password can then be refused as used.
  unwrap(await load(passwordOf(step)));
  await refused(passwordOf(step), 'mail_crypto_used_password');
  // Already used, but that doesn't matter, as no server is reached that could say so.
  expect((await load(passwordOf(step), 'http://127.0.0.1:9')).value).toMatchObject({
    code: 'mail_crypto_key_server_unreachable',
  });
});

it('sends nothing that it cannot encrypt for everyone', async () => {
  const limit = { compose_multi_send_ete_secure_limit: '2' };
  const { crypto } = await startAccount(clara, limit);
  const send = async (changes: Partial<OutgoingMail> = {}) =>
    (await crypto.encryptOutgoingMail(toJonas(changes), 'send')).value;
  const outsider = 'someone@elsewhere.example';

  // Together with Jonas these are three recipients, one more than the limit of 2.
  expect(await send({ cc: [{ email: 'a@x' }, { email: 'b@x' }] })).toMatchObject({
    code: 'mail_crypto_too_many_recipients',
  });
  // Two recipients are within the limit. Blind copies need a key as well, and the error names only
  // the address without one.
  expect(await send({ bcc: [{ email: outsider }] })).toMatchObject({
    code: 'mail_crypto_no_key',
    emails: [outsider],
  });
  // Without an encryptKey, the file was uploaded as it is and would travel readable beside an
  // encrypted body.
  expect(await send({ attachList: [{ tempUrl: 'plain' }] })).toMatchObject({
    code: 'mail_crypto_plain_content',
  });
  for (const state of ['missing', 'expired'] as const) {
    service.control.changeMailKey({ email: jonas, state });
    const code = state === 'missing' ? 'mail_crypto_no_key' : 'mail_crypto_expired_key';
    expect(await send()).toMatchObject({ code, emails: [jonas] });
  }
  service.control.changeMailKey({ email: jonas, state: 'valid' });
  // The same account that was refused before can send again, so an earlier answer about a
  // recipient's key must not stick.
  expect(await send()).toMatchObject({ html: true, body: expect.not.stringContaining('harbour') });

  const mei = 'mei.tanaka@northmere.example';
  const offline = await startAccount(mei, {
    olym_server_url: 'http://127.0.0.1:9',
  });
  // This account has no key on the device yet and can't fetch one.
  const unsent = await offline.crypto.encryptOutgoingMail(toJonas(), 'send');
  expect(unsent.value).toMatchObject({ code: 'mail_crypto_key_server_unreachable' });
  const plain = { html: true, body: text };
  // Ordinary mail must not depend on the key server, so it comes back unchanged although that is
  // unreachable.
  expect(await offline.crypto.encryptOutgoingMail(plain, 'send')).toEqual(ok(plain));

  const keyless = await startAccount(mei);
  service.control.changeMailKey({ email: mei, state: 'missing' });
  // The second attempt must not hide the reason behind its used password.
  for (let attempt = 0; attempt < 2; attempt++) {
    const draft = await keyless.crypto.encryptOutgoingMail(toJonas(), 'save');
    expect(draft.value).toMatchObject({ code: 'mail_crypto_no_key' });
  }
});
