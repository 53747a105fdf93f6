import { watchInputOnce } from './pageVisibility.ts';
import { RequestObserver } from './RequestObserver.ts';
import { createObserver } from './timeline.ts';

export interface MCPOptions {
  /** On the page's clock; by default now, or the start of the page while that still loads. */
  start?: number;
  /** Knows of further work that the view waits for. */
  customObserver?: { readonly done: boolean; disconnect(): void };
  /** Travels with the result. */
  [field: string]: unknown;
}

export interface MCPEntry {
  name: string;
  /** How long it took, in milliseconds. */
  startTime: number;
  _start: number;
  /** 1 when the measurement began with the page's own load. */
  c1: unknown;
  [field: string]: unknown;
}

export interface MCPHandle {
  /** Ends the measurement without a result. */
  abort: () => void;
}

const quietMs = 100;

/** An element that loads a file and hasn't got it yet. */
function isLoadingAsset(node: Node): node is HTMLElement {
  if (node instanceof HTMLImageElement) return !node.complete && node.loading !== 'lazy';
  if (node instanceof HTMLLinkElement) return node.rel === 'stylesheet' && !node.sheet;
  // Whether a script has run can't be seen once it is in the page.
  return node instanceof HTMLScriptElement && node.src !== '';
}

function* listAssets(records: readonly MutationRecord[]): Generator<HTMLElement> {
  for (const { addedNodes } of records) {
    for (const node of addedNodes) {
      if (!(node instanceof Element)) continue;
      for (const element of [node, ...node.querySelectorAll('img, link, script')]) {
        if (isLoadingAsset(element)) yield element;
      }
    }
  }
}

/**
 * Measures when a page or a view has finished its first screen: the last change before everything
 * has loaded and nothing happens for 100 ms. A user who does something or leaves ends it without a
 * result, since what changes from then on is no longer the first screen.
 */
export function onMCP(
  callback: (entry: MCPEntry) => void,
  { start, customObserver, ...fields }: MCPOptions = {},
  isDebug = false,
): MCPHandle {
  if (!PerformanceObserver.supportedEntryTypes.includes('longtask')) {
    return { abort: () => undefined };
  }
  let isReady = document.readyState === 'complete';
  const startTime = typeof start === 'number' ? start : isReady ? performance.now() : 0;
  /** When something last changed. */
  let latest = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isEnded = false;
  const listening = new AbortController();
  const { signal } = listening;

  function checkAfter100ms(): void {
    clearTimeout(timer);
    if (!isEnded) timer = setTimeout(finishIfDone, quietMs);
  }

  function finishIfDone(): void {
    if (!isReady || !observerRequest.done || customObserver?.done === false) return;
    const duration = Math.max((latest || performance.now()) - startTime, 0);
    endObserve();
    const isPageLoad = startTime <= 0 ? 1 : 0;
    callback({
      name: 'orvik-mcp',
      startTime: duration,
      _start: startTime,
      c1: isPageLoad,
      ...fields,
    });
    if (!isDebug) return;
    performance.measure('MCP', { start: startTime, duration });
    performance.mark('MCP test over');
  }

  function noteChange(time = performance.now()): void {
    latest = Math.max(latest, time);
    checkAfter100ms();
  }

  const observerRequest = new RequestObserver(checkAfter100ms, isDebug).observe();
  const observerMutation = new MutationObserver((records) => {
    for (const asset of listAssets(records)) observerRequest.observe(asset);
    noteChange();
  });
  const changes = { childList: true, subtree: true, characterData: true };
  observerMutation.observe(document, { ...changes, attributeFilter: ['aria-busy'] });
  const notePainted = (entry: PerformanceEntry) => {
    if (entry.startTime >= startTime) noteChange(entry.startTime);
  };
  const observers = [
    observerRequest,
    observerMutation,
    createObserver('layout-shift', notePainted),
    createObserver('element', notePainted),
    createObserver('longtask', checkAfter100ms, { buffered: false }),
    customObserver,
  ];
  const stopWatchingInput = watchInputOnce(endObserve);

  function endObserve(): void {
    if (isEnded) return;
    isEnded = true;
    clearTimeout(timer);
    for (const observer of observers) observer?.disconnect();
    stopWatchingInput();
    listening.abort();
  }

  function leave(): void {
    if (!document.hidden) return;
    endObserve();
    if (isDebug) console.log('[ORVIK] perf', '页面离开，MCP停止采集');
  }
  addEventListener('visibilitychange', leave, { capture: true, signal });
  if (!isReady) {
    const handleLoad = () => {
      isReady = true;
      checkAfter100ms();
    };
    addEventListener('load', handleLoad, { signal });
  }
  if (isDebug) performance.mark('MCP test start');
  checkAfter100ms();
  return { abort: endObserve };
}
