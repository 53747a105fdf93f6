/*
 * Checks the texts, the speed meter and the scheduler on a clock that stands still until a test
 * moves it. For the scheduler, `createUpload` makes uploads that do nothing by themselves, and
 * `schedule` queues them under the given ids. A test then plays the transfer by calling the
 * callbacks that the scheduler passed in. After each step that starts or ends an upload it awaits
 * `settled`, since the queue goes on through promises.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import dayjs from 'dayjs';
import 'dayjs/locale/es.js';
import 'dayjs/locale/fr.js';
import 'dayjs/locale/ja.js';
import 'dayjs/locale/pt-br.js';
import 'dayjs/locale/ru.js';
import 'dayjs/locale/tr.js';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  autoRecordMeter,
  convertFileSizeToDisplayString,
  formatBpmsSpeed,
  resolvePercentageRate,
  speedometer,
  UploadScheduler,
} from './index.ts';

beforeEach(() => {
  // Fakes `Date.now` along with the intervals, so the timestamps of a speedometer differ only by
  // what a test advances.
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

describe('sizes, speeds and shares', () => {
  // The limits matter here: 1536 bytes are 1.5KB, which rounds to 2; 1024 ** 2 - 1 bytes would
  // round to 1024KB and so move on to 1MB. Exactly 1024 ** 3 still gets no decimal, as only larger
  // sizes do. Past the last prefix the number just grows, hence 2000YB.
  it.each([
    [0, undefined, '0KB'],
    [1, undefined, '1KB'],
    [1024, undefined, '1KB'],
    [1536, undefined, '2KB'],
    [1024 ** 2 - 1, undefined, '1MB'],
    [1024 ** 3, undefined, '1GB'],
    [1.5 * 1024 ** 3, undefined, '1.5GB'],
    [1.25 * 1024 ** 2, 2, '1.25MB'],
    [2000 * 1024 ** 8, 0, '2000YB'],
    [Number.NaN, undefined, '0KB'],
  ])('%s bytes with %s decimals are %s', (bytes, decimals, text) => {
    expect(convertFileSizeToDisplayString(bytes, decimals)).toBe(text);
  });

  it.each([
    ['fr', '1,5\u00a0Go'],
    ['ru', '1,5\u00a0ГБ'],
    ['tr', '1,5\u00a0GB'],
    ['es', '1.5\u00a0GB'],
    ['pt-br', '1,5\u00a0GB'],
    ['ja', '1.5GB'],
  ])('has the units and separators of the language %s', (language, text) => {
    dayjs.locale(language);
    expect(convertFileSizeToDisplayString(1.5 * 1024 ** 3)).toBe(text);
    // The locale is global to the date library, and the other cases expect the English form.
    dayjs.locale('en');
  });

  it('have their own forms', () => {
    // 0.5 bytes per millisecond are 500 bytes per second, which the 1KB minimum lifts; 2048 give
    // 2,048,000 bytes, about 1.95MB, rounded to 2.
    expect([0, 0.5, 2048].map(formatBpmsSpeed)).toEqual(['0KB/S', '1KB/S', '2MB/S']);
    expect(resolvePercentageRate({ value: 1, total: 3 })).toBe('33.33%');
    expect(resolvePercentageRate({ value: 1, total: 8, precision: 0 })).toBe('13%');
    expect(resolvePercentageRate({ value: 0, total: 0 })).toBe('0%');
    expect(resolvePercentageRate({ value: 5, total: 5 })).toBe('100%');
  });
});

describe('a speedometer', () => {
  it('measures between its two latest records', () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const meter = speedometer({ initialValue: 0 });
    // A single record has nothing to compare with, so this gives 0 without logging.
    expect(meter.check()).toBe(0);
    vi.advanceTimersByTime(100);
    meter.record(500);
    expect(meter.check()).toBe(5);
    // No time has passed since the record of 500, so the elapsed time is 0: the meter logs once
    // and gives 0 instead of dividing.
    meter.record(600);
    expect(meter.check()).toBe(0);
    expect(log).toHaveBeenCalledOnce();
  });

  it('falls to 0 by itself when nothing comes', () => {
    const meter = autoRecordMeter(speedometer({ initialValue: 0 }), 50);
    vi.advanceTimersByTime(100);
    meter.record(500);
    expect(meter.check()).toBe(5);
    // The interval records 500 again at 150 ms, so the two latest records are equal and the speed
    // is 0.
    vi.advanceTimersByTime(50);
    expect(meter.check()).toBe(0);
    meter.stop();
    expect(vi.getTimerCount()).toBe(0);
  });
});

describe('the upload scheduler', () => {
  /** An upload that a test drives by hand. */
  function createUpload() {
    const cancel = vi.fn();
    const uploadFunc = vi.fn(
      (_callbacks: {
        onFinish: (result: EitherResult<string>) => void;
        onProgress: (progress: { loaded: number; total: number }) => void;
      }) => ({ cancel }),
    );
    // Gives the callbacks of the first start, and throws if the scheduler hasn't called
    // `uploadFunc` yet.
    const callbacks = () => {
      const [call] = uploadFunc.mock.calls;
      if (!call) throw new Error('The upload has not started.');
      return call[0];
    };
    return { cancel, uploadFunc, callbacks };
  }

  // Runs waiting promise callbacks without moving the clock, which lets the queue start its next
  // upload.
  const settled = () => vi.advanceTimersByTimeAsync(0);

  function schedule(...ids: string[]) {
    const scheduler = new UploadScheduler<{ filename: string }, string>();
    const uploads = ids.map(createUpload);
    scheduler.setTasks(
      uploads.map(({ uploadFunc }, index) => {
        const filename = ids[index] ?? '';
        return [filename, { uploadFunc, info: { filename } }];
      }),
    );
    const states = () => scheduler.getTasksInfo().map(({ status }) => status);
    return { scheduler, uploads, states };
  }

  it('uploads one file after another and measures the speed', async () => {
    const { scheduler, uploads, states } = schedule('a', 'b');
    const [a, b] = uploads;
    const onChange = vi.fn();
    scheduler.onUpdate(onChange);
    // Subscribes the same function again and ends only that subscription; the first must live on,
    // because each has its own object in the set.
    scheduler.onUpdate(onChange)();
    await settled();
    expect(states()).toEqual(['IN_PROGRESS', 'IN_QUEUE']);

    a?.callbacks().onProgress({ loaded: 1000, total: 9000 });
    // The first tick only creates the speedometer, with 1000 as its start. The second records
    // 5000, so the speed is (5000 - 1000) / 2000 = 2.
    vi.advanceTimersByTime(2000);
    a?.callbacks().onProgress({ loaded: 5000, total: 9000 });
    onChange.mockClear();
    vi.advanceTimersByTime(2000);
    expect(onChange).toHaveBeenCalledOnce();
    expect(scheduler.getTasksInfo()[0]).toMatchObject({ loaded: 5000, total: 9000, speedBpms: 2 });

    a?.callbacks().onFinish(ok('a1'));
    await settled();
    expect(states()).toEqual(['SUCCESSFUL', 'IN_PROGRESS']);
    expect(scheduler.getTasksInfo()[0]?.payload).toBe('a1');

    const error = { code: 'X', reason: 'No.' };
    b?.callbacks().onFinish(err(error));
    await settled();
    expect(scheduler.getTasksInfo()[1]).toMatchObject({ status: 'FAILED', error });
    // The measuring interval ends with the last running upload, failed or not.
    expect(vi.getTimerCount()).toBe(0);
  });

  it('lets the next upload start when the running one is deleted', async () => {
    const { scheduler, uploads, states } = schedule('a', 'b', 'c');
    await settled();
    // Deletes the waiting upload first, so that when the end of `a` frees the queue, `c` is next
    // and `b` never starts.
    scheduler.deleteTask('b');
    scheduler.deleteTask('a');
    await settled();
    expect(uploads.map(({ cancel }) => cancel.mock.calls.length)).toEqual([1, 0, 0]);
    expect(uploads.map(({ uploadFunc }) => uploadFunc.mock.calls.length)).toEqual([1, 0, 1]);

    // A cancelled upload may still report; the scheduler ignores it, and `c` runs on.
    uploads[0]?.callbacks().onFinish(ok('late'));
    expect(states()).toEqual(['IN_PROGRESS']);
    scheduler.deleteTask('c');
    expect(vi.getTimerCount()).toBe(0);

    const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    scheduler.deleteTask('c');
    expect(log).toHaveBeenCalledWith('Cannot find task with ID:[c] in PHASE:[deleteTask]');
  });

  it('starts an upload again in its place, and goes on after one that ends at once', async () => {
    const { scheduler, uploads, states } = schedule('a', 'b');
    await settled();
    const error = { code: 'X', reason: 'Unreadable.' };
    const uploadFunc = vi.fn(
      ({ onFinish }: { onFinish: (result: EitherResult<string>) => void }) => {
        // Finishes before `uploadFunc` has returned its handle, so the scheduler must neither keep
        // a `cancel` nor start the measuring for it.
        onFinish(err(error));
        return { cancel: () => undefined };
      },
    );
    scheduler.setTasks([['a', { uploadFunc, info: { filename: 'a' } }]]);
    expect(uploads[0]?.cancel).toHaveBeenCalledOnce();
    await settled();
    uploads[1]?.callbacks().onFinish(ok('b1'));
    await settled();
    // The new `a` stays first, since setting an existing key of a map keeps its position.
    expect(states()).toEqual(['FAILED', 'SUCCESSFUL']);
  });

  it('lists finished files beside the others, and stops an upload whose place they take', async () => {
    const { scheduler, uploads, states } = schedule('a', 'b');
    await settled();
    const status = 'SUCCESSFUL';
    scheduler.setFinishedTasks([['f', { info: { filename: 'f' }, status, payload: 'f1' }]]);
    expect(states()).toEqual(['IN_PROGRESS', 'IN_QUEUE', status]);

    const refused = { info: { filename: '' }, status: 'FAILED' } as const;
    // The order of the list stays that of the first arrival, whatever the order here. The new
    // record of `a` has to be in the map before the old one is cancelled: cancelling leaves the
    // old status at in progress, so it would still count as running and keep the interval alive.
    scheduler.setFinishedTasks([
      ['b', refused],
      ['a', refused],
    ]);
    await settled();
    expect(uploads[0]?.cancel).toHaveBeenCalledOnce();
    expect(uploads[1]?.uploadFunc).not.toHaveBeenCalled();
    expect(states()).toEqual(['FAILED', 'FAILED', status]);
    expect(vi.getTimerCount()).toBe(0);
  });
});
