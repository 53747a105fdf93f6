/*
 * Runs whole sign-ins through the login fragment, with a local server for the service and a fake
 * window for its page. A helper holds an attempt at one chosen step and hands out the means to
 * cancel it, close its page or let it go on. That way the tests can end an attempt while a step is
 * still pending, and see what the late step does afterwards.
 */
import { type BasicError, ok } from 'corvane-err-utils';
import { startTestServer, type TestServer } from 'corvane-httpclient/testing';
import { BridgeModule, type BridgePage } from 'desktop-bridge';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { BridgeChannel } from '#common/bridge/index.ts';
import type { HostWindow } from '../../host/index.ts';
import { createLoginFragment } from './index.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
  // All services share one URL, so whichever of them is called, this server answers.
  const services = [
    'webmail-server',
    'tamrix-coreapi',
    'corvane-gateway',
    'tamrix-sso',
    'tamrix-httppush',
    'tamrix-streamapi',
  ].map((service) => ({ service, url: server.url }));
  const tokens = { access_token: 'a', refresh_token: 'r', expires_in: 60 };
  server.respondWith(({ path }) => ({ body: path === '/autoDiscover' ? { services } : tokens }));
});
afterAll(() => server.stop());

/** The service's page, which a user ends by signing in. */
class ServicePage {
  readonly destroy = vi.fn(async () => undefined);
  readonly focus = vi.fn();
  #navigate: ((url: string) => boolean) | undefined;

  on(name: string, listener: (url: string) => boolean) {
    // The listeners for other events are dropped, so this window ends only through the response it
    // navigates to.
    if (name === 'navigate') this.#navigate = listener;
  }

  async loadUrl(url: string) {
    // Handing back the attempt's own state ends the page at once. With a different one, the view
    // would first wait to see whether the page stays there.
    const state = new URL(url).searchParams.get('state');
    this.#navigate?.(`${server.url}/signedIn?code=c&state=${state}`);
  }
}

/** Starts a sign-in that pauses at one of its steps, and returns functions that end it there. */
function signInUntil(step: 'createView' | 'openAccount', failure?: BasicError) {
  const reached = Promise.withResolvers<void>();
  const goOn = Promise.withResolvers<void>();
  // Holds only the chosen step, after reporting that it was reached; the other one passes straight
  // through.
  const standAt = async (at: typeof step) => {
    if (at !== step) return;
    reached.resolve();
    await goOn.promise;
  };
  const view = new ServicePage();
  // Replaced when the fragment registers its listener. The returned function looks it up at the
  // time of the call, so it gets the real one.
  let close = (): void => undefined;
  const { fragment, isFinishing } = createLoginFragment({
    getSignInOptions: () => ({
      client: { clientId: 'c', userAgent: 'u', autoDiscoverUrls: [`${server.url}/autoDiscover`] },
      getLanguage: () => 'en',
      getDeviceId: () => undefined,
      openLink: async () => ok(),
      async createView() {
        await standAt('createView');
        return view as unknown as HostWindow;
      },
    }),
    async openAccount() {
      await standAt('openAccount');
      return failure;
    },
    onPageClosed(_page, listener) {
      close = listener;
    },
    describeError: ({ code }) => ({ code, message: '' }),
    returnToInitialLoginPage: async () => undefined,
  });
  new BridgeModule(BridgeChannel).registerFragment(fragment);
  const steps = vi.spyOn(fragment, 'sendToWebcontents');
  const event = { sender: { id: 1 } as BridgePage };
  // Not awaited, because the response stays pending while the step is held.
  const response = fragment.api.signIn(event, { method: 'email', email: 'ann@x.example' });
  return {
    response,
    reached: reached.promise,
    goOn: goOn.resolve,
    view,
    isFinishing: () => isFinishing(1),
    // The step is the third argument, after the page and the event's name.
    lastStep: () => steps.mock.lastCall?.[2],
    ends: { cancelling: () => fragment.api.cancelSignIn(event), closing: () => close() },
  };
}

it.each([
  ['cancelling', 'createView'],
  ['cancelling', 'openAccount'],
  ['closing', 'createView'],
  ['closing', 'openAccount'],
] as const)('%s its page ends a sign-in at once, also during %s', async (way, step) => {
  const attempt = signInUntil(step);
  await attempt.reached;
  const lastStep = attempt.lastStep();
  // The page's response comes after its window was created, so an attempt held at the creation
  // isn't finishing yet.
  expect(attempt.isFinishing()).toBe(step === 'openAccount');
  await attempt.ends[way]();
  expect(attempt.isFinishing()).toBe(false);
  // The held step has not been released here, so this would hang if the response waited for it.
  expect(await attempt.response).toMatchObject({ value: false });
  attempt.goOn();
  // A window that arrives after the end must still be destroyed, and the page must not hear of a
  // further step.
  await vi.waitFor(() => expect(attempt.view.destroy).toHaveBeenCalled());
  expect(attempt.lastStep()).toBe(lastStep);
});

it('makes way for another sign-in once the account could not be opened', async () => {
  const attempt = signInUntil('openAccount', { code: 'offline', reason: '' });
  await attempt.reached;
  attempt.goOn();
  expect(await attempt.response).toMatchObject({ value: { code: 'offline' } });
  // The service's response did arrive, so this is false only because a failure cancels the
  // attempt.
  expect(attempt.isFinishing()).toBe(false);
});
