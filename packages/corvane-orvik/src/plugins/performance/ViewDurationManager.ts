/*
 * Turns visibility changes into reports of how long each marked element was on screen. An
 * intersection observer says what is in the viewport, and a mutation observer says when marks,
 * content or styles change. Both lead to `handleElementChange`, which starts or ends an element's
 * clock, and `endTracking` reports the time that has passed. Intersections are handled at once,
 * mutations wait for the next frame. The cached config must outlive the clock, because a running
 * time is reported with the mark under which it began.
 */
import { isEdited } from '../../dom/isEdited.ts';
import { checkDomVisibility } from './checkDomVisibility.ts';

const durationAttribute = 'data-auto-duration';
const selector = `[${durationAttribute}]`;

type ViewConfig = ReadonlyMap<string, string>;

export interface ViewReport {
  logKey: string;
  data: Record<string, string>;
  /** Milliseconds. */
  duration: number;
}

/** A mark and those inside it. */
function listMarked(node: Node): Element[] {
  if (!(node instanceof Element)) return [];
  return [...(node.matches(selector) ? [node] : []), ...node.querySelectorAll(selector)];
}

/** Measures how long a user could really see each element that carries `data-auto-duration`. */
export class ViewDurationManager {
  reportFn: ((report: ViewReport) => void) | undefined;
  /**
   * An entry exists for each connected element with a usable mark. `startTime` comes from
   * `Date.now()`, and is null while the element can't be seen.
   */
  readonly trackingMap = new Map<Element, { startTime: number | null }>();
  readonly inViewportMap = new Map<Element, boolean>();
  configCache = new WeakMap<Element, ViewConfig>();
  pendingMutations: MutationRecord[] = [];
  /**
   * 0 while no frame is requested.
   */
  flushRafId = 0;
  intersectionObserver: IntersectionObserver | undefined;
  mutationObserver: MutationObserver | undefined;
  #followsStyles = false;

  constructor(reportFn?: (report: ViewReport) => void) {
    this.reportFn = reportFn;
  }

  /**
   * Null for a missing or empty mark, an edited element or a mark without `logKey`. Values are
   * decoded twice, first by `URLSearchParams`: `%2525` becomes `%25` and then `%`.
   */
  parseConfig(element: Element): ViewConfig | null {
    const text = element.getAttribute(durationAttribute);
    if (!text || isEdited(element)) return null;
    try {
      const config = new Map(
        [...new URLSearchParams(text)].map(([key, value]) => [key, decodeURIComponent(value)]),
      );
      return config.get('logKey') ? config : null;
    } catch {
      // An element with a malformed mark isn't measured.
      return null;
    }
  }

  /**
   * Only usable configs are cached, so an element without one is parsed again on each call.
   */
  getConfig(element: Element): ViewConfig | null {
    const known = this.configCache.get(element);
    if (known) return known;
    const config = this.parseConfig(element);
    if (config) this.configCache.set(element, config);
    return config;
  }

  startObserving(page: Document): void {
    this.stopObserving();
    const intersectionObserver = new IntersectionObserver((entries) => {
      // What an observer had queued still arrives after it was disconnected.
      if (this.intersectionObserver !== intersectionObserver || page.hidden) return;
      // The map is updated first, since `handleElementChange` reads it to decide whether the clock
      // runs.
      for (const { target, isIntersecting } of entries) {
        if (target.isConnected) this.inViewportMap.set(target, isIntersecting);
        this.handleElementChange(target);
      }
    });
    this.intersectionObserver = intersectionObserver;
    const mutationObserver = new MutationObserver((records) => {
      if (this.mutationObserver !== mutationObserver || page.hidden) return;
      // Without any mark to measure, most pages only need to be searched for new ones.
      if (this.trackingMap.size > 0) this.pendingMutations.push(...records);
      this.scheduleFlush();
    });
    this.mutationObserver = mutationObserver;
    this.#observeBody(page);
    for (const element of page.querySelectorAll(selector)) this.#examine(element);
  }

  /** Reports all that is in view, and forgets everything. */
  stopObserving(): void {
    this.intersectionObserver?.disconnect();
    this.mutationObserver?.disconnect();
    this.intersectionObserver = undefined;
    this.mutationObserver = undefined;
    cancelAnimationFrame(this.flushRafId);
    this.flushRafId = 0;
    this.pendingMutations = [];
    // Running clocks need both their entry and their cached config, so they end before the maps
    // are emptied.
    for (const element of this.trackingMap.keys()) this.#endWithKnownConfig(element);
    this.trackingMap.clear();
    this.inViewportMap.clear();
    this.configCache = new WeakMap();
    this.#followsStyles = false;
  }

  handleElementChange(element: Element): void {
    const config = element.isConnected ? this.getConfig(element) : null;
    if (!config) {
      this.#endWithKnownConfig(element);
      this.#release(element);
      return;
    }
    // The entry stays while the element is out of sight, so that later style changes still lead to
    // a new check of it.
    const tracking = this.trackingMap.get(element) ?? { startTime: null };
    this.trackingMap.set(element, tracking);
    const shouldTrack = this.inViewportMap.get(element) === true && checkDomVisibility(element);
    // Repeated calls are harmless: a clock that is stopped reports nothing, and one that runs
    // keeps its first start.
    if (!shouldTrack) this.endTracking(element, config);
    else tracking.startTime ??= Date.now();
  }

  /** Changes are handled once a frame, when the page has its new layout anyway. */
  scheduleFlush(): void {
    // One frame serves all changes until it runs. Resetting the id inside lets later changes
    // request the next one. An empty list means that nothing was tracked when the changes came, so
    // the whole document is searched.
    this.flushRafId ||= requestAnimationFrame(() => {
      this.flushRafId = 0;
      const records = this.pendingMutations;
      this.pendingMutations = [];
      if (records.length > 0) this.processMutations(records);
      else for (const element of document.querySelectorAll(selector)) this.#examine(element);
    });
  }

  processMutations(records: readonly MutationRecord[]): void {
    const affected = new Set<Element>();
    const removed = new Set<Element>();
    const tracked = [...this.trackingMap.keys()];
    for (const { type, target, attributeName, addedNodes, removedNodes } of records) {
      if (!(target instanceof HTMLElement)) continue;
      if (type === 'attributes' && attributeName === durationAttribute) {
        // The time until now belongs to the old mark.
        this.#endWithKnownConfig(target);
        // This has to follow the report, which takes its config from the cache. `#examine` then
        // parses the new mark.
        this.configCache.delete(target);
        affected.add(target);
      } else if (type === 'attributes') {
        // Any style can cover or uncover any element.
        for (const element of tracked) affected.add(element);
      } else {
        for (const node of addedNodes) for (const one of listMarked(node)) affected.add(one);
        for (const node of removedNodes) for (const one of listMarked(node)) removed.add(one);
        // New or removed content in an ancestor can move or cover a tracked element, even if it
        // has no mark itself.
        for (const element of tracked) if (target.contains(element)) affected.add(element);
      }
    }
    // An element that was only moved is still in the document.
    for (const element of removed) if (!element.isConnected) this.handleElementChange(element);
    for (const element of affected) this.#examine(element);
  }

  /**
   * With a start of 1000 and a clock of 3500 it reports 2500 ms. `startTime` is then null, so a
   * second call reports nothing. `logKey=a&x=1` gives the key `a` and the data `{ x: '1' }`.
   */
  endTracking(element: Element, config: ViewConfig): void {
    const tracking = this.trackingMap.get(element);
    if (!tracking || tracking.startTime === null) return;
    const duration = Date.now() - tracking.startTime;
    tracking.startTime = null;
    const { logKey = '', ...data } = Object.fromEntries(config);
    this.reportFn?.({ logKey, data, duration });
  }

  /**
   * Reads the cache without parsing, because the attribute may already hold a new mark, or the
   * element may have left the document.
   */
  #endWithKnownConfig(element: Element): void {
    const config = this.configCache.get(element);
    if (config) this.endTracking(element, config);
  }

  /**
   * Observing comes before handling, so that an element without a usable mark is unobserved again
   * by `#release`. A new element isn't in `inViewportMap` yet, so its clock starts only once the
   * intersection observer has answered. The first tracked element also turns on the watch for
   * styles, which then lasts until `stopObserving`.
   */
  #examine(element: Element): void {
    if (element.isConnected) this.intersectionObserver?.observe(element);
    this.handleElementChange(element);
    if (this.trackingMap.size > 0 && !this.#followsStyles) {
      this.#followsStyles = true;
      this.#observeBody(element.ownerDocument);
    }
  }

  /** Pages change styles all the time, which only matters while there is something to measure. */
  #observeBody({ body }: Document): void {
    // Observing the same body again replaces the earlier options, so no second observer is needed
    // to add `style` and `class`.
    const attributeFilter = [durationAttribute, ...(this.#followsStyles ? ['style', 'class'] : [])];
    this.mutationObserver?.observe(body, { childList: true, subtree: true, attributeFilter });
  }

  #release(element: Element): void {
    this.trackingMap.delete(element);
    this.inViewportMap.delete(element);
    this.configCache.delete(element);
    this.intersectionObserver?.unobserve(element);
  }
}
