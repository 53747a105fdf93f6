import { sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { OfflineCacheStates } from '#common/bridge/offlineCacheDebug.ts';

it('reports a missing fragment, then shows the states and the code of a failed run', async () => {
  const { backend } = await renderMainWindow();
  await expect.element(page.getByRole('tab').first()).toBeVisible();
  await userEvent.keyboard('{Control>}{Alt>}{Shift>}{F9}{/Shift}{/Alt}{/Control}');
  await expect.element(page.getByText('DEBUG_IPC_FAILED')).toBeVisible();

  const pause = { scope: 'mail:offline-storage-write', state: 'paused', reason: 'full' };
  const states: OfflineCacheStates = {
    scheduler: { queued: ['a'], running: [], pausedScopes: [pause], suspensionCount: 0 },
    accounts: [
      {
        accountId: sampleEmail,
        state: {
          nextReconcileAt: Date.now(),
          rangeTasks: [{ folderId: '2', status: 'failed', cutoffAt: 1, error: 'http:500' }],
          cleanup: { status: 'completed', removed: 3, skipped: 9 },
        },
      },
    ],
  };
  backend.handle('offlineCacheDebug.getStates', () => states);
  backend.handle('offlineCacheDebug.run', () => ({ isErr: true, value: { code: 'NO_RUN' } }));
  await expect.element(page.getByText('http:500')).toBeVisible();
  await page.getByRole('button', { name: '立即运行' }).click();
  await expect.element(page.getByText('NO_RUN')).toBeVisible();
});
