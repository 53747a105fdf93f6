/*
 * Runs the start of accounts in a browser page against a test backend, from the start-up
 * dependencies through the controller to the primary account and telemetry links.
 * `createController` builds the chain, and a test replaces just the dependency it wants to steer.
 * Most of the risk lies in timing, so the cases overlap requests, release an account during a
 * start or a refresh, switch quickly and retry after failures.
 */
import { err, ok } from 'corvane-err-utils';
import { decodeBatch } from 'corvane-orvik';
import { createOrvikEventSender } from 'corvane-orvik/dom';
import { colleagueEmail, connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import { expect, it, onTestFinished, vi } from 'vitest';
import { getGlobalLocalStateApi } from '#web/hooks/index.ts';
import { installTelemetry, pageTracker, type Telemetry } from '#web/service/tracking/index.ts';
import { bridgeStartupDeps } from './bridgeStartupDeps.ts';
import { createAccountSdkController } from './createAccountSdkController.ts';
import { type AccountStartupDeps, createInitAccount } from './createInitAccount.ts';
import { createMonitorIdentityLink } from './createMonitorIdentityLink.ts';
import { createPrimaryAccountLink } from './createPrimaryAccountLink.ts';
import { withRefreshLoop } from './withRefreshLoop.ts';

/**
 * Overrides are spread last and so win over the bridge's dependencies. The refresh loop wraps only
 * an account that started; an err passes through `applyOnOk` as it is.
 */
function createController(overrides: Partial<AccountStartupDeps> = {}) {
  const initAccount = createInitAccount({ ...bridgeStartupDeps, ...overrides });
  const controller = createAccountSdkController(async (accountId) =>
    (await initAccount(accountId)).applyOnOk((account) =>
      withRefreshLoop(accountId, account, 'calendar-and-auxiliary'),
    ),
  );
  // Disposes the accounts that a test leaves running, so that their loops don't reach into the
  // next test. `getAccountIds` returns a copy, so releasing while iterating skips none.
  onTestFinished(() => controller.getAccountIds().forEach(controller.release));
  return controller;
}

const ignore = () => undefined;
/**
 * A full set of silent methods, from which a test replaces the ones it observes.
 */
const noTelemetry: Telemetry = {
  updateUserId: ignore,
  record: ignore,
  setCustomDimension: ignore,
  logCustom: ignore,
  logApi: ignore,
  setConfig: ignore,
  reportOperation: ignore,
  openSurvey: ignore,
};

it('starts the refresh loop once, with the first start-up data that came from the service', async () => {
  await connectTestBackend();
  const { startupData, uiFeatures } = unwrap(
    await bridgeStartupDeps.getRuntimeStartupData(sampleEmail),
  );
  const { environment, userProfile, domainConfig } = startupData;
  // Holds three fields of the snapshot and leaves out the rest, which is what the loop waits for.
  // The override reads the variable at each call, so assigning it later changes what the next
  // refresh receives.
  let nextData = { environment, userProfile, domainConfig };
  const controller = createController({
    getRuntimeStartupData: async () => ok({ startupData: nextData, uiFeatures }),
  });
  const setTimer = vi.spyOn(window, 'setTimeout');
  onTestFinished(() => setTimer.mockRestore());
  // Other code sets timers too, so the loop is recognised by a string in the source text of its
  // timer callback. If that string were renamed, the count would drop to 0.
  const countLoops = () =>
    setTimer.mock.calls.filter(([run]) => String(run).includes('subscribe_completion_delayed'))
      .length;

  // Both requests are made before the first start settles. Getting the same object twice shows
  // that they shared one start.
  const [first, second] = await Promise.all(
    [1, 2].map(() => controller.requireInstance(sampleEmail)),
  );
  expect(first?.value).toBe(second?.value);
  expect(countLoops()).toBe(0);

  // The complete data arrives with a changed version, so one refresh has to do two things: start
  // the loop and merge `99.0` into the running SDK.
  nextData = { ...startupData, environment: { ...environment, serviceVersion: '99.0' } };
  await controller.refreshStartupData(sampleEmail);
  // The second refresh finds the loop already running, so the count has to stay at 1.
  await controller.refreshStartupData(sampleEmail);
  expect(countLoops()).toBe(1);
  const systemEnv = controller.getRunningSdk(sampleEmail)?.globalConfigSDK.getSystemEnvRM();
  expect(systemEnv?.value.env.serviceVersion).toBe('99.0');
});

it('notices when an account that was unreachable at its start can be reached again', async () => {
  const backend = await connectTestBackend();
  backend.handle('networkConnectStatus.getUnreachableAccountIds', () => [sampleEmail]);
  const { startupData, uiFeatures } = unwrap(
    await bridgeStartupDeps.getRuntimeStartupData(sampleEmail),
  );
  const { environment, userProfile, domainConfig } = startupData;
  // Without data from the service, no refresh changes the result.
  const controller = createController({
    getRuntimeStartupData: async () =>
      ok({ startupData: { environment, userProfile, domainConfig }, uiFeatures }),
  });
  const { isSyncFailed } = unwrap(await controller.requireInstance(sampleEmail)).sdk;
  // Waiting for true before the event is sent matters: otherwise the false expected at the end
  // could be a value from before the failure was noticed.
  await vi.waitFor(() => expect(isSyncFailed.getValue()).toBe(true));
  backend.emit('networkConnectStatus', 'onUnreachableAccountsChange', []);
  await vi.waitFor(() => expect(isSyncFailed.getValue()).toBe(false));
});

it('drops what arrives for an account after its release', async () => {
  await connectTestBackend();
  const controller = createController();
  // Not awaited, so that the release falls into the start. When the start settles, its entry is
  // gone, and the controller disposes the account and answers with an err.
  const starting = controller.requireInstance(sampleEmail);
  controller.release(sampleEmail);
  expect((await starting).isErr()).toBe(true);
  expect(controller.getRunningSdk(sampleEmail)).toBeUndefined();

  // Here the start is complete and the refresh is under way when the release disposes the
  // instance. The late data has to be dropped, which shows as a success holding undefined.
  const refreshing = unwrap(await controller.requireInstance(sampleEmail)).refreshStartupData();
  controller.release(sampleEmail);
  expect(unwrap(await refreshing)).toBeUndefined();
});

it('binds only the last of several quick primary switches', async () => {
  await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
  const updateUserId = vi.fn();
  onTestFinished(installTelemetry({ ...noTelemetry, updateUserId }));
  const controller = createController();
  const primary = createPrimaryAccountLink(controller, getGlobalLocalStateApi());
  const bindIdentity = createMonitorIdentityLink(controller);
  const readyAccounts: string[] = [];
  // Records each time the state becomes ready, so a superseded switch that still got through would
  // show up as an extra entry.
  primary.state.subscribe(() => {
    const state = primary.state.getValue();
    if (state.status === 'ready') readyAccounts.push(state.sdk.accountId);
  });

  const switches = [sampleEmail, colleagueEmail, sampleEmail];
  // All six calls begin before any start settles. On each link the three switches take generations
  // 1, 2 and 3, so only the third may finish, even though the first was for the same account.
  await Promise.all(switches.flatMap((id) => [primary.bind(id), bindIdentity(id)]));
  // Binding the account that is already ready returns early, so it must not add a second entry.
  await primary.bind(sampleEmail);
  expect(readyAccounts).toEqual([sampleEmail]);
  expect(updateUserId.mock.calls).toEqual([[sampleEmail]]);
});

it('never reports one account with the domain of another', async () => {
  await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
  // Gives each account a domain derived from its ID: `first.second@host` becomes `first.example`.
  // The check needs the two sample addresses to differ before their first dot.
  const getDomain = (accountId: string) => `${accountId.split('.')[0]}.example`;
  const controller = createController({
    getRuntimeStartupData: async (accountId) =>
      (await bridgeStartupDeps.getRuntimeStartupData(accountId)).applyOnOk((data) => {
        const userProfile = { ...data.startupData.userProfile, domain: getDomain(accountId) };
        return { ...data, startupData: { ...data.startupData, userProfile } };
      }),
  });
  const sent: Record<string, string>[] = [];
  // The batch is the third argument of `record`; the pattern skips the two before it. Decoding it
  // yields the events with the fields they were really sent with.
  const recorder = { record: (...[, , batch]: string[]) => sent.push(...decodeBatch(batch ?? '')) };
  Object.assign(globalThis, { Wendrel: recorder });
  const { sendEvent, setCustomDimension, updateUserId } = createOrvikEventSender({
    pid: 'test',
    userType: '101',
    requiredFields: ['uid'],
    env: 'dev',
    debug: false,
    version: '1',
    pageId: 'test',
    logKey: 'test',
  });
  // Connects the page tracker to a real event sender, so that the user ID and the dimension are
  // attached just as they are when batches are built.
  const record = () => sendEvent('event');
  onTestFinished(installTelemetry({ ...noTelemetry, record, setCustomDimension, updateUserId }));

  const bindIdentity = createMonitorIdentityLink(controller);
  for (const accountId of [sampleEmail, colleagueEmail, sampleEmail]) {
    let isBound = false;
    const binding = bindIdentity(accountId).then(() => {
      isBound = true;
    });
    // Records an event on every turn of the event loop while the binding runs, so that events fall
    // between its steps. The timer yields, without which the binding could not advance.
    while (!isBound) {
      pageTracker.record({ logKey: 'event', logType: 'OTHER' });
      await new Promise((resolve) => setTimeout(resolve));
    }
    await binding;
  }
  // Makes the sender hand over the events it still holds in its batch before they are checked.
  dispatchEvent(new Event('pagehide'));
  // Repeated events collapse in the set, so three bindings of two accounts leave two pairs. An
  // event with a mixed pair, or with no domain, adds a member and fails the comparison.
  expect(new Set(sent.map(({ uid, dim5 }) => `${uid} ${dim5}`))).toEqual(
    new Set([sampleEmail, colleagueEmail].map((email) => `${email} ${getDomain(email)}`)),
  );
});

it('tries a primary account again after its start failed, unless it is primary no longer', async () => {
  await connectTestBackend();
  // The first two endpoint requests fail and later ones reach the real dependency. The first bind
  // uses up one failure and the bind after the switch to no account uses up the other, so the last
  // bind succeeds.
  const getAccountEndpoint = vi
    .fn(bridgeStartupDeps.getAccountEndpoint)
    .mockResolvedValueOnce(err({ code: 'BUSY', reason: 'busy' }))
    .mockResolvedValueOnce(err({ code: 'BUSY', reason: 'busy' }));
  const primary = createPrimaryAccountLink(
    createController({ getAccountEndpoint }),
    getGlobalLocalStateApi(),
  );

  await primary.bind(sampleEmail);
  expect(primary.state.getValue()).toMatchObject({ status: 'failed', error: { code: 'BUSY' } });
  // Without a primary account the failure must not linger: the state returns to `none` and no
  // start is tried.
  await primary.bind(undefined);
  expect(primary.state.getValue().status).toBe('none');
  await primary.bind(sampleEmail);
  // The ID is unchanged, which normally ends `bind` at once; only the failed state lets this call
  // through to a new start.
  await primary.bind(sampleEmail);
  expect(primary.state.getValue().status).toBe('ready');
});

it('reports an account whose start throws, and can start it later', async () => {
  await connectTestBackend();
  // Throws once, in the middle of `initAccount`. As that function is async, the throw becomes a
  // rejection, which the controller turns into an err while it forgets the entry. The second
  // request therefore starts afresh.
  const createRequestClient = vi
    .fn(bridgeStartupDeps.createRequestClient)
    .mockImplementationOnce(() => {
      throw new Error('damaged');
    });
  const { requireInstance } = createController({ createRequestClient });
  expect((await requireInstance(sampleEmail)).value).toMatchObject({
    code: 'DESKTOP_REQUEST_STARTUP_INFO_ERROR',
  });
  expect((await requireInstance(sampleEmail)).isOk()).toBe(true);
});
