import { err, ok } from 'corvane-err-utils';
import { startTestSdk, unwrap, whenLoaded } from 'corvane-testing/node';
import { expect, it, onTestFinished, vi } from 'vitest';
import { CalendarNotifyEventListReactiveModel } from '../calendar/CalendarNotifyEventListReactiveModel.ts';

it('counts quarantined mail again when the service reports a change', async () => {
  const { sdk, email, service, stop } = await startTestSdk();
  onTestFinished(stop);
  const model = sdk.noticeSDK.getQuarantineAccountsRM();
  await whenLoaded(model);
  const countOwn = () => model.value.accounts.find((each) => each.email === email)?.mailNumber;

  service.control.setNotices({ email, quarantinedMails: 7 });
  sdk.eventBus.emit('QuarantineMailListUpdate', {});
  await expect.poll(countOwn).toBe(7);

  service.control.setNotices({ email, managedQuarantines: [] });
  sdk.eventBus.emit('QuarantineAuthorizedListUpdate', {});
  await expect.poll(() => model.value.accounts.length).toBe(1);
});

it('repeats a failed load of the reminders soon', async () => {
  const { sdk, interceptNext, stop } = await startTestSdk();
  onTestFinished(stop);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const event = { id: 'watch', start: 1, end: 2 };
  interceptNext('CalendarGetNotifyList', async () => err({ code: 'offline', reason: '' }));
  const model = new CalendarNotifyEventListReactiveModel(sdk.deps);
  onTestFinished(() => model.deactivate());
  await vi.waitUntil(() => model.value.error);

  interceptNext('CalendarGetNotifyList', async () => ok({ dataList: [event] }));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(model.value).toEqual({ calendarEvents: [event], isLoading: false });
});

it('keeps a reminder dismissed when the response to snoozing it got lost', async () => {
  await using test = await startTestSdk();
  const { noticeSDK } = test.sdk;
  const model = new CalendarNotifyEventListReactiveModel(test.sdk.deps);
  onTestFinished(() => model.deactivate());
  await whenLoaded(model);
  const eventIds = model.value.calendarEvents.map(({ id }) => id);
  const [eventId = ''] = eventIds;
  expect(eventIds.length).toBeGreaterThan(1);
  test.service.control.failNext({ request: 'CalendarNotifySuspendList', failure: 'badGateway' });
  const changes = [
    noticeSDK.suspendCalendarNotify({ eventId, suspendTime: 300 }),
    noticeSDK.clearCalendarNotify({ eventIds }),
  ];
  for (const change of await Promise.all(changes)) unwrap(change);
  await model.reload();
  expect(model.value.calendarEvents.map(({ id }) => id)).not.toContain(eventId);
});
