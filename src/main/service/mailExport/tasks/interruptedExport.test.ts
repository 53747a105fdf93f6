/*
 * Runs the whole task setup on a real history file, with the account source and the export itself
 * replaced by stubs. The first test ends the application in the middle of an export and starts it
 * twice more, the second pauses an export and resumes it. Both observe the notices sent through
 * onStopped and onPauseEnded.
 */
import { join } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { expect, it, vi } from 'vitest';
import { makeTemporaryRoot } from '../../pstMailbox/testing/startPstMailboxes.ts';
import type { ExportedPst } from '../exportPst.ts';
import type { MailExportSourceContext } from '../source/createStartWithSource.ts';
import { setupDesktopMailExportTasks } from './setupDesktopMailExportTasks.ts';

it('reports an export that the end of the application has stopped, once, at the next start', async () => {
  const storageDirectory = await makeTemporaryRoot();
  const onStopped = vi.fn();
  // Each call builds a new setup on the same history file and the same onStopped mock, which
  // stands for a restart of the application.
  const startApplication = () =>
    setupDesktopMailExportTasks({
      historyDatabasePath: join(storageDirectory, 'history.db'),
      startWithSource: async ({ start }) => ok(start({} as MailExportSourceContext)),
      executeTask({ signal }) {
        const { promise, resolve } = Promise.withResolvers<EitherResult<ExportedPst>>();
        const cancelled = { code: GlobalErrCode.DESKTOP_MAIL_EXPORT_CANCELLED, reason: 'aborted' };
        // The export settles only when it is aborted, so it is certain to be unfinished when
        // dispose is called. The cancelled code makes the task tell quitting and a cancellation by
        // the user apart.
        signal.addEventListener('abort', () => resolve(err(cancelled)));
        return promise;
      },
      cleanUpInterruptedTask: async () => undefined,
      onStopped,
      onPauseEnded: () => undefined,
    });

  const first = startApplication();
  const source = { type: 'account' } as const;
  const request = { taskName: 'Archive', email: 'ida@x.example', source, storageDirectory };
  await first.createAndStartExport({ ...request, endTimeExclusive: 1 });
  await first.dispose();
  // Nothing is announced while quitting; the notice is left to the next start.
  expect(onStopped).not.toHaveBeenCalled();

  // The first pass must report the task. The second must add no further call, which shows that the
  // failure was stored and not found anew.
  for (const start of ['the next', 'a later']) {
    const tasks = (await startApplication().getExportTasks()).value;
    expect(tasks, start).toMatchObject([{ status: 'failed', taskName: 'Archive' }]);
    expect(onStopped.mock.calls, start).toEqual([[{ taskName: 'Archive', status: 'failed' }]]);
  }
});

it('says when a paused export goes on', async () => {
  const storageDirectory = await makeTemporaryRoot();
  const notices: string[] = [];
  const tasks = setupDesktopMailExportTasks({
    historyDatabasePath: join(storageDirectory, 'history.db'),
    startWithSource: async ({ start }) => ok(start({} as MailExportSourceContext)),
    async executeTask({ waitForMailRetry }) {
      await waitForMailRetry({ subject: 'Plan' });
      return ok({ path: '', completedMailCount: 1, skippedMailCount: 0, skippedSubjects: [] });
    },
    cleanUpInterruptedTask: async () => undefined,
    onStopped: ({ status }) => notices.push(status),
    onPauseEnded: () => notices.push('goes on'),
  });
  const source = { type: 'account' } as const;
  const request = { taskName: 'Archive', email: 'ida@x.example', source, storageDirectory };
  await tasks.createAndStartExport({ ...request, endTimeExclusive: 1 });
  // Polls because the start of the export and the start of its pause need not coincide.
  await expect.poll(() => notices).toEqual(['paused']);
  const [task] = unwrap(await tasks.getExportTasks());
  const { taskId = '', pause } = task ?? {};
  // Resuming needs the id of the current pause, which is taken from the listed task. onPauseEnded
  // is called before resuming returns, so the next check needs no polling.
  unwrap(tasks.resumeExportTask(taskId, pause?.pauseId ?? ''));
  expect(notices).toEqual(['paused', 'goes on']);
  await tasks.dispose();
});
