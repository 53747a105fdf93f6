/*
 * Checks the helpers exported by index.ts, and the pair that hides and restores the pictures in a
 * drag. The tests for choosing files and for dragging need a DOM with DataTransfer; the others
 * compare plain results. The language of i18next is shared state, so a test that changes it first
 * registers the way back to English.
 */
import i18next from 'i18next';
import { describe, expect, it, onTestFinished } from 'vitest';
import '#web/components/testing/renderInKit.tsx';
import { hideOwnPictures, restoreOwnPictures } from './dragPictures.ts';
import {
  composeMenuSections,
  decodeURLB64,
  ExclusiveVisibilityManager,
  encodeURLB64,
  formatCount,
  formatDuration,
  formatRemainTimeToText,
  formatServiceTime,
  getAttachmentsDownloadProgressTracker,
  getBigAttachExpiryDisplay,
  getQuotaDisplay,
  listSeparator,
  rangeSeparator,
  selectFiles,
  stringSizeLimitSplit,
} from './index.ts';

it('round-trips URL-safe Base64 and rejects what is none', () => {
  // Plain Base64 of these two bytes is '+/8=', so one value covers both replaced characters and
  // the dropped padding.
  expect(encodeURLB64('\xfb\xff').value).toBe('-_8');
  expect(decodeURLB64('-_8').value).toBe('\xfb\xff');
  // This character lies above U+00FF, so btoa() throws, and the value of the result is the error
  // with its input.
  expect(encodeURLB64('邮').value).toMatchObject({ input: '邮' });
  expect(decodeURLB64('abcde').isErr()).toBe(true);
});

it('puts dividers between the non-empty sections of a menu', () => {
  // One empty section stands in the middle and one at the end: neither may cause a doubled or
  // trailing divider.
  const entries = composeMenuSections([<i key="a" />], [], [<i key="b" />, <i key="c" />], []);
  expect(entries.map(({ key }) => key)).toEqual(['a', 'divider-0', 'b', 'c']);
});

it('splits a string into pieces of a limited size', () => {
  expect(stringSizeLimitSplit({ input: 'abcdefg', sizeLimit: 3 })).toEqual(['abc', 'def', 'g']);
  expect(stringSizeLimitSplit({ input: '', sizeLimit: 3 })).toEqual([]);
});

it('filters the files of a chosen directory and removes its input', async () => {
  const selection = selectFiles({ multiple: true, accept: ['pst'], openDirectory: true });
  // The input has to be in the document as soon as selectFiles() returns. The promise is awaited
  // only after the change event, which stands for the user's choice.
  const input = document.querySelector<HTMLInputElement>('input[type="file"]');
  const chosen = new DataTransfer();
  // The extension is compared regardless of case, and a name without one is dropped.
  for (const name of ['a.PST', 'readme', 'b.txt']) chosen.items.add(new File([], name));
  Object.assign(input ?? {}, { files: chosen.files });
  input?.dispatchEvent(new Event('change'));
  expect((await selection).map(({ name }) => name)).toEqual(['a.PST']);
  expect(input?.isConnected).toBe(false);
});

it("shows the URLs of a mail's own pictures only to the editors of the page", () => {
  const own = 'corvane-desktop-mail-attachment://downloadattachment?accountId=ann@x.example';
  const drag = (html: string, url = '') => {
    const dataTransfer = new DataTransfer();
    dataTransfer.setData('text/html', html);
    if (url) dataTransfer.setData('text/uri-list', url);
    hideOwnPictures(new DragEvent('dragstart', { dataTransfer }));
    return dataTransfer;
  };
  const html = `<b>Plan</b><img src="${own}" alt="Quay 4">`;
  const dragged = drag(html, own);
  // Looks through each type, because the address could stay behind in the URL list as well as in
  // the HTML.
  expect(dragged.types.map((type) => dragged.getData(type)).join()).not.toContain('ann@x');
  expect(dragged.getData('text/html')).toBe('<b>Plan</b>Quay 4');
  expect(restoreOwnPictures(dragged).getData('text/html')).toBe(html);

  const link = drag('<a href="https://x.example/">Plan</a>', 'https://x.example/');
  expect(link.getData('text/uri-list')).toBe('https://x.example/');
  // Nothing was hidden in this drag, so the very same object comes back.
  expect(restoreOwnPictures(link)).toBe(link);
});

describe('texts', () => {
  it('writes a duration in the largest unit with half steps', async () => {
    // A unit serves only if the minutes are a multiple of its half: 720 is half of 1440 and gives
    // 0.5 day, but 1470 is no multiple of 720 and falls back to 24.5 hr.
    expect([0, 30, 75, 720, 1440, 1470, 5040].map(formatDuration).join()).toBe(
      '0 min,0.5 hr,75 min,0.5 day,1 day,24.5 hr,0.5 wk',
    );
    // Registered before the change, so that a failing assertion does not leave German to later
    // tests.
    onTestFinished(async () => void (await i18next.changeLanguage('en')));
    await i18next.changeLanguage('de_DE');
    expect(formatDuration(20_160)).toBe('2 Wochen');
  });

  it.each([
    ['es_419', '1,234,567', 'a, b', '1 – 2'],
    ['pt_PT', '1\u00a0234\u00a0567', 'a, b', '1 – 2'],
    ['pt_BR', '1.234.567', 'a, b', '1 – 2'],
    ['ja_JP', '1,234,567', 'a、b', '1～2'],
    ['ko_KR', '1,234,567', 'a, b', '1~2'],
  ])('writes counts, lists and ranges as in %s', async (language, count, list, range) => {
    onTestFinished(async () => void (await i18next.changeLanguage('en')));
    await i18next.changeLanguage(language);
    expect(formatCount(1_234_567)).toBe(count);
    expect(['a', 'b'].join(listSeparator())).toBe(list);
    expect([1, 2].join(rangeSeparator())).toBe(range);
  });

  // neverExpires wins even over negative seconds, and missing seconds count as expired. Exactly
  // one day is still a warning; one second more is rounded up to 2 days.
  it.each([
    [{ neverExpires: true, expiresInSeconds: -5 }, 'Never expires', 'normal'],
    [{}, 'Expired', 'expired'],
    [{ expiresInSeconds: 86_400 }, 'Expires soon', 'warning'],
    [{ expiresInSeconds: 86_401 }, 'Expires in 2 days', 'normal'],
  ])('describes the expiry %j', (expiry, label, severity) => {
    expect(getBigAttachExpiryDisplay(expiry)).toEqual({ label, severity });
  });

  it('writes remaining and elapsed time', () => {
    // The values are milliseconds, and negative ones lie in the past: -172,800,000 is two days
    // ago.
    expect([0, 59_999, 3_600_000, -172_800_000].map(formatRemainTimeToText)).toEqual([
      'Just expired',
      'About to expire',
      '1 hour left',
      'Expired 2 days ago',
    ]);
  });

  it('puts times that the service wrote into the form of the language', () => {
    // Seconds are dropped, and a text that is no such time comes back unchanged.
    expect(['2026-01-02 03:04', '2026-01-02 03:04:05', 'yesterday'].map(formatServiceTime)).toEqual(
      ['Jan 2, 2026, 03:04', 'Jan 2, 2026, 03:04', 'yesterday'],
    );
  });

  const TiB = 1024 ** 4;
  // The display begins with the percentage. A total of 0 gives 0 instead of a division by zero.
  // With the flag set, 5 TiB shows 1 rather than 20, yet 1 TiB is still shown as a limited quota,
  // which may pass 100.
  it.each([
    [0, 0, true, [0, ' used', ' in total']],
    [TiB, 5 * TiB, true, [1, '1TB used', 'Unlimited storage']],
    [TiB, 5 * TiB, false, [20, '1TB used', '5TB in total']],
    [1.5 * TiB, TiB, true, [150, '1.5TB used', '1TB in total']],
  ])('displays a quota of %d in %d', (usedStorage, totalStorage, isUnlimited, display) => {
    const quota = { usedStorage, totalStorage };
    // Object.values() makes the order of the returned properties part of the expectation.
    expect(Object.values(getQuotaDisplay(quota, isUnlimited, i18next.t))).toEqual(display);
  });
});

it("shows only the newest download's progress, and none after it has stopped", () => {
  const tracker = getAttachmentsDownloadProgressTracker();
  const first = tracker.startTrackNewDownload('a');
  // The same key again: this download takes the place of the first, whose later update and stop
  // must not touch it.
  const second = tracker.startTrackNewDownload('a');
  second.updateProgress(30);
  first.updateProgress(90);
  first.stopTrack();
  expect(tracker.getAttachmentNewestDownloadProgressRm('a')?.value.percentage).toBe(30);

  second.stopTrack();
  second.updateProgress(80);
  expect(second.newestDownloadProgressReactiveModel.value.percentage).toBe(0);
  expect(tracker.getAttachmentNewestDownloadProgressRm('a')).toBeUndefined();
});

it('shows one exclusive element at a time', () => {
  const manager = new ExclusiveVisibilityManager();
  const elements = [manager.register(), manager.register(), manager.register()];
  const shown = () => elements.map(({ shouldShowObservable }) => shouldShowObservable.getValue());
  expect(shown()).toEqual([true, false, false]);
  elements[0]?.cleanup();
  // The repeated cleanup must have no effect, so the turn stays with the second element.
  elements[0]?.cleanup();
  expect(shown()).toEqual([false, true, false]);
});
