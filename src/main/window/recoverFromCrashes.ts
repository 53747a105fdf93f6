import type { TFunction } from 'i18next';
import type { HostDialogs, HostWindow } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { isInDevEnv } from '../utils/environment.ts';
import { getAppName } from '../utils/translation.ts';

const logger = getLogger('main.window');

/** A page that fails more often than this within the period is not reloaded unasked. */
const maxReloads = 2;
const periodMs = 60_000;

export async function promptReload(
  dialogs: HostDialogs,
  parent: HostWindow,
  t: TFunction,
): Promise<boolean> {
  const button = await dialogs.showMessageBox({
    parent,
    type: 'error',
    title: getAppName(t),
    message: t('desktop.crash.repeated'),
    buttons: [t('desktop.crash.reload'), t('desktop.crash.close')],
  });
  return button === 0;
}

/** Reloads a window's page that has crashed, or that stays empty without its script, and logs why. */
export function recoverFromCrashes(
  window: Pick<HostWindow, 'id' | 'on' | 'reload' | 'destroy'>,
  /** Asks whether to reload a page that keeps failing; false closes its window. */
  confirmReload: () => Promise<boolean>,
): void {
  let failureTimes: number[] = [];

  async function recover(): Promise<void> {
    const now = performance.now();
    failureTimes = [...failureTimes.filter((time) => now - time < periodMs), now];
    const shouldReload =
      failureTimes.length <= maxReloads ||
      (await confirmReload().catch((error) => {
        // The dead page has no button that closes its window.
        logger.error('the user could not be asked', error);
        return false;
      }));
    await (shouldReload ? window.reload() : window.destroy());
  }

  function handleFailure(description: string): void {
    logger.error(`the page of window ${window.id} ${description}`);
    recover().catch((error) => logger.error('reloading a page failed', error));
  }
  window.on('crashed', (reason) => handleFailure(`is gone: ${reason}`));
  // During development, a script with a mistake is missing, too: Vite reloads the page once it is fixed.
  if (isInDevEnv) return;
  window.on('scriptMissing', (url) => handleFailure(`can't start: ${url} did not load`));
}
