/*
 * Runs the page's tracker in a real browser, with the recorder, its queue and the connection state
 * replaced through `pageGlobals` and spies. The tests follow a batch to the places where it can
 * end up: the recorder, the recorder's queue, the offline store or the caller of `takeUnsent`. The
 * others cover the page's tags and the refusals of the script loader.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { decodeBatch } from '../core/batch.ts';
import { loadTrivoSDK } from './loadTrivoSDK.ts';
import { getZPTAB, ORVIK } from './ORVIK.ts';
import { pageGlobals } from './pageGlobals.ts';

beforeEach(() => {
  for (const name of ['Wendrel', 'Wendrel_queue', 'Vintor'] as const) delete pageGlobals[name];
  // Vitest runs the returned function after each test, which undoes the spies and the tags in the
  // document.
  return () => {
    vi.restoreAllMocks();
    document.querySelector('meta[name="zpt-id"]')?.remove();
    document.body.removeAttribute('data-zpt');
  };
});

// The tags change between two logs, so values read once at construction would fail. `zpt_b` is the
// second tag, and `vintor_id` joins the key and the id of the context that is recording; the empty
// one adds nothing.
it('sends each event with the tags and the recording of its moment', () => {
  const record = vi.fn();
  pageGlobals.Wendrel = { record, zpt_ab: ['site', 'one'] };
  history.replaceState(null, '', `${location.pathname}?token=secret#/search/secret`);
  const tracker = new ORVIK({ pid: 'p' }, 'key');
  tracker.log('event', { n: 1 });
  pageGlobals.Wendrel.zpt_ab = ['site', 'two'];
  const contexts = { first: { appKey: 'app', recordingId: '7', isRecording: true }, second: {} };
  pageGlobals.Vintor = { global: { recordingContexts: contexts } };
  tracker.log('event', { n: 2 }, { combo: false });
  const sent = record.mock.calls.map(([key, type, text, method]) => {
    expect([key, type, method]).toEqual(['key', 'EXP', 'POST']);
    return decodeBatch(text)[0];
  });
  expect(sent).toMatchObject([
    { n: '1', zpt_b: 'one' },
    { n: '2', zpt_b: 'two', vintor_id: 'app,7' },
  ]);
  // The address holds the word in both its query and its hash, and neither may reach an event.
  expect(JSON.stringify(sent)).not.toContain('secret');
});

it('keeps batches for a recorder that has not loaded, and while the page is offline', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const tracker = new ORVIK({}, 'key');
  for (const text of ['1', '2', '3']) tracker.send(text);
  expect(pageGlobals.Wendrel_queue).toHaveLength(3);
  expect(warn).toHaveBeenCalledTimes(3);

  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const record = vi.fn();
  pageGlobals.Wendrel = { record };
  tracker.send('4');
  expect(record).not.toHaveBeenCalled();
  online.mockReturnValue(true);
  // The spy changes only what `onLine` returns, so the event has to be dispatched by hand.
  dispatchEvent(new Event('online'));
  expect(record).toHaveBeenCalledWith('key', 'EXP', '4', 'POST');
});

it('hands over what waits when its page ends: for the recorder, the connection or more events', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const tracker = new ORVIK({ pid: 'p' }, 'key');
  tracker.send('early');
  const record = vi.fn();
  pageGlobals.Wendrel = { record };
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  tracker.send('offline');
  // No `online` event follows, so the offline batch still waits.
  online.mockReturnValue(true);
  tracker.log('event', { n: 1 });
  // The order is fixed: the recorder's queue, the offline batches, then events not yet batched.
  // Taking them empties all three, as the next line checks.
  expect(tracker.takeUnsent()).toEqual(['early', 'offline', expect.stringContaining('n=1')]);
  expect(tracker.takeUnsent()).toEqual([]);
  expect(record).not.toHaveBeenCalled();
});

// A dotted site tag is enough by itself. An undotted one needs the page's tag, and a page tag
// alone counts for nothing.
it.each([
  ['a.b', undefined, ['a', 'b']],
  ['a.b.c', undefined, ['a', 'b', 'c']],
  ['a', 'page', ['a', 'page']],
  ['a', undefined, []],
  [undefined, 'page', []],
])('reads the tags %s and %s', (siteTag, pageTag, expected) => {
  if (siteTag) {
    const tag = Object.assign(document.createElement('meta'), { name: 'zpt-id', content: siteTag });
    document.head.append(tag);
  }
  if (pageTag) document.body.setAttribute('data-zpt', pageTag);
  expect(getZPTAB()).toEqual(expected);
});

it('runs the recorder only if it is what its digest says', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const insecure = await loadTrivoSDK({ src: 'http://a.example/r.js', integrity: 'sha256-x' });
  expect(insecure.value).toMatchObject({ code: 'LOG_TRIVO_SDK_LOAD_ERROR' });
  expect(document.querySelector('#beacon-trivo')).toBeNull();
  // An empty object will do, since the loader only checks that something is there. That check
  // comes before the URL's, so nothing is requested.
  pageGlobals.Wendrel = {};
  onTestFinished(() => {
    delete pageGlobals.Wendrel;
  });
  const second = await loadTrivoSDK({ src: 'https://a.example/r.js', integrity: 'sha256-x' });
  expect(second.value).toMatchObject({ code: 'LOG_TRIVO_ALREADY_LOADED' });
});
