import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { App } from '../../../src/renderer/mainWindow/App.tsx';
import { unwrap } from '../common/unwrap.ts';
import { openTestPage, type TestPageOptions, whenDefined } from './openTestPage.tsx';

/** Mounts the whole main window without waiting for an account, for tests of its gates. */
export function openMainWindow(options: TestPageOptions = {}) {
  return openTestPage(options, (runtime) => <App runtime={runtime} />);
}

/** Mounts the whole main window and waits until its tabs show and it takes the host's events. */
export async function renderMainWindow(options: TestPageOptions = {}) {
  const opened = await openMainWindow(options);
  const tabController = await whenDefined(opened.runtime.tabs.controller);
  await expect.element(page.getByRole('tablist', { name: 'Open tabs' })).toBeVisible();
  await expect.poll(() => opened.backend.callsOf('homepageLoad.ready')).not.toHaveLength(0);
  return { ...opened, tabController, sdk: unwrap(await opened.runtime.getPrimaryAccountCoreSdk()) };
}
