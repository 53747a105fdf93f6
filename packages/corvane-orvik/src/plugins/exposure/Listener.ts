export interface ListenerConfig {
  /** The elements to watch. */
  selector?: string;
  /** Returns the elements to watch; it wins over `selector`. */
  selectorFunc?: () => Iterable<Element | null | undefined>;
  /** Only elements inside the first match are watched. */
  rootSelector?: string;
  /** The share of an element's area that has to be in view. */
  threshold?: number;
  /** How many milliseconds an element has to stay in view. */
  duration?: number;
  /** Reports each exposure, not only an element's first; while debugging only. */
  every?: boolean;
  onExposure: (exposure: { element: Element }) => void;
}

export const DEFAULT_THRESHOLD = 0.5;
export const OBSERVER_BASE = 'io_base';

const getObserverName = (threshold = DEFAULT_THRESHOLD) =>
  threshold === DEFAULT_THRESHOLD ? OBSERVER_BASE : `io_v_${threshold}`;

/** Why a configuration can't be used; undefined when it can. */
export function findConfigError({ selector, selectorFunc }: ListenerConfig): string | undefined {
  if (selectorFunc) {
    return typeof selectorFunc === 'function' ? undefined : 'config.selectorFunc 类型应该为函数';
  }
  return selector ? undefined : 'config.selector 和 config.selectorFunc必须有一个';
}

/** A name for a listener. `counts` holds how many each selector has had. */
export function getListenerToken(
  { selector = '', selectorFunc, rootSelector }: ListenerConfig,
  counts: Map<string, number>,
): string {
  const name = selectorFunc
    ? selectorFunc.name || 'selectorFunc'
    : `${selector}${rootSelector ? `${rootSelector}_` : ''}`;
  const count = (counts.get(name) ?? 0) + 1;
  counts.set(name, count);
  return `${name}_exp_${count}`;
}

/** Waits for elements to come into view. */
export class Listener {
  readonly config: ListenerConfig;
  readonly token: string;
  /** The intersection observer with this listener's threshold. */
  readonly observerName: string;
  #reported = new WeakSet<Element>();

  constructor(config: ListenerConfig, token: string) {
    this.config = config;
    this.token = token;
    this.observerName = getObserverName(config.threshold);
  }

  getElements(): Element[] {
    const { selector, selectorFunc, rootSelector } = this.config;
    if (selectorFunc) return [...selectorFunc()].filter((element) => element != null);
    const root = (rootSelector && document.querySelector(rootSelector)) || document;
    return selector ? [...root.querySelectorAll(selector)] : [];
  }

  needReport(element: Element): boolean {
    return !this.#reported.has(element);
  }

  report(element: Element, isRepeatable: boolean): void {
    if (!isRepeatable) this.#reported.add(element);
    this.config.onExposure({ element });
  }

  forgetReported(): void {
    this.#reported = new WeakSet();
  }
}
