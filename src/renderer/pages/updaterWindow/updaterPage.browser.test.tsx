import { mouse, pointIn } from 'corvane-testing/device';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { BRIDGE_NAMESPACE } from '#common/bridge/index.ts';
import type { UpdaterSnapshot } from '#common/bridge/updater.ts';
import { renderInKit } from '#web/components/testing/renderInKit.tsx';

it('restarts for no click that was meant for “Cancel”', async () => {
  const versions = { currentVersion: '1.0.0', latestVersion: '1.1.0' };
  const progress = { bytesPerSecond: 1000, percent: 99, transferred: 99, total: 100 };
  let snapshot: UpdaterSnapshot = {
    ...versions,
    state: 'Downloading',
    activity: { type: 'downloading', progress },
  };
  const calls: string[] = [];
  const listeners = new Set<() => void>();
  vi.stubGlobal(BRIDGE_NAMESPACE, {
    async invoke(_namespace: string, method: string) {
      calls.push(method);
      return snapshot;
    },
    on: (_namespace: string, _event: string, listener: () => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  });
  // The bridge must exist before a page's own scripts run.
  const { UpdaterPage } = await import('./UpdaterPage.tsx');
  await page.viewport(400, 150);
  await renderInKit(<UpdaterPage />);
  const cancel = page.getByRole('button', { name: 'Cancel' });
  await expect.element(cancel).toBeEnabled();
  const place = pointIn(cancel.element());

  // The click comes at once, however busy the machine is.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  snapshot = { ...versions, state: 'Downloaded' };
  for (const listener of listeners) listener();
  const restart = page.getByRole('button', { name: 'Restart now' });
  await expect.element(restart).toBeInTheDocument();
  await mouse.click(place);
  expect(calls).not.toContain('quitAndInstallAsync');
  vi.advanceTimersByTime(1000);
  await mouse.click(place);
  await expect.poll(() => calls).toContain('quitAndInstallAsync');
});
