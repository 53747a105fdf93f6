/*
 * Asks for consent in a window and returns the answer as a boolean. One promise joins the page's
 * two bridge calls and the closing of the window, and whichever comes first settles it. An
 * acceptance is stored, and later starts read it before they create a window; a refusal isn't
 * stored, so the question comes back.
 */
import type { PageParams, PrivacyPolicyPageParams } from '#common/pageParams/index.ts';
import { createPrivacyPolicyJSAPI } from '../jsapi/privacyPolicyFragment.ts';
import { getLogger } from '../monitor/logger.ts';
import { SystemConfigKey } from '../service/storage/index.ts';
import { createSingleWindow, dialogWindowOptions } from '../window/createSingleWindow.ts';
import type { Services } from './services.ts';

const logger = getLogger('main.index');

/** Shows the edition's privacy policy until it was accepted once. Closing its window declines. */
export async function confirmPrivacyPolicy(
  {
    bridge,
    stores,
    createWindow,
    getPageParams,
    t,
  }: Pick<Services, 'bridge' | 'createWindow' | 'getPageParams' | 't'> & {
    stores: Pick<Services['stores'], 'systemStorage'>;
  },
  policyUrl: string | undefined,
): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  bridge.registerFragment(
    createPrivacyPolicyJSAPI({
      onAcceptPrivacyPolicy: () => resolve(true),
      onDeclinePrivacyPolicy: () => resolve(false),
    }),
  );
  if (!policyUrl) return true;
  const accepted = stores.systemStorage.getSystemConfigBoolean(
    SystemConfigKey.PrivacyPolicyAccepted,
  );
  // A failed read counts as not accepted, so the policy is shown again.
  if (accepted.isOk() && accepted.value) return true;

  const window = createSingleWindow({
    createWindow,
    getPageParams,
    page: 'privacyPolicy',
    getOptions: () => ({
      ...dialogWindowOptions,
      width: 640,
      height: 640,
      title: t('desktop.privacyPolicy.title'),
    }),
  });
  // Set before `show`, or a window closed while it loads could leave the promise pending. When the
  // window closes after an answer, this resolves again without effect.
  window.onClosed(() => resolve(false));
  await window.show({ policyUrl } satisfies Omit<PrivacyPolicyPageParams, keyof PageParams>);
  const isAccepted = await promise;
  if (isAccepted) {
    const stored = stores.systemStorage.setSystemConfig(
      SystemConfigKey.PrivacyPolicyAccepted,
      true,
    );
    // The user goes on even if the write fails, and is asked again at the next start.
    if (stored.isErr()) logger.error('store privacy policy acceptance failed', stored.value);
  }
  await window.close();
  return isAccepted;
}
