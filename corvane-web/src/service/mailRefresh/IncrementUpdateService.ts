import { NumericBoolean } from 'corvane-interface';
import type { RequestClient } from 'corvane-request-routes';
import type { MmsIncrementGenerator } from './mmsIncrement.ts';
import { type RefreshEvent, toCalendarEvents, toTimerRefreshEvents } from './refreshEvents.ts';

const firstRetryWindowMs = 5000;
const longestRetryWindowMs = 120_000;

export interface RefreshResult {
  /** The interval that the service wants until the next refresh, in milliseconds. */
  nextRefreshTime?: number;
  /** Present after a failure: milliseconds until a refresh may start again. */
  retryAfterMs?: number;
}

interface Dependencies {
  requestClient: RequestClient;
  mmsIncrementGenerator: MmsIncrementGenerator;
  onReceiveEvent(event: RefreshEvent): void;
}

/** Fetches what changed since the last refresh and turns it into events. */
export class IncrementUpdateService {
  readonly #dependencies: Dependencies;
  #initialized = false;
  #incrementId?: number;
  #statusIncrementId?: number;
  #calendarIncrementId?: number;
  #retryWindowMs = 0;
  #retryAt = 0;
  #pendingRefresh?: Promise<RefreshResult>;

  constructor(dependencies: Dependencies) {
    this.#dependencies = dependencies;
  }

  /** Concurrent triggers share one request, and all share the cool-down after a failure. */
  triggerRefresh(): Promise<RefreshResult> {
    if (!this.#initialized) {
      this.#initialized = true;
      // The first step only moves the calendar cursor to the present.
      void this.#dependencies.mmsIncrementGenerator.next();
    }
    if (this.#pendingRefresh) return this.#pendingRefresh;
    const retryAfterMs = this.#retryAt - Date.now();
    if (retryAfterMs > 0) return Promise.resolve({ retryAfterMs });
    this.#pendingRefresh = this.#doRefresh().finally(() => {
      this.#pendingRefresh = undefined;
    });
    return this.#pendingRefresh;
  }

  async #doRefresh(): Promise<RefreshResult> {
    const { requestClient, mmsIncrementGenerator, onReceiveEvent } = this.#dependencies;
    const incrementId = this.#incrementId;
    const statusIncrementId = this.#statusIncrementId;
    const calendarIncrementId = this.#calendarIncrementId;
    const response = await requestClient.request('NavigateGetTimerRefreshData', {
      reset: incrementId === undefined ? NumericBoolean.True : NumericBoolean.False,
      incrementId,
      statusIncrementId,
      calendarIncrementId,
    });
    if (response.isErr()) return this.#coolDown();
    const data = response.value;
    this.#incrementId = data.incrementId ?? incrementId;
    this.#statusIncrementId = data.statusIncrementId ?? statusIncrementId;
    this.#calendarIncrementId = data.calendarIncrementId ?? calendarIncrementId;
    for (const event of toTimerRefreshEvents(data)) onReceiveEvent(event);

    const { value: increment } = await mmsIncrementGenerator.next();
    if (increment.isErr()) return this.#coolDown();
    for (const event of toCalendarEvents(increment.value.calendar)) onReceiveEvent(event);

    this.#retryWindowMs = 0;
    return { nextRefreshTime: data.nextRefreshTime };
  }

  /** The jitter keeps all clients from returning to a recovering service at once. */
  #coolDown(): RefreshResult {
    this.#retryWindowMs = Math.min(
      this.#retryWindowMs * 2 || firstRetryWindowMs,
      longestRetryWindowMs,
    );
    const retryAfterMs = Math.floor((this.#retryWindowMs * (1 + Math.random())) / 2);
    this.#retryAt = Date.now() + retryAfterMs;
    return { retryAfterMs };
  }
}
