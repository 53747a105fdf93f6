import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { type AccessTokenManager, normalizeUnknownError } from 'corvane-httpclient';
import { jsonParse } from 'corvane-spec';
import { createCountDown, ExponentialBackOff } from 'corvane-utils';
import { z } from 'zod';
import { createPushConnection, type PushDisconnect } from './createPushConnection.ts';
import { ConnectAckCode, createFrameParser, PushMessageType } from './frameParser.ts';

const silenceTimeoutMs = 5 * 60_000;

/** Any business message means that something changed, so unreadable fields are merely emptied. */
const changeNotice = z.object({
  type: z.string().catch(''),
  email: z.string().catch(''),
  loginEmail: z.string().catch(''),
  fp: z.string().catch(''),
  data: z.object({ folders: z.array(z.object({ folderId: z.string() })) }).catch({ folders: [] }),
});
export type ChangeNotice = z.output<typeof changeNotice>;

export interface HttpPushError {
  error: BasicError;
  source:
    | 'connectAck'
    | 'connectTimeout'
    | 'messageTimeout'
    | 'messageParser'
    | 'payloadParser'
    | 'refreshAccessToken'
    | 'restart';
  action: 'restart' | 'ignore';
}

export interface PushCallbacks {
  onPushEvent(notice: ChangeNotice): void;
  onError(error: HttpPushError): void;
  onConnected?(): void;
  onDisconnect?(disconnect: PushDisconnect): void;
}

interface Subscription extends PushCallbacks {
  api: string;
  params: Record<string, string>;
}

/** Keeps one connection to the push gateway alive. */
export class HTTPPushService {
  readonly #accessTokenManager: AccessTokenManager;
  readonly #gateway: URL;
  readonly #userAgent: string;
  readonly #backOff = new ExponentialBackOff({
    baseTimeFactor: 1000,
    maxIntervalTime: 60_000,
  });
  /** Runs either the silence watchdog or the wait before a reconnect. */
  readonly #timer = createCountDown();
  /** Raised by every disconnect, which makes late callbacks of the old connection harmless. */
  #lifecycleVersion = 0;
  #httpPushConnect?: { disconnect(): void };
  #subscription?: Subscription;

  /** `host` is a host name or a URL; the connection always uses HTTPS. */
  constructor(accessTokenManager: AccessTokenManager, host: string, userAgent: string) {
    this.#accessTokenManager = accessTokenManager;
    this.#gateway = new URL(host.includes('://') ? host : `https://${host}`);
    this.#userAgent = userAgent;
  }

  /** Resolves once the first attempt is under way or has failed. */
  start(parameters: Pick<Subscription, 'api' | 'params'>, callbacks: PushCallbacks): Promise<void> {
    this.#subscription = { ...parameters, ...callbacks };
    return this.#connect();
  }

  /** Replaces the connection without waiting, for when it has probably died unnoticed. */
  reconnect(): void {
    this.disconnectCurrentConnection();
    this.#backOff.reset();
    void this.#connect();
  }

  disconnectCurrentConnection(): void {
    this.#lifecycleVersion += 1;
    this.#timer.stop();
    this.#httpPushConnect?.disconnect();
    this.#httpPushConnect = undefined;
  }

  dispose(): void {
    this.#subscription = undefined;
    this.disconnectCurrentConnection();
  }

  async #connect(): Promise<void> {
    const subscription = this.#subscription;
    const lifecycleVersion = this.#lifecycleVersion;
    if (!subscription) return;
    const token = await this.#accessTokenManager.getAccessToken();
    if (lifecycleVersion !== this.#lifecycleVersion) return;
    const opened = token.isErr() ? token : this.#open(subscription, token.value);
    if (opened.isErr()) this.#restart({ error: opened.value, source: 'restart' });
  }

  #open(subscription: Subscription, accessToken: string): EitherResult<undefined> {
    const lifecycleVersion = this.#lifecycleVersion;
    const gateway = this.#gateway;
    const userAgent = this.#userAgent;
    const isCurrent = () => lifecycleVersion === this.#lifecycleVersion;
    const { api: apiPath, params } = subscription;
    const [host, port] = [gateway.hostname, Number(gateway.port || 443)];
    let parse = createFrameParser();

    const parsePushData = (chunk: Buffer) => {
      if (isCurrent()) this.#restartWhenTimeout();
      for (let rest = chunk; rest.length > 0 && isCurrent(); ) {
        const frame = parse(rest);
        if (frame.isErr()) return this.#restart({ error: frame.value, source: 'messageParser' });
        if (!frame.value) return;
        const { messageType, returnCode, data, unprocessedData } = frame.value;
        const payload = parsePayload(data);
        if (payload.isErr())
          return this.#restart({ error: payload.value, source: 'payloadParser' });
        this.#handlePushMessage({ messageType, returnCode, payload: payload.value }, accessToken);
        parse = createFrameParser();
        rest = unprocessedData;
      }
    };

    try {
      this.#httpPushConnect = createPushConnection(
        { host, port, accessToken, apiPath, params, userAgent },
        {
          onData: parsePushData,
          onConnected: () => isCurrent() && subscription.onConnected?.(),
          onDisconnect: (disconnect) => {
            if (!isCurrent()) return;
            subscription.onDisconnect?.(disconnect);
            if (disconnect.reason !== 'error') return this.#restart();
            if (disconnect.error.httpStatus === 401) void this.#renewToken(accessToken);
            else this.#restart({ error: disconnect.error, source: 'restart' });
          },
        },
      );
    } catch (exception) {
      const reason = normalizeUnknownError(exception).message;
      return err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason });
    }
    this.#restartWhenTimeout();
    return ok();
  }

  #handlePushMessage(
    message: { messageType: number; returnCode: number; payload: unknown },
    accessToken: string,
  ): void {
    if (message.messageType === PushMessageType.ConnectAck) {
      this.#handleConnectAck(message.returnCode, accessToken);
    } else if (message.messageType === PushMessageType.ConnectTimeout) {
      const error = this.#describe(
        GlobalErrCode.REQUEST_TIMEOUT,
        'server returned connect timeout',
      );
      this.#restart({ error, source: 'connectTimeout' });
    } else if (message.messageType === PushMessageType.BusinessMessage) {
      const notice = changeNotice.safeParse(message.payload);
      if (notice.success) this.#subscription?.onPushEvent(notice.data);
    }
  }

  #handleConnectAck(returnCode: number, accessToken: string): void {
    const rejected = (problem: string) => {
      const { code, reason } = this.#describe(
        GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
        `connect ack ${problem}`,
      );
      const error = { code, reason: `${reason}, returnCode=${returnCode}` };
      return { error, source: 'connectAck' } as const;
    };
    switch (returnCode) {
      case ConnectAckCode.Success:
        this.#backOff.reset();
        break;
      case ConnectAckCode.InvalidParams:
        this.#subscription?.onError({ ...rejected('invalid params'), action: 'ignore' });
        break;
      case ConnectAckCode.InvalidToken:
        void this.#renewToken(accessToken);
        break;
      case ConnectAckCode.UnknownError:
        this.#restart(rejected('unknown error'));
    }
  }

  async #renewToken(refusedToken: string): Promise<void> {
    this.disconnectCurrentConnection();
    const lifecycleVersion = this.#lifecycleVersion;
    const renewed = await this.#accessTokenManager.refreshAccessToken(refusedToken);
    if (lifecycleVersion !== this.#lifecycleVersion) return;
    this.#restart(
      renewed.isErr() ? { error: renewed.value, source: 'refreshAccessToken' } : undefined,
    );
  }

  #restartWhenTimeout(): void {
    this.#timer.start(silenceTimeoutMs, () => {
      const problem = 'message timeout. no message received for 5 minutes';
      const error = this.#describe(GlobalErrCode.REQUEST_TIMEOUT, problem);
      this.#restart({ error, source: 'messageTimeout' });
    });
  }

  #restart(failure?: Omit<HttpPushError, 'action'>): void {
    this.disconnectCurrentConnection();
    this.#timer.start(this.#backOff.nextDelay(), () => void this.#connect());
    if (failure) this.#subscription?.onError({ ...failure, action: 'restart' });
  }

  #describe(code: string, problem: string): BasicError {
    const place = `host=${this.#gateway.host}, api=${this.#subscription?.api}`;
    return { code, reason: `http push ${problem}. ${place}` };
  }
}

function parsePayload(data: string): EitherResult<unknown> {
  const payload = data === '' ? ok() : jsonParse(data);
  if (payload.isOk()) return payload;
  return err({
    code: GlobalErrCode.JSON_PARSE_SYNTAX_ERROR,
    reason: `http push payload JSON parse failed. dataLength=${data.length}`,
    cause: payload.value,
  });
}
