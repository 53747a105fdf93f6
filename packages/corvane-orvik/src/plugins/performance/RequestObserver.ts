import { requestInterceptor } from './requestInterceptor.ts';

/** Knows whether a view still waits for requests, or for files that its elements load. */
export class RequestObserver {
  assetsStack = 0;
  readonly #onChange: () => void;
  readonly #isDebug: boolean;
  #unsubscribe: (() => void) | undefined;

  constructor(onChange: () => void, isDebug = false) {
    this.#onChange = onChange;
    this.#isDebug = isDebug;
  }

  get done(): boolean {
    return this.assetsStack === 0 && !(this.#unsubscribe && requestInterceptor.hasPending());
  }

  /** Follows an image, a style sheet or a script until it has loaded or failed. */
  observe(asset: HTMLElement): undefined;
  /** Follows the page's requests. */
  observe(): this;
  observe(asset?: HTMLElement): this | undefined {
    if (!asset) {
      this.#unsubscribe ??= requestInterceptor.subscribe(this.#onChange);
      return this;
    }
    const start = performance.now();
    this.assetsStack += 1;
    const ended = new AbortController();
    const finish = () => {
      ended.abort();
      this.assetsStack -= 1;
      if (this.#isDebug) {
        const url = asset.getAttribute('src') ?? asset.getAttribute('href');
        performance.measure(`MCP assets: ${url}`, { start });
      }
      this.#onChange();
    };
    for (const type of ['load', 'error']) {
      asset.addEventListener(type, finish, { signal: ended.signal });
    }
    this.#onChange();
    return undefined;
  }

  disconnect(): void {
    this.#unsubscribe?.();
    this.#unsubscribe = undefined;
  }
}
