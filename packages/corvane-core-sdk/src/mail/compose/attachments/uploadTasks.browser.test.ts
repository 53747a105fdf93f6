/*
 * Runs `MailAttachmentUploader` in a browser against a test backend that can be told to fail
 * chosen requests, and checks the state in which an attachment ends. `setUp` connects both sides;
 * its `attach` adds one file and resolves when the uploader has no pending task left. A test
 * therefore either awaits `attach` or keeps its promise and steps in while the upload waits.
 * Failures are scheduled before `attach`, because the upload starts there. The last test leaves
 * out the uploader and calls the upload function from `sdk.deps` itself.
 */
import { type EitherResult, err, isConnectionLost, ok } from 'corvane-err-utils';
import type { EncryptAttachmentBeforeUpload } from 'corvane-request-routes';
import { connectPageSdk, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { expect, it, onTestFinished, vi } from 'vitest';
import { type AppendAttachmentOptions, MailAttachmentUploader } from './MailAttachmentUploader.ts';

/**
 * The request that carries a normal attachment's bytes. Failing it alone leaves the other requests
 * working, and its count shows how often a file was sent.
 */
const request = '/attachment/uploadex';

async function setUp() {
  const { control, signInAgain } = await connectTestBackend();
  const { sdk } = await connectPageSdk();
  const uploader = new MailAttachmentUploader(sdk.deps);
  return {
    control,
    sdk,
    signInAgain,
    uploader,
    // Resolves for a failed upload too, as a failed task is no longer pending. It returns the last
    // entry, so the result is the right one only if no other file is added meanwhile.
    async attach(file: File, options?: AppendAttachmentOptions) {
      uploader.appendAttachment(file, options);
      await expect.poll(() => uploader.hasPendingTask(), { timeout: 10_000 }).toBe(false);
      return uploader.getAttachments().at(-1);
    },
  };
}

/** Lets a minute pass in some seconds. */
function hurry(): void {
  // `setInterval` is not faked, so the ticking itself runs in real time. Each 4 ms tick moves the
  // faked clock by 20 ms, about five times real speed: a minute of waiting takes some 12 seconds.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const ticking = setInterval(() => void vi.advanceTimersByTimeAsync(20), 4);
  // Without this, the faked clock would carry over into the tests that follow.
  onTestFinished(() => {
    clearInterval(ticking);
    vi.useRealTimers();
  });
}

it('soon tells when a network blocks a file, although there is a connection', async () => {
  const { control, attach } = await setUp();
  // Far more failures than there are attempts, so no upload gets through. The other requests still
  // do, which tells a blocked upload from a lost connection.
  await control.failNext({ request, failure: 'cutConnection', times: 1000 });
  hurry();
  expect(await attach(new File(['north'], 'plan.txt'))).toMatchObject({
    status: 'FAILED',
    error: { code: 'ATTACHMENT_UPLOAD_BLOCKED' },
  });
});

it.each([502, 503])(
  'waits while only uploads meet a gateway that responds with %d',
  async (status) => {
    const { control, attach } = await setUp();
    // Six attempts fail and the seventh is served, so the test passes only if the task keeps
    // trying that long.
    await control.failNext({ request, failure: { status }, times: 6 });
    hurry();
    expect(await attach(new File(['north'], 'plan.txt'))).toMatchObject({ status: 'SUCCESSFUL' });
  },
);

it('renews a refused access token and uploads the file again', async () => {
  const { control, attach } = await setUp();
  await control.failNext({ request, failure: { status: 401 } });
  expect(await attach(new File(['north'], 'plan.txt'))).toMatchObject({ status: 'SUCCESSFUL' });
});

it('sends the whole file no more than twice to a service that also refuses the new token', async () => {
  const { control, attach } = await setUp();
  await control.failNext({ request, failure: { status: 401 }, times: 1000 });
  expect(await attach(new File(['north'], 'plan.txt'))).toMatchObject({ status: 'FAILED' });
  // One request with the old token and one with the renewed token; a second refusal ends the
  // upload.
  expect((await control.countRequests({}))[request]).toBe(2);
});

it('waits for a new sign-in when the account has been signed out during an upload', async () => {
  const { control, attach, sdk, signInAgain, uploader } = await setUp();
  const policy = sdk.globalConfigSDK.getAccessPolicyRM();
  // The policy has to be known before the tokens are revoked. Otherwise the upload could get stuck
  // in its access check and never reach the refused request.
  await expect.poll(() => policy.value.localAttachmentUpload).toBe('allowed');
  await control.failNext({ request, failure: { status: 401 } });
  await control.revokeTokens({ email: sampleEmail });
  // Not awaited yet, because the upload can't finish before the sign-in below.
  const attached = attach(new File(['north'], 'plan.txt'));
  await expect.poll(() => uploader.getAttachments()[0]?.isConnectionLost).toBe(true);
  await signInAgain(sampleEmail);
  expect(await attached).toMatchObject({ status: 'SUCCESSFUL' });
  // The refused request and the one after the sign-in. Nothing is sent while the account is signed
  // out.
  expect((await control.countRequests({}))[request]).toBe(2);
});

it('says that it waits while it cannot find out whether the organisation allows uploads', async () => {
  const { control, attach, uploader } = await setUp();
  await control.failNext({
    request: 'ConditionalAccessCheckMyAccesses',
    failure: { status: 403 },
  });
  const attached = attach(new File(['north'], 'plan.txt'));
  // `checkAccess` treats a 403 as no answer about uploads: it calls `onConnectionLost` and goes on
  // waiting, which shows here as `isConnectionLost`.
  await expect.poll(() => uploader.getAttachments()[0]?.isConnectionLost).toBe(true);
  expect(await attached).toMatchObject({ status: 'SUCCESSFUL' });
});

it('fails where the service has no such check, and asks again when the upload is repeated', async () => {
  const { control, attach, uploader } = await setUp();
  // A 404 is final for `checkAccess`, so the task fails with that error instead of waiting. The
  // high count keeps repeated loads from succeeding before the failure is seen.
  await control.failNext({
    request: 'ConditionalAccessCheckMyAccesses',
    failure: { status: 404 },
    times: 99,
  });
  const attached = await attach(new File(['north'], 'plan.txt'));
  expect(attached).toMatchObject({ status: 'FAILED', canRetry: true });
  // Lifts the failures, so that the reload which `checkAccess` starts at the retry can fetch the
  // policy.
  await control.reset({});
  uploader.retryAttachment(attached?.id ?? '');
  await expect.poll(() => uploader.getAttachments()[0]?.status).toBe('SUCCESSFUL');
});

it('waits for the settings of an account that has started without the service', async () => {
  const { control, attach, sdk } = await setUp();
  const environment = sdk.globalConfigSDK.getSystemEnvRM();
  const settings = sdk.globalConfigSDK.getUserSettingRM();
  const { env } = environment.value;
  const { userSetting } = settings.value;
  // Takes away two values that the running session already has. Both are put back below while the
  // upload is under way.
  environment.setInitValue({ ...env, browserSessionKey: undefined });
  settings.setInitValue({ ...userSetting, attachToken: undefined });
  const attached = attach(new File(['north'], 'plan.txt'));
  await sdk.deps.accessTokenManager.getAccessToken();
  environment.setInitValue(env);
  settings.setInitValue(userSetting);
  expect(await attached).toMatchObject({ status: 'SUCCESSFUL' });
  // A request sent before the values were back would show up here as a second one.
  expect((await control.countRequests({}))[request]).toBe(1);
});

it('waits for the connection to encrypt a file, and tells why it cannot be encrypted', async () => {
  const { attach, control } = await setUp();
  const noKey = err({ code: 'mail_crypto_no_key', reason: '' });
  const encrypted = ok({
    encryptKey: 'key',
    // The `tempUrl` expected below is the part of this response after `l=`.
    send: async () => ({ status: 200, text: 'l=cipher' }),
  });
  const encrypt = vi.fn<EncryptAttachmentBeforeUpload>();
  // The results are used up in order. The first file takes two: no key while the connection is
  // down, then the encrypted upload. The second file takes the third and fails, since the service
  // is reachable by then.
  encrypt.mockResolvedValueOnce(noKey).mockResolvedValueOnce(encrypted).mockResolvedValue(noKey);
  const file = new File(['north'], 'plan.txt');
  const options = { encryptAttachmentBeforeUpload: encrypt };

  await control.failNext({ request: 'DriveGetStorageInfo', failure: 'cutConnection', times: 2 });
  expect(await attach(file, options)).toMatchObject({
    status: 'SUCCESSFUL',
    payload: { tempUrl: 'cipher', encryptKey: 'key' },
  });
  // The error is the one from `encrypt`, not the status 500 that stands in for it during the
  // upload.
  expect(await attach(file, options)).toMatchObject({ status: 'FAILED', error: noKey.value });
  expect(encrypt).toHaveBeenCalledTimes(3);
});

it('reports a lost connection as such when a refused token could not be renewed', async () => {
  const { control, sdk } = await setUp();
  await control.failNext({ request, failure: { status: 401 } });
  const renewal = '/oauth2/v2.0/token.json';
  // The renewal never gets through, so the 401 can't be settled either way.
  await control.failNext({ request: renewal, failure: 'cutConnection', times: 1000 });
  const { promise, resolve } = Promise.withResolvers<EitherResult<string>>();
  const upload = sdk.deps.createUploadFileToTemporaryStorageFn(sdk.deps);
  // No `onConnectionLost` is passed, so the lost connection has to arrive as the result in
  // `onFinish`.
  upload(new File(['north'], 'plan.txt'), { onFinish: resolve });
  const uploaded = await promise;
  expect(uploaded.isErr() && isConnectionLost(uploaded.value)).toBe(true);
});
