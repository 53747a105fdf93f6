/*
 * Runs the real `confirmPrivacyPolicy` and bridge against a fake window, with a map in place of
 * the system storage. The map outlives the single starts, so what one start stores is read by the
 * next, while each start gets a bridge and a window of its own.
 */
import { EventEmitter } from 'node:events';
import { ok } from 'corvane-err-utils';
import { BridgeModule } from 'desktop-bridge';
import { expect, it, vi } from 'vitest';
import { BridgeChannel } from '#common/bridge/index.ts';
import type { HostWindow } from '../host/index.ts';
import type { SystemStorage } from '../service/storage/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { confirmPrivacyPolicy } from './confirmPrivacyPolicy.ts';

it('shows the policy at every start until it is accepted', async () => {
  const stored = new Map<string, unknown>();
  const systemStorage = {
    getSystemConfigBoolean: (key: string) => ok(stored.get(key)),
    setSystemConfig: (key: string, value: unknown) => ok(void stored.set(key, value)),
  } as SystemStorage;

  /** Starts the application with a user who does this with the policy's window. */
  function start(reaction: string) {
    const bridge = new BridgeModule(BridgeChannel);
    const register = vi.spyOn(bridge, 'registerFragment');
    const events = new EventEmitter();
    const window = Object.assign(events, {
      destroy: () => events.emit('closed'),
      async loadUrl() {
        // The policy's fragment is registered before its window loads, so the spy's first call
        // already holds the handlers at this point.
        const api: Record<string, unknown> = { ...register.mock.calls[0]?.[0].api };
        const react = api[reaction];
        // A reaction without a function of that name in the API closes the window instead, which
        // must count as declining.
        if (typeof react === 'function') react();
        else events.emit('closed');
      },
    });
    const createWindow = async () => window as unknown as HostWindow;
    const getPageParams = () => ({ language: 'en', supportedLangs: [] });
    const { t } = createTranslation('en');
    return confirmPrivacyPolicy(
      { bridge, stores: { systemStorage }, createWindow, getPageParams, t },
      'https://policy.example',
    );
  }

  expect(await start('close')).toBe(false);
  expect(await start('declinePrivacyPolicy')).toBe(false);
  expect(await start('acceptPrivacyPolicy')).toBe(true);
  // The acceptance is stored by now, so the function returns before it creates a window, and this
  // reaction never runs.
  expect(await start('declinePrivacyPolicy')).toBe(true);
});
