import { join } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { expect, it, vi } from 'vitest';
import { makeTemporaryRoot } from '../../pstMailbox/testing/startPstMailboxes.ts';
import type { ExportedPst } from '../exportPst.ts';
import type { MailExportSourceContext } from '../source/createStartWithSource.ts';
import { setupDesktopMailExportTasks } from './setupDesktopMailExportTasks.ts';

it('reports an export that the end of the application has stopped, once, at the next start', async () => {
  const storageDirectory = await makeTemporaryRoot();
  const onStopped = vi.fn();
  const startApplication = () =>
    setupDesktopMailExportTasks({
      historyDatabasePath: join(storageDirectory, 'history.db'),
      startWithSource: async ({ start }) => ok(start({} as MailExportSourceContext)),
      executeTask({ signal }) {
        const { promise, resolve } = Promise.withResolvers<EitherResult<ExportedPst>>();
        const cancelled = { code: GlobalErrCode.DESKTOP_MAIL_EXPORT_CANCELLED, reason: 'aborted' };
        signal.addEventListener('abort', () => resolve(err(cancelled)));
        return promise;
      },
      cleanUpInterruptedTask: async () => undefined,
      onStopped,
    });

  const first = startApplication();
  const source = { type: 'account' } as const;
  const request = { taskName: 'Archive', email: 'ida@x.example', source, storageDirectory };
  await first.createAndStartExport({ ...request, endTimeExclusive: 1 });
  await first.dispose();
  expect(onStopped).not.toHaveBeenCalled();

  for (const start of ['the next', 'a later']) {
    const tasks = (await startApplication().getExportTasks()).value;
    expect(tasks, start).toMatchObject([{ status: 'failed', taskName: 'Archive' }]);
    expect(onStopped.mock.calls, start).toEqual([[{ taskName: 'Archive', status: 'failed' }]]);
  }
});
