import type { BasicError } from 'corvane-err-utils';
import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import type { CalendarNotifyEvent } from 'corvane-request-routes';
import { ReactiveModel } from 'corvane-utils';
import * as z from 'zod/mini';
import { checkResponse } from '../base/checkResponse.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';

export interface CalendarNotifyEventListValue {
  /** Includes reminders that are not due yet. */
  calendarEvents: readonly CalendarNotifyEvent[];
  isLoading: boolean;
  error?: BasicError;
}

type Deps = Pick<SdkDeps, 'requestClient' | 'globalEventBus' | 'getUserSettingField'>;

/** The service lists only the near future, so the list ages even when no event changes. */
const refreshIntervalMs = 15 * 60_000;
const retryIntervalMs = 30_000;

const responseSchema = z.object({
  dataList: z.array(z.object({ id: z.string(), start: z.number(), end: z.number() })),
});

/** The events whose reminders have not been cleared. */
export class CalendarNotifyEventListReactiveModel extends ReactiveModel<CalendarNotifyEventListValue> {
  private readonly deps: Deps;
  private readonly unsubscribe: () => void;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private version = 0;

  constructor(deps: Deps) {
    super({ initValue: { calendarEvents: [], isLoading: true } });
    this.deps = deps;
    this.unsubscribe = deps.globalEventBus.on('CalendarEventUpdate', (update) => {
      const gone = new Set([
        ...(update.suspendEventId ?? []),
        ...(update.clearNotifyEventIds ?? []),
        ...(update.deleteEventIds ?? []),
      ]);
      const calendarEvents = this.value.calendarEvents.filter(({ id }) => !gone.has(id));
      this.setValue({ ...this.value, calendarEvents });
      void this.reload();
    });
    void this.reload();
  }

  override deactivate(): void {
    this.version++;
    clearTimeout(this.timer);
    this.unsubscribe();
  }

  async reload(): Promise<void> {
    const version = ++this.version;
    clearTimeout(this.timer);
    // Reading the settings fails once the account is released.
    const storageOwner = await this.deps.getUserSettingField('email').catch(() => undefined);
    if (!storageOwner) return;
    const response = await this.deps.requestClient.request('CalendarGetNotifyList', {
      storageOwner,
      storageType: QueryMimeItemsStorageTypes.Calendar,
    });
    if (version !== this.version) return;
    const result = checkResponse('CalendarGetNotifyList', response, responseSchema);
    const delayMs = result.isOk() ? refreshIntervalMs : retryIntervalMs;
    this.timer = setTimeout(() => void this.reload(), delayMs);
    this.setValue(
      result.isOk()
        ? { calendarEvents: result.value.dataList, isLoading: false }
        : { ...this.value, isLoading: false, error: result.value },
    );
  }
}
