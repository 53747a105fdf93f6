import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import type { Core } from '../core/Core.ts';
import type { Fields } from '../core/values.ts';
import { type AdataSettings, isValidUrl, loadAdata, loadPluginAdata } from './adata/index.ts';
import { ORVIKPluginExposure } from './exposure/index.ts';
import { Listener } from './exposure/Listener.ts';
import { WatchElement } from './exposure/WatchElement.ts';
import {
  genXpath,
  isIgnoredLCP,
  ORVIKPluginLongTask,
  ORVIKPluginPerf,
  onHistoryChange,
  onMCP,
  ViewDurationManager,
  type ViewReport,
} from './performance/index.ts';
import { sendResourceTimings } from './performance/sendResourceTimings.ts';

/**
 * Mixed case on purpose: a URL parser puts host names in lower case, so searches for this word
 * have to ignore case.
 */
const mark = 'Zyxqua';

afterEach(() => void vi.useRealTimers());

function render(html: string): HTMLElement {
  const root = document.createElement('div');
  root.innerHTML = html;
  document.body.append(root);
  onTestFinished(() => root.remove());
  return root;
}

function find(root: ParentNode, selector: string): HTMLElement {
  const element = root.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`The test has no ${selector}.`);
  return element;
}

function createTracker(config: Fields = {}) {
  const log = vi.fn((_type: string, _fields: Fields) => undefined);
  const getConfig = (key?: string) => (key === undefined ? config : config[key]);
  // Reads the calls anew each time, so that a poll sees what was logged since.
  const listLogged = (type: string) =>
    log.mock.calls.flatMap(([logged, fields]) => (logged === type ? [fields] : []));
  return { tracker: { log, getConfig } as unknown as Core, listLogged };
}

it('reports each marked element once, when it has been in view', async () => {
  const { tracker, listLogged } = createTracker();
  const toRecord = (element: Element) => ({ id: element.id });
  ORVIKPluginExposure(tracker, { toRecord, duration: 20 });
  const ids = () => listLogged('autolog').map(({ id }) => id);
  const row = (id: string, style = '') =>
    `<p id="${id}" data-autolog="key=row&exp=true" style="height:20px;${style}"></p>`;
  // The first paragraph lacks `exp=true` and must never be reported; `far` starts 5000 px down,
  // out of view.
  const root = render(
    `<p data-autolog="key=other" style="height:20px"></p>${row('near')}${row('far', 'margin-top:5000px')}`,
  );
  // Waiting here also makes sure that `near` has its exposure id before it is copied.
  await expect.poll(ids).toEqual(['near']);
  // A copy carries the attributes of its original.
  const copy = find(root, '#near').cloneNode(true) as Element;
  // The record holds only the id, so the copy needs one of its own to be told apart.
  copy.id = 'copy';
  root.prepend(copy);
  await expect.poll(ids).toEqual(['near', 'copy']);
  find(root, '#far').scrollIntoView();
  await expect.poll(ids).toEqual(['near', 'copy', 'far']);
  find(root, '#near').scrollIntoView();
  // `near` is back in view and must not be logged twice. `last` leaves its own root for this one
  // and goes away with it.
  find(root, '#near').after(...render(row('last')).children);
  await expect.poll(ids).toEqual(['near', 'copy', 'far', 'last']);
});

it('counts the time in view apart for each share of an element', () => {
  // Only these two are faked; the rest of the browser keeps its real clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const seen: string[] = [];
  // Driven by hand, without dispatcher or observer, so the test decides when each share comes into
  // view.
  const element = new WatchElement(render('text'), '1', false);
  const listen = (name: string, threshold: number) =>
    new Listener(
      { selector: 'p', threshold, duration: 1000, onExposure: () => void seen.push(name) },
      name,
    );
  const [half, most] = [listen('half', 0.5), listen('most', 0.8)];
  for (const listener of [half, most]) element.addListener(listener);
  // Each call offers the view to both listeners, but a listener with a duration waits only under
  // the observer of its own threshold.
  for (const { observerName } of [half, most]) element.exposureStart(observerName);
  vi.advanceTimersByTime(900);
  // At 900 ms `most` loses its timer, while `half` goes on and reports at 1000.
  element.exposureLeave(most.observerName);
  vi.advanceTimersByTime(1000);
  expect(seen).toEqual(['half']);
  // The 900 ms from before don't count: 999 more aren't enough, and the report comes at the full
  // 1000.
  element.exposureStart(most.observerName);
  vi.advanceTimersByTime(999);
  expect(seen).toEqual(['half']);
  vi.advanceTimersByTime(1);
  expect(seen).toEqual(['half', 'most']);
  // Both listeners left the element when they reported, so coming into view again starts nothing.
  element.exposureStart(most.observerName);
  vi.runAllTimers();
  expect(seen).toEqual(['half', 'most']);
});

it('measures how long an element can be seen', async () => {
  const reports: ViewReport[] = [];
  const manager = new ViewDurationManager((report) => reports.push(report));
  // Only `seen` is expected to run. The others are editable content, lack a `logKey`, hold a value
  // that can't be decoded twice (`50%25+off` gives `50% off`, where `%` starts no valid escape),
  // or are transparent. `a%2520b` becomes `a%20b` and then `a b`.
  const root = render(`
    <div contenteditable="true"><p data-auto-duration="logKey=quoted" style="height:20px"></p></div>
    <p id="seen" data-auto-duration="logKey=first&c1=a%2520b" style="height:20px"></p>
    <p data-auto-duration="c1=x" style="height:20px"></p>
    <p data-auto-duration="logKey=x&c1=50%25+off" style="height:20px"></p>
    <div style="opacity:0"><p data-auto-duration="logKey=hidden" style="height:20px"></p></div>`);
  manager.startObserving(document);
  onTestFinished(() => manager.stopObserving());
  const element = find(root, '#seen');
  // An entry without a start time is tracked but not being counted.
  const isRunning = () =>
    [...manager.trackingMap].flatMap(([{ id }, { startTime }]) => (startTime ? [id] : []));
  await expect.poll(isRunning).toEqual(['seen']);

  // Moved within a frame, it goes on.
  root.append(element);
  // New settings end the count under the old key, so the report still says `first`.
  element.setAttribute('data-auto-duration', 'logKey=second');
  await expect.poll(() => reports).toMatchObject([{ logKey: 'first', data: { c1: 'a b' } }]);
  await expect.poll(isRunning).toEqual(['seen']);

  // Nothing about the element itself changes; being covered is enough to end the count.
  const cover = render('<div style="position:fixed;inset:0"></div>');
  await expect.poll(() => reports.map(({ logKey }) => logKey)).toEqual(['first', 'second']);
  cover.remove();
  await expect.poll(isRunning).toEqual(['seen']);
  // Removal ends the third count and has to drop the entry, or the map would go on holding a
  // detached element.
  element.remove();
  await expect.poll(() => reports.length).toBe(3);
  expect(manager.trackingMap.has(element)).toBe(false);
  manager.stopObserving();
  // The removed element was already reported, so stopping adds nothing.
  expect(reports).toHaveLength(3);
});

it('measures a first screen until all has loaded, unless the user goes on', async () => {
  const abandoned = vi.fn();
  onMCP(abandoned);
  // The user acts while the first measurement is under way, which ends it without a callback.
  document.dispatchEvent(new PointerEvent('pointerdown'));
  const finished = vi.fn();
  const start = performance.now();
  let isLoading = true;
  const customObserver = {
    // A getter, so that each look at `done` gives the present state of `isLoading`.
    get done() {
      return !isLoading;
    },
    disconnect: vi.fn(),
  };
  onMCP(finished, { start, customObserver, c2: 'calendar' });
  // This one has no observer of its own to wait for. Its end shows that enough time has passed and
  // that only `customObserver` holds the other back.
  const other = vi.fn();
  onMCP(other);
  await expect.poll(() => other.mock.calls.length).toBe(1);
  expect(finished).not.toHaveBeenCalled();
  isLoading = false;
  render('<p>Loaded</p>');
  // Taken after the last change and counted from `start`, this is the earliest time the entry may
  // give.
  const changed = performance.now() - start;
  await expect.poll(() => finished.mock.calls.length).toBe(1);
  const [entry] = finished.mock.calls[0] ?? [];
  expect(entry).toMatchObject({ name: 'orvik-mcp', _start: start, c1: 0, c2: 'calendar' });
  expect(entry.startTime).toBeGreaterThanOrEqual(changed);
  expect(customObserver.disconnect).toHaveBeenCalledTimes(1);
  expect(abandoned).not.toHaveBeenCalled();
});

it('logs the load of the page, and the first screen of a view', async () => {
  const { tracker, listLogged } = createTracker();
  const { markOnMCP } = ORVIKPluginPerf(tracker, { plugin_perf_userTimings: ['known'] });
  // Not in the list of timings to log. The array match below also compares lengths, so logging it
  // would fail the test.
  performance.mark(mark, { detail: mark });
  performance.mark('known');
  markOnMCP(undefined, { c2: 'calendar' });
  await expect
    .poll(() => listLogged('usertiming'))
    .toMatchObject([{ p4: 'known' }, { p4: 'orvik-mcp', c2: 'calendar' }]);
  await expect
    .poll(() => listLogged('pageload'))
    .toMatchObject([{ navigationStart: 0, loadEventEnd: expect.any(Number) }]);
  // No poll follows: the paint record must be written while the event is handled. The same goes
  // for layout shifts and `beforeunload`, after which a page may have no time left.
  document.dispatchEvent(new KeyboardEvent('keydown'));
  expect(listLogged('paint')).toMatchObject([{ fcp: expect.any(Number) }]);
  dispatchEvent(new Event('beforeunload'));
  expect(listLogged('cls')).toMatchObject([{ value: expect.any(Number) }]);
});

it('logs what blocked the page, and what the user had used', async () => {
  const { tracker, listLogged } = createTracker();
  ORVIKPluginLongTask(tracker);
  // Two spaces between the classes, which must not put an empty class into the path.
  const button = find(render('<b id="used"><i class="a  b"></i></b>'), 'i');
  button.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  function block(): void {
    // Browsers count a task as long from 50 ms on; 80 leaves a margin.
    const end = performance.now() + 80;
    while (performance.now() < end);
  }
  // A task of its own, after the pointer event, so that the used element is already known.
  setTimeout(block);
  await expect
    .poll(() => listLogged('longtask'))
    .toContainEqual(expect.objectContaining({ xpath: '#used .a.b' }));
  expect(genXpath([])).toBe('');
});

it('uploads load times without what their URLs hold', async () => {
  const fetched = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response());
  onTestFinished(() => fetched.mockRestore());
  // 253 entries in all, more than the 200 that one upload may hold.
  const entries = [
    `${location.origin}/assets/main.js?token=${mark}`,
    `https://${mark}.example/${mark}.pdf`,
    `blob:${location.origin}/${mark}`,
    ...Array.from({ length: 250 }, () => mark),
  ].map((name) => {
    const fields = { name, entryType: 'resource', duration: 5, serverTiming: [mark], id: mark };
    return { ...fields, toJSON: () => fields } as unknown as PerformanceEntry;
  });
  const settings = { plugin_perf_logServiceUrl: 'https://log.example' };
  sendResourceTimings(createTracker({ pid: 'p' }).tracker, settings, entries);
  // Without `pv_id` nothing is sent; the next call differs only in having one.
  expect(fetched).not.toHaveBeenCalled();
  sendResourceTimings(createTracker({ pid: 'p', pv_id: 'v' }).tracker, settings, entries);
  const [url, init] = fetched.mock.calls[0] ?? [];
  expect(String(url)).toBe('https://log.example/logstores/orvik-resourcetiming/track');
  const [{ resource, ...log }] = JSON.parse(String(init?.body)).__logs__;
  expect(log).toEqual({ pid: 'p', name: 'v' });
  // The list is JSON, percent-encoded, inside the JSON of the body, hence the second parse.
  const sent = JSON.parse(decodeURIComponent(resource));
  expect(sent).toHaveLength(200);
  // Origin and query are gone from the name, as are `serverTiming` and `id`.
  expect(sent[0]).toEqual({ name: '/assets/main.js', entryType: 'resource', duration: 5 });
  expect(JSON.stringify(sent).toLowerCase()).not.toContain(mark.toLowerCase());
});

it('hears of each navigation but the first numbering of a router', () => {
  // Kept because listening to navigation replaces these methods on the shared `history`.
  const { pushState, replaceState } = history;
  onTestFinished(() => void Object.assign(history, { pushState, replaceState }));
  // Clears the state, so that the next call counts as a router's first numbering.
  history.replaceState(null, '');
  const changed = vi.fn();
  onHistoryChange(changed);
  history.replaceState({ idx: 0 }, '');
  expect(changed).not.toHaveBeenCalled();
  // The same call again is a navigation now, because the state already has an `idx`. With the push
  // that makes two.
  history.replaceState({ idx: 0 }, '');
  history.pushState({ idx: 1 }, '');
  expect(changed).toHaveBeenCalledTimes(2);
  // The browser's own method must still have been called.
  expect(history.state).toEqual({ idx: 1 });
});

it('ignores what a rule names, and goes on when a rule fails', () => {
  const entry = { url: 'a' } as unknown as PerformanceEntry;
  const isA = (_element: unknown, url?: string) => url === 'a';
  const fail = () => {
    throw new Error('planned');
  };
  expect(isIgnoredLCP(entry, { plugin_perf_lcp_ignoreList: [isA] })).toBe(true);
  // The second rule would match, but the one that throws ends the check, and the entry isn't
  // ignored.
  expect(isIgnoredLCP(entry, { plugin_perf_lcp_ignoreList: [fail, isA] })).toBe(false);
});

it('loads a known analytics renderer only, and only for the expected sender', async () => {
  const path = '/orvik/tracker-plugin-adata/1.2.3';
  const renderer = `https://static.example${path}/renderer.js`;
  const settings: AdataSettings = {
    rendererHosts: ['static.example'],
    renderers: { [renderer]: 'sha256-AAAA' },
    containerOrigins: ['https://tools.example'],
    extensionOrigin: 'https://extension.example',
  };
  // Each differs from the known address in one respect: scheme, host, a version of two parts,
  // query, fragment, or not being a string.
  for (const url of [
    `http://static.example${path}/renderer.js`,
    `https://other.example${path}/renderer.js`,
    `https://static.example/orvik/tracker-plugin-adata/1.2/renderer.js`,
    `${renderer}?x`,
    `${renderer}#x`,
    42,
  ]) {
    expect(isValidUrl(url, settings)).toBe(false);
  }
  const scripts = () => document.querySelectorAll(`script[src^="https://static.example"]`);
  onTestFinished(() => {
    for (const script of scripts()) script.remove();
  });
  const frame = find(render('<iframe id="orvikAdataPluginIframe"></iframe>'), 'iframe');
  const { contentWindow } = frame as HTMLIFrameElement;
  if (!contentWindow) throw new Error('The frame has no window.');
  // Replaced, so that the frame gets nothing and the calls can be read.
  const posted = vi.spyOn(contentWindow, 'postMessage').mockReturnValue();
  function receive(type: string, origin: string, adataScriptUrl?: string): void {
    // Type, flag and source are right in each message, which leaves the origin as the only
    // difference between accepted and refused ones.
    const data = { _orvik_adata_msg_flag_: 1, type, payload: { adataScriptUrl } };
    dispatchEvent(new MessageEvent('message', { data, origin, source: contentWindow }));
  }
  loadAdata(settings, contentWindow);
  // Sent first, so that an answer to it would be the first call recorded or a second one.
  receive('IN_YLM_CONTAINER', 'https://evil.example');
  receive('IN_YLM_CONTAINER', 'https://tools.example');
  await expect.poll(() => posted.mock.calls).toHaveLength(1);
  expect(posted.mock.calls[0]).toEqual([
    { type: 'READY_TO_LOAD_BY_AUTOLOG', _orvik_adata_msg_flag_: 1 },
    'https://tools.example',
  ]);
  receive('START_LOAD_TO_AUTOLOG', 'https://evil.example', renderer);
  receive('START_LOAD_TO_AUTOLOG', 'https://tools.example', renderer);
  await expect.poll(() => scripts().length).toBe(1);
  // The hash comes from `renderers`; the browser checks a script from another origin against it
  // only when the script is requested with CORS.
  expect(scripts()[0]).toMatchObject({ integrity: 'sha256-AAAA', crossOrigin: 'anonymous' });

  loadPluginAdata(settings);
  // The expected sender, but a query makes the address unknown, so no second script may appear.
  receive('START_LOAD_TO_AUTOLOG_FROM_PLUGIN', 'https://extension.example', `${renderer}?x`);
  receive('PLUGIN_START', 'https://extension.example');
  // The first request ended it, whatever became of that.
  await expect.poll(() => posted.mock.calls.length).toBe(2);
  expect(scripts()).toHaveLength(1);
});
