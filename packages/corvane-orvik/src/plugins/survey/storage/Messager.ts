type Message = Record<string, unknown>;

/** Marks the messages of this channel among others that reach a window. */
const signature = '__orvik_storage__';

/**
 * A message channel to another window. Messages wait until the other side has spoken. Only that
 * window, showing a page of `origin`, is listened and written to.
 */
export class Messager {
  onmessage: (message: Message) => void = () => undefined;
  readonly #own: Window;
  readonly #target: Window;
  readonly #origin: string;
  #isReady: boolean;
  #waiting: (() => void)[] = [];

  constructor(own: Window, target: Window, origin: string, isReady = false) {
    this.#own = own;
    this.#target = target;
    this.#origin = origin;
    this.#isReady = isReady;
    own.addEventListener('message', this.#receive);
  }

  /** With `force`, doesn't wait for the other side. */
  post(data: Message, force = false): void {
    const send = () => {
      const text = JSON.stringify({ ...data, [signature]: true });
      try {
        this.#target.postMessage(text, this.#origin);
      } catch {
        // Its page is gone, and so is whoever waited for this message.
      }
    };
    if (this.#isReady || force) send();
    else this.#waiting.push(send);
  }

  destroy(): void {
    this.#own.removeEventListener('message', this.#receive);
  }

  readonly #receive = ({ source, origin, data }: MessageEvent): void => {
    if (source !== this.#target || origin !== this.#origin) return;
    const message = parseMessage(data);
    if (!message) return;
    this.#isReady = true;
    for (const send of this.#waiting.splice(0)) send();
    this.onmessage(message);
  };
}

function parseMessage(data: unknown): Message | undefined {
  if (typeof data !== 'string') return undefined;
  try {
    const { [signature]: isSigned, ...message } = JSON.parse(data) ?? {};
    return isSigned === true ? message : undefined;
  } catch {
    return undefined;
  }
}
