import { ok } from 'corvane-err-utils';
import { t } from 'i18next';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { PageParams } from '#common/pageParams/index.ts';
import type { HostWindow } from '../host/index.ts';
import { MainWindowPageType } from '../window/mainWindow.ts';
import { createAccountPages } from './accountPages.ts';

const { HomePage, Logining } = MainWindowPageType;
const pageLoadMs = 300;

it.each([
  { loginMs: 100, loaded: [HomePage] },
  { loginMs: 600, loaded: [Logining, HomePage] },
  { loginMs: 5000, loaded: [Logining, HomePage] },
])('ends on the home page after a saved login of $loginMs ms', async ({ loginMs, loaded }) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const loads: MainWindowPageType[] = [];
  const pages = createAccountPages({
    mainWindow: {
      opened: Promise.resolve({} as HostWindow),
      async openWithType(type) {
        if (type === Logining) await new Promise((resolve) => setTimeout(resolve, pageLoadMs));
        loads.push(type);
      },
      getCurrentType: () => loads.at(-1),
    },
    systemStorage: { getSystemConfig: () => ok(undefined) },
    getPageParams: () => ({ language: 'en_US' }) as PageParams,
    t,
    appVersion: '1',
    showMultiAccountUi: false,
  });

  pages.scheduleLoginingPage('clara@northmere.example');
  await vi.advanceTimersByTimeAsync(loginMs);
  void pages.openHomePage();
  await vi.runAllTimersAsync();
  expect(loads).toEqual(loaded);
});
