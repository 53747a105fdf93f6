import { err, ok, serializeResult } from 'corvane-err-utils';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { BRIDGE_NAMESPACE } from '#common/bridge/index.ts';
import type { createIpcRequestClient } from './createIpcRequestClient.ts';

const invoke = vi.fn();
let client: ReturnType<typeof createIpcRequestClient>;
beforeAll(async () => {
  vi.stubGlobal(BRIDGE_NAMESPACE, { invoke });
  // The bridge must exist before a page's own scripts run.
  const page = await import('./createIpcRequestClient.ts');
  client = page.createIpcRequestClient('a@b.example');
});
beforeEach(() => {
  invoke.mockReset();
});

it('sends a request in the name of its account, and returns the response or the failure', async () => {
  invoke.mockResolvedValueOnce(serializeResult(ok({ data: undefined })));
  const requested = { mailId: 'm' };
  expect(await client.request('MailLoadMail', requested)).toEqual(ok({ data: undefined }));
  const call = { accountId: 'a@b.example', apiKey: 'MailLoadMail', param: requested };
  expect(invoke).toHaveBeenCalledWith('requestClient', 'request', [call]);

  const failure = err({ code: 'A', reason: 'a', cause: { code: 'B', reason: 'b' } });
  invoke.mockResolvedValueOnce(serializeResult(failure));
  expect(await client.request('MailLoadMail', requested)).toEqual(failure);
});

it('never rejects, whatever happens to the bridge', async () => {
  const complain = vi.spyOn(console, 'error').mockReturnValue();
  for (const [thrown, text] of [
    [new Error('closed'), 'message=closed; stack=Error: closed'],
    ['closed', 'message=closed'],
  ] as const) {
    invoke.mockRejectedValueOnce(thrown);
    expect(await client.request('CopyMail', {} as never)).toEqual(
      err({
        code: 'REQUEST_CLIENT_PROXY_IPC_FAILED',
        reason:
          'Error occurred when proxy request via IPC. (account: [a@b.example], apiKey: [CopyMail])',
        cause: thrown,
      }),
    );
    expect(complain.mock.lastCall?.[0]).toContain(
      `[accountCoreSdk][IPC failed][account=a@b.example][apiKey=CopyMail] ${text}`,
    );
  }
  complain.mockRestore();
});
