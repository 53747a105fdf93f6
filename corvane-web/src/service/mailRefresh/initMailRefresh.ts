/*
 * Keeps two loops going over one shared `refresh`: a countdown that refreshes at intervals, and a
 * long poll that passes on the pushed events and then refreshes. Events from both go through
 * `route`, which holds back mail changes if the scope excludes them. A timer refresh may also
 * change `pushTimeout`, which the next poll sends to the server. One abort signal is shared by the
 * polling, the `online` listener and the refresher.
 */
import { type EventBus, PushEventName } from 'corvane-core-sdk/events';
import type { AccessTokenManager } from 'corvane-httpclient';
import {
  calculateServerAbilityValues,
  createCountDown,
  ExponentialBackOff,
  ServerVersionAbilityConfig,
} from 'corvane-utils';
import { createRefresher, DefaultHTTPPushTimeout, type RefreshOptions } from './createRefresher.ts';
import {
  createHttpPushV2,
  type PushRound,
  type SubscribeApiLog,
  waitNextHTTPPush,
} from './longPoll.ts';
import {
  getEventSubscriptions,
  isMailIncrementEvent,
  type RefreshEvent,
  toPushEvents,
} from './refreshEvents.ts';

/**
 * The wait between timer refreshes when the last result named no `retryAfterMs`. The first timer
 * refresh comes after `pushTimeout` instead.
 */
const refreshIntervalMs = 120_000;
/** A poll that comes back empty sooner was not held, and repeating it at once would spin. */
const shortestHeldPollMs = 1000;

export interface MailRefreshOptions extends RefreshOptions {
  apiOrigin: string;
  globalEventBus: Pick<EventBus, 'emit' | 'on'>;
  globalConfigSDK: { getFeaturesRM(): { value: { features: Readonly<Record<string, unknown>> } } };
  accessTokenManager: AccessTokenManager;
  logSubscribeApi?: (record: SubscribeApiLog) => void;
  /** "calendar-and-auxiliary" leaves mail changes to the main process. Defaults to "all". */
  refreshScope?: 'all' | 'calendar-and-auxiliary';
}

/** Keeps an account's models current by timer and long poll. Returns a function that stops it. */
export function initMailRefresh(options: MailRefreshOptions): () => void {
  const { globalEventBus, globalConfigSDK, refreshScope = 'all' } = options;
  const lifecycle = new AbortController();
  const { signal } = lifecycle;
  const countDown = createCountDown();
  const refresh = createRefresher(options, route, signal);
  let pushTimeout = DefaultHTTPPushTimeout;

  function route(event: RefreshEvent): void {
    if (refreshScope === 'all' || !isMailIncrementEvent(event)) {
      globalEventBus.emit(event.eventName, event.payload);
    } else if ('refreshSignatures' in event.payload && event.payload.refreshSignatures === true) {
      // Passes on the flag alone: `{ updatedStableIds: ['2'], refreshSignatures: true }` goes out
      // as `{ refreshSignatures: true }`.
      globalEventBus.emit(PushEventName.MailIncrementUpdate, { refreshSignatures: true });
    }
  }

  async function refreshOnTimer(): Promise<void> {
    const result = await refresh();
    // Without a result the countdown is not started again, so the timer loop ends here.
    if (!result) return;
    pushTimeout = result.nextRefreshTime ?? pushTimeout;
    countDown.start(result.retryAfterMs ?? refreshIntervalMs, refreshOnTimer);
  }

  async function refreshNow(): Promise<void> {
    const result = await refresh();
    // A refresh outside the timer touches the countdown only when a retry time is given.
    if (result?.retryAfterMs !== undefined) countDown.start(result.retryAfterMs, refreshOnTimer);
  }

  async function pollUntilStopped(): Promise<void> {
    const waitForPush = choosePush(options);
    const backOff = new ExponentialBackOff({ baseTimeFactor: 1000, maxIntervalTime: 60_000 });
    await refreshNow();
    while (!signal.aborted) {
      const startedAt = Date.now();
      // Subscriptions and timeout are read anew for each round, so a changed feature or
      // `pushTimeout` counts from the next poll on.
      const pushed = await waitForPush({
        eventSubscriptions: getEventSubscriptions(globalConfigSDK.getFeaturesRM().value.features),
        timeout: pushTimeout,
        signal,
      });
      // Stopping may be what ended the poll; its outcome must then neither be routed nor start a
      // back-off.
      if (signal.aborted) return;
      if (pushed.isOk() && pushed.value.events.length > 0) {
        backOff.reset();
        for (const event of toPushEvents(pushed.value.events)) route(event);
        // Not awaited, so that the next poll starts while the refresh is still running. It also
        // covers pushed names for which `toPushEvents` has no event.
        void refreshNow();
      } else if (pushed.isOk() && Date.now() - startedAt >= shortestHeldPollMs) {
        // An empty reply after 30 s is an ordinary timeout and ends up here; one after 200 ms, or
        // an error after any time, backs off below.
        backOff.reset();
      } else {
        await backOff.waitBackOff(signal);
      }
    }
  }

  // The folders' new-mail dots come with a refresh, and must not wait for the timer.
  const unsubscribe = globalEventBus.on(PushEventName.MailIncrementUpdate, ({ newStableIds }) => {
    const hasNewMail = Object.values(newStableIds ?? {}).some((mails) => mails.length > 0);
    // With scope "all", `route` itself emits this event with new mails, and reacting to it would
    // refresh in a circle. In the other scope it emits just the signature flag.
    if (hasNewMail && refreshScope !== 'all') void refreshNow();
  });

  // Neither may what changed during a sleep or an outage.
  window.addEventListener('online', refreshNow, { signal });

  countDown.start(pushTimeout, refreshOnTimer);
  void pollUntilStopped();
  return () => {
    lifecycle.abort();
    unsubscribe();
    countDown.stop();
  };
}

/**
 * Picks the poll by the server's version: newer servers get the access token, older ones the
 * session key and the account in the URL.
 */
function choosePush(options: MailRefreshOptions) {
  const { apiOrigin, globalData, logSubscribeApi } = options;
  const { serviceVersion, pollUrlPath, browserSessionKey } = globalData.environment;
  const { v2HttpPush } = calculateServerAbilityValues({
    version: String(serviceVersion),
    serverVersionAbilityConfig: ServerVersionAbilityConfig,
  });
  if (v2HttpPush) return createHttpPushV2(options).waitNextHTTPPush;
  return (round: PushRound) =>
    waitNextHTTPPush({
      ...round,
      pollingUrl: new URL(String(pollUrlPath), apiOrigin).href,
      appName: 'corvane_webmail',
      sessionId: String(browserSessionKey),
      account: String(globalData.userProfile.email),
      logSubscribeApi,
    });
}
