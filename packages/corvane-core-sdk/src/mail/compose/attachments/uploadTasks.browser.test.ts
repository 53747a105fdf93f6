import { connectPageSdk, connectTestBackend } from 'corvane-testing/browser';
import { expect, it, onTestFinished, vi } from 'vitest';
import { MailAttachmentUploader } from './MailAttachmentUploader.ts';

const request = '/attachment/uploadex';

async function setUp() {
  const { control } = await connectTestBackend();
  const { sdk } = await connectPageSdk();
  const uploader = new MailAttachmentUploader(sdk.deps);
  return {
    control,
    async attach(file: File) {
      uploader.appendAttachment(file);
      await expect.poll(() => uploader.hasPendingTask(), { timeout: 10_000 }).toBe(false);
      return uploader.getAttachments().at(-1);
    },
  };
}

/** Lets a minute pass in some seconds. */
function hurry(): void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const ticking = setInterval(() => void vi.advanceTimersByTimeAsync(20), 4);
  onTestFinished(() => {
    clearInterval(ticking);
    vi.useRealTimers();
  });
}

it('soon tells when a network blocks a file, although there is a connection', async () => {
  const { control, attach } = await setUp();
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
