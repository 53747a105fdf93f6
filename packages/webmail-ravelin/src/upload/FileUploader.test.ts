/*
 * Tests the queue and the controller together through `FileUploader`, with fake timers, so that a
 * file starts exactly when the test advances the clock by a tick. `createUploader` gives each file
 * a deferred that the test settles by file name, and records the uploader's events as strings. The
 * assertions follow a settled deferred without waiting, so they also rely on deferreds calling
 * back at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Deferred } from '../deferred/Deferred.ts';
import { FileUploader, type FileUploaderConfig } from './FileUploader.ts';
import type { QueuedFile } from './QueuedFile.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const tickMs = 200;

/** Each file's upload is a deferred that the test settles. */
function createUploader(config: FileUploaderConfig = {}) {
  const uploads = new Map<string, Deferred<string>>();
  const uploader = new FileUploader({
    cfg_processsor_list: [
      (bean) => {
        const upload = new Deferred<string>();
        uploads.set(bean.getFileName(), upload);
        return upload;
      },
    ],
    ...config,
  });
  const events: string[] = [];
  uploader.on('UploadFileSuccess', (bean) => events.push(`uploaded ${bean.getResult()}`));
  uploader.on('UploadFileError', (bean) => events.push(`failed ${bean.getResult()}`));
  uploader.on('AfterRemoveAllFile', () => events.push('emptied'));
  uploader.on('AppendFilesError', ({ fileNames }) => events.push(`refused ${fileNames}`));
  return { uploader, uploads, events };
}

function filesNamed(...names: string[]): File[] {
  return names.map((name) => new File([name], name));
}

test('uploads one file after another, and stops its timer when none is left', () => {
  const { uploader, uploads, events } = createUploader();
  uploader.appendUploadFiles(filesNamed('a', 'b'));
  // Adding files only sets the interval; the first processor runs at the first tick.
  expect([...uploads.keys()]).toEqual([]);
  // The first tick starts `a`. The next two find the queue working and leave `b` alone.
  vi.advanceTimersByTime(tickMs * 3);
  expect([...uploads.keys()]).toEqual(['a']);
  uploads.get('a')?.reject('timeout');
  vi.advanceTimersByTime(tickMs);
  uploads.get('b')?.resolve('b.png');
  expect(events).toEqual(['failed timeout', 'uploaded b.png']);
  // The timer still runs after the last file. The next tick finds nothing waiting and clears it.
  vi.advanceTimersByTime(tickMs);
  expect(vi.getTimerCount()).toBe(0);
});

test('a second run resumes at the processor that failed', () => {
  const run: string[] = [];
  let isOnline = false;
  const { uploader } = createUploader({
    cfg_processsor_list: () => [
      () => run.push('resize'),
      () => {
        run.push('send');
        if (!isOnline) throw new Error('offline');
        return Promise.resolve();
      },
      () => 'done',
    ],
  });
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  uploader.appendUploadFiles(filesNamed('a'));
  const [bean] = uploader.getFileBeans() as [QueuedFile];
  vi.advanceTimersByTime(tickMs);
  // `resize` succeeded and moved the step to 1. `send` threw, so the step stayed there.
  expect([bean.isError(), bean.getStep()]).toEqual([true, 1]);
  expect(bean.getResult()).toEqual(new Error('offline'));
  isOnline = true;
  // Without its failed work the bean counts as waiting again, while its step is still 1.
  bean.clearWorkDeferred();
  uploader.startWork();
  vi.advanceTimersByTime(tickMs);
  // `resize` is missing from the second run because the loop begins at step 1.
  expect(run).toEqual(['resize', 'send', 'send']);
});

test('a new choice replaces the one before, but no upload that has begun', () => {
  const { uploader, uploads, events } = createUploader({
    cfg_auto_start: 0,
    cfg_remove_exist_bean: 1,
    cfg_single_upload: 1,
    cfg_allow_ext_names: ['png'],
  });
  const names = () => uploader.getFileBeans().map((bean) => bean.getFileName());
  uploader.appendUploadFiles(filesNamed('old.png'));
  uploader.appendUploadFiles(filesNamed('a.png', 'b.PNG', 'c.png', 'd.exe'));
  expect(names()).toEqual(['a.png', 'b.PNG', 'c.png']);
  // The refusal is reported first. Then `old.png`, which was not started, is removed and leaves
  // the queue empty for a moment.
  expect(events).toEqual(['refused d.exe', 'emptied']);
  vi.advanceTimersByTime(tickMs);
  expect(uploads.size).toBe(0);

  uploader.startWork();
  vi.advanceTimersByTime(tickMs);
  uploads.get('a.png')?.resolve('1');
  uploader.appendUploadFiles(filesNamed('late.png'));
  // `a.png` has finished and gives way. `b.PNG` and `c.png` are still waiting but belong to a
  // started run, so they stay ahead of `late.png`.
  expect(names()).toEqual(['b.PNG', 'c.png', 'late.png']);
});

test('whoever waits for a file learns that it is disposed', () => {
  // A waiting bean has only its status to cancel; a started one passes the cancelling on to its
  // work.
  for (const isStarted of [false, true]) {
    const { uploader, uploads, events } = createUploader();
    uploader.appendUploadFiles(filesNamed('a'));
    if (isStarted) vi.advanceTimersByTime(tickMs);
    const [bean] = uploader.getFileBeans() as [QueuedFile];
    const reasons: unknown[] = [];
    const progress: unknown[] = [];
    bean.getStatusDeferred()?.then(
      null,
      (reason) => void reasons.push(reason),
      (update) => void progress.push(update),
    );
    uploads.get('a')?.progress(0.5);
    uploader.dispose();
    // The work is already cancelled, so this late value must change nothing.
    uploads.get('a')?.resolve('late');
    expect(reasons).toEqual([{ reason: 'DISPOSE_REJECT' }]);
    expect(progress).toEqual(isStarted ? [0.5] : []);
    expect(bean.getResult()).toBeUndefined();
    // `emptied` is absent too, since disposing the queue doesn't go through `removeBeans`.
    expect(events).toEqual([]);
  }
});
