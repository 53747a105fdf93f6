/*
 * Runs the survey storage in a browser: the iframe client, the lists in the database, the move out
 * of localStorage and the counting of showings. A small page made from a blob plays the storage
 * frame. The lists' database records are deleted before each test. The connection made by
 * connectStorageFrame() is never reset, so the test that makes it has to stay last, or later ones
 * would read from its frame first.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { addUnOpenSurvey, getUnOpenSurvey, setShowOrOpen, setSubmitCycle } from '../restRecords.ts';
import { deleteRecord, getRecord, putRecord } from './surveyDatabase.ts';
import {
  clearStorage,
  connectStorageFrame,
  getStorage,
  openDisabled,
  setStorage,
  transferStorage,
  updateStorage,
  XdomainStorageKeys,
} from './surveyStore.ts';
import { XDomainStorage } from './XDomainStorage.ts';

const { UnOpenSurvey, SurveyShowTimes } = XdomainStorageKeys;

beforeEach(async () => {
  for (const key of Object.values(XdomainStorageKeys)) await deleteRecord(`ylm-${key}`);
});
afterEach(() => {
  vi.restoreAllMocks();
});

/** A page that keeps values for others, as the real one does in its own origin. */
function createFramePage(): string {
  // Messager ignores text without the signature, so each message carries it. The unrequested
  // 'ready' at the end makes the clients send what they have queued. For a removed key, `value` is
  // undefined and drops out of the response.
  const script = `
    const values = {};
    const post = (message) =>
      parent.postMessage(JSON.stringify({ ...message, __orvik_storage__: true }), '*');
    onmessage = ({ data }) => {
      const { type, id, key, value, event, data: detail } = JSON.parse(data);
      if (type === 'setStorage') values[key] = value;
      if (type === 'setStorage') post({ type: 'setStorageResponse', id });
      if (type === 'getStorage') post({ type: 'getStorageResponse', id, value: values[key] });
      if (type === 'event') post({ type: 'onEvent', event, data: detail, key });
    };
    post({ type: 'ready' });`;
  // A blob URL has the origin of the page that made it, so the origin check in Messager accepts
  // this frame's messages.
  const url = URL.createObjectURL(new Blob([`<script>${script}</script>`], { type: 'text/html' }));
  onTestFinished(() => URL.revokeObjectURL(url));
  return url;
}

it('shares values and events between the clients of a frame', async () => {
  const url = createFramePage();
  // Same URL, same options and same page give the same frame URL, so the second client only raises
  // the count to 2.
  const [first, second] = [new XDomainStorage(url), new XDomainStorage(url)];
  const frame = document.querySelector('iframe[data-vintor-ignored]');
  expect(frame?.getAttribute('data-count')).toBe('2');
  // Anyone can send messages to a page.
  postMessage(JSON.stringify({ type: 'ready', __orvik_storage__: true }), '*');

  await first.setItem('list', [1]);
  expect(await second.getItem('list')).toEqual([1]);
  await second.removeItem('list');
  await expect(first.getItem('list')).rejects.toThrow(SyntaxError);

  const [own, others] = [vi.fn(), vi.fn()];
  first.addEventListener('changed', own);
  second.addEventListener('changed', others);
  first.dispatchEvent('changed', { n: 1 }, true);
  // `first` began listening on the window before `second`, so once `others` has run, `own` has
  // already had its chance to be called.
  await expect.poll(() => others.mock.calls).toEqual([[{ n: 1 }]]);
  expect(own).not.toHaveBeenCalled();
  second.removeEventListener('changed');
  first.dispatchEvent('changed', 2);
  await expect.poll(() => own.mock.calls).toEqual([[2]]);
  expect(others).toHaveBeenCalledTimes(1);

  first.destroy();
  expect(frame?.isConnected).toBe(true);
  second.destroy();
  expect(frame?.isConnected).toBe(false);
});

it('keeps lists, also when updates overlap, and forgets surveys that are gone', async () => {
  // setStorage() returns no promise, but its lock request is queued before those of the updates,
  // so both build on this list: 1 + 2 = 3 entries.
  setStorage(UnOpenSurvey, [{ id: 'a' }]);
  await Promise.all(
    ['b', 'c'].map((id) => updateStorage(UnOpenSurvey, (list) => [...list, { id, pid: 'p' }])),
  );
  expect(await getStorage(UnOpenSurvey)).toHaveLength(3);
  // 'b' belongs to project 'p' and is no longer listed, so it goes. 'a' was stored without a pid
  // and is given one.
  clearStorage([{ id: 'a' }, { id: 'c' }], 'p');
  await expect
    .poll(() => getStorage(UnOpenSurvey))
    .toEqual([
      { id: 'a', pid: 'p' },
      { id: 'c', pid: 'p' },
    ]);
  await putRecord(`ylm-${UnOpenSurvey}`, 'not JSON');
  expect(await getStorage(UnOpenSurvey)).toEqual([]);
});

it('takes over the lists of earlier versions', async () => {
  localStorage.setItem('ylm-UnOpenSurvey', '[1]');
  // An empty list isn't worth moving, so it is skipped and stays where it was.
  localStorage.setItem('ylm-SurveyShowTimes', '[]');
  await transferStorage();
  expect(await getRecord('ylm-UnOpenSurvey')).toBe('[1]');
  expect(localStorage.getItem('ylm-UnOpenSurvey')).toBeNull();
  expect(localStorage.getItem('ylm-SurveyShowTimes')).toBe('[]');
});

it('opens no surveys where they could not be remembered', async () => {
  const estimate = vi.spyOn(navigator.storage, 'estimate');
  for (const [quota, expected] of [
    [1_000_000_000, true],
    [1_200_000_000, false],
  ] as const) {
    estimate.mockResolvedValue({ quota });
    expect(await openDisabled()).toBe(expected);
  }
  // The mocked quota is still large enough here, so the true below comes from the failed write
  // alone.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  expect(await openDisabled()).toBe(true);
});

it('lets a survey rest after its showings, an answer or a refusal', async () => {
  // Of three showings the first leaves 2 and the second 1. The third uses up the allowance: the
  // count turns to -999 and the survey is listed as resting.
  const show = (isPreview = false) =>
    setShowOrOpen({ id: 's', showTimes: '3', showCycle: 7, pid: 'p', isPreview });
  const readCount = async () => (await getStorage(SurveyShowTimes))[0];
  await show();
  expect(await readCount()).toMatchObject({ showTimes: 2, originTimes: 3 });
  await show();
  expect(await readCount()).toMatchObject({ showTimes: 1, originTimes: 3 });
  expect(await getUnOpenSurvey()).toEqual([]);
  await show();
  expect(await readCount()).toMatchObject({ showTimes: -999, originTimes: '' });
  expect(await getUnOpenSurvey()).toEqual(['s']);

  // Starts again with a survey that isn't resting. Three previews, as many as used up the
  // allowance above, and an answer with visibleTiming '0' leave it so.
  await addUnOpenSurvey('s', 0, 'p');
  for (const _showing of [1, 2, 3]) await show(true);
  await setSubmitCycle('s', { visibleTiming: '0' }, 'p');
  expect(await getUnOpenSurvey()).toEqual([]);
  await setSubmitCycle('s', { visibleTiming: '1' }, 'p');
  expect(await getUnOpenSurvey(true)).toEqual([{ id: 's', cycleDate: -99_999, pid: 'p' }]);
});

it('begins the lists of a storage frame', async () => {
  const url = createFramePage();
  const frame = new XDomainStorage(url);
  // The same URL makes the store's client share the iframe of `frame`. The list was never written
  // there, which reads as empty rather than as no response, so the update is written to the frame
  // too.
  connectStorageFrame(url);
  await updateStorage(UnOpenSurvey, (list) => [...list, { id: 'a' }]);
  expect(await frame.getItem(UnOpenSurvey)).toEqual([{ id: 'a' }]);
});
