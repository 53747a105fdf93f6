import { once } from 'node:events';
import { mkdtempDisposable } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setDefaultCACertificates } from 'node:tls';
import { ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { PushMessage, pushFrame } from '../../../../dev-service/push/pushFrame.ts';
import { localCertificate } from '../../../../dev-service/state/localCertificate.ts';
import { createSubscribeDataChangeService } from './createSubscribeDataChangeService.ts';
import { createFrameParser } from './frameParser.ts';

const { ConnectAck, ConnectTimeout, ConnectKickout, BusinessMessage } = PushMessage;
const notice = (type: string) => pushFrame(BusinessMessage, 0, { type });

it('parses a frame wherever its chunks end', () => {
  const data = { text: '收'.repeat(100) };
  const bytes = pushFrame(BusinessMessage, 3, data);
  for (let cut = 1; cut < bytes.length; cut += 1) {
    const parse = createFrameParser();
    expect(unwrap(parse(bytes.subarray(0, cut)))).toBeUndefined();
    expect(unwrap(parse(Buffer.concat([bytes.subarray(cut), Buffer.from([9])])))).toEqual({
      messageType: 10,
      returnCode: 3,
      data: JSON.stringify(data),
      unprocessedData: Buffer.from([9]),
    });
  }
});

describe('the subscription', () => {
  let responses: ServerResponse[];
  let stop: () => void;
  const onDataChange = vi.fn();
  const onError = vi.fn();
  const onDisconnect = vi.fn();
  const refreshAccessToken = vi.fn(async () => ok('token'));

  const connection = (index: number) => vi.waitUntil(() => responses[index], { interval: 20 });
  const noticeTypes = () => onDataChange.mock.calls.map(([{ type }]) => type);

  beforeEach(async () => {
    vi.clearAllMocks();
    await using folder = await mkdtempDisposable(join(tmpdir(), 'push-'));
    const identity = await localCertificate(folder.path);
    setDefaultCACertificates([identity.cert]);
    responses = [];
    const server = createServer(identity, (_request, response) => responses.push(response));
    await once(server.listen(0, '127.0.0.1'), 'listening');
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
    const subscription = createSubscribeDataChangeService(
      {
        accessTokenManager: { getAccessToken: async () => ok('token'), refreshAccessToken },
        pushGatewayHost: `127.0.0.1:${(server.address() as AddressInfo).port}`,
        userAgent: 'test',
        connectStatus: { onDisconnect },
      },
      { syncFolders: [] },
      { onDataChange, onError },
    );
    stop = subscription.dispose;
    return () => server.close().closeAllConnections();
  });

  afterEach(() => {
    stop();
    vi.useRealTimers();
  });

  it('delivers the frames of one chunk in order and stays connected through harmless ones', async () => {
    const harmless = [
      pushFrame(ConnectAck, 1),
      pushFrame(ConnectKickout),
      pushFrame(BusinessMessage),
    ];
    (await connection(0)).write(Buffer.concat([notice('a'), ...harmless, notice('b')]));
    await vi.waitFor(() => expect(noticeTypes()).toEqual(['a', 'b']));
    expect(onError.mock.calls).toMatchObject([[{ source: 'connectAck', action: 'ignore' }]]);
  });

  it.each<[string, Buffer, number]>([
    ['connectAck', pushFrame(ConnectAck, 3), 200],
    ['connectTimeout', pushFrame(ConnectTimeout), 200],
    ['payloadParser', Buffer.from([0xa0, 1, 0x7b]), 200],
    ['messageParser', Buffer.from([0xa0, 0xff, 0xff, 0xff, 0x7f]), 200],
    ['restart', notice('in an error page'), 502],
  ])('reconnects after an error from %s and reads no further', async (source, bytes, status) => {
    (await connection(0)).writeHead(status).write(Buffer.concat([bytes, notice('dropped')]));
    (await connection(1)).write(notice('next'));
    await vi.waitFor(() => expect(noticeTypes()).toEqual(['next']));
    expect(onError.mock.calls).toMatchObject([[{ source, action: 'restart' }]]);
  });

  it('does not carry half a frame into the next connection', async () => {
    (await connection(0)).end(notice('cut off').subarray(0, 6));
    (await connection(1)).write(notice('whole'));
    await vi.waitFor(() => expect(noticeTypes()).toEqual(['whole']));
  });

  it('refreshes a rejected token before it reconnects', async () => {
    (await connection(0)).end(pushFrame(ConnectAck, 2));
    await connection(1);
    expect(refreshAccessToken).toHaveBeenCalledExactlyOnceWith('token');
  });

  it('replaces a connection after five silent minutes, and generates a tag notice', async () => {
    (await connection(0)).write(notice('last'));
    await vi.waitFor(() => expect(noticeTypes()).toEqual(['last']));
    vi.advanceTimersByTime(300_000);
    await connection(1);
    expect(onError.mock.calls).toMatchObject([[{ source: 'messageTimeout' }]]);
    expect(noticeTypes()).toEqual(['last', 'ServerNotImplement']);
  });

  it('does not reconnect once disposed', async () => {
    (await connection(0)).end();
    await vi.waitFor(() => expect(onDisconnect).toHaveBeenCalled());
    stop();
    await vi.advanceTimersByTimeAsync(600_000);
    expect([responses.length, onDataChange.mock.calls.length, onError.mock.calls.length]).toEqual([
      1, 0, 0,
    ]);
  });
});
