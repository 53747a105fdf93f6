import { setUpCompose, unwrap } from 'corvane-testing/browser';
import { getReactiveValueUntil } from 'corvane-utils';
import { expect, it } from 'vitest';
import type { ComposeEventReactiveModel } from './ComposeEventReactiveModel.ts';

const eventId = 'safety-committee';

async function attach(composer: ComposeEventReactiveModel, name: string) {
  await composer.appendAttachment(new File([name], name));
  await getReactiveValueUntil(composer, ({ attachments }) =>
    attachments.every(({ status }) => status === 'SUCCESSFUL'),
  );
}

it('saves a file that was appended before init', async () => {
  const { calendarSDK } = (await setUpCompose()).sdk;
  const composer = calendarSDK.getComposeEventRM({ editEvent: { eventId: 'safety-committee' } });
  await composer.appendAttachment(new File(['high water at six'], 'tides.txt'));
  unwrap(await composer.init());
  await getReactiveValueUntil(composer, ({ attachments }) =>
    attachments.every(({ status }) => status === 'SUCCESSFUL'),
  );
  unwrap(await composer.send());
  const saved = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId('safety-committee'));
  const names = saved.attachList.map(({ fileName }) => fileName);
  expect(names.sort()).toEqual(['Agenda.txt', 'tides.txt']);
});

it('keeps the files of an event whose editor ended without warning', async () => {
  const { calendarSDK } = (await setUpCompose()).sdk;
  const composer = calendarSDK.getComposeEventRM({ editEvent: { eventId } });
  unwrap(await composer.init());
  await attach(composer, 'tides.txt');
  await composer.backUp();

  const backupId = composer.composeId;
  const reopened = calendarSDK.getComposeEventRM({ editEvent: { eventId }, backupId });
  unwrap(await reopened.init());
  await getReactiveValueUntil(
    reopened,
    ({ attachments }) =>
      attachments.length === 2 && attachments.every(({ status }) => status === 'SUCCESSFUL'),
  );
  unwrap(await reopened.send());
  const saved = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(eventId));
  const names = saved.attachList.map(({ fileName }) => fileName);
  expect(names.sort()).toEqual(['Agenda.txt', 'tides.txt']);
});

it('follows the files and the online meeting that another device has changed', async () => {
  const { calendarSDK, deps } = (await setUpCompose()).sdk;
  const open = async () => {
    const composer = calendarSDK.getComposeEventRM({ editEvent: { eventId } });
    unwrap(await composer.init());
    return composer;
  };
  const [composer, onPhone] = [await open(), await open()];
  const [agenda] = onPhone.value.attachments;
  onPhone.removeAttachment(agenda?.id ?? '');
  await attach(onPhone, 'minutes.txt');
  const input = unwrap(onPhone.beginOnlineMeetingCreation());
  const meeting = unwrap(await deps.requestClient.request('OnlineMeetingCreate', input));
  onPhone.finishOnlineMeetingCreation(meeting);
  unwrap(await onPhone.send());

  await attach(composer, 'tides.txt');
  unwrap(await composer.send());
  const saved = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(eventId));
  const names = saved.attachList.map(({ fileName }) => fileName);
  expect(names.sort()).toEqual(['minutes.txt', 'tides.txt']);
  expect(saved.onlineMeeting?.value).toEqual(meeting.meta);
});

it.each([
  ['saves a file once', ['Agenda.txt', 'tides.txt']],
  ['leaves out a file that was removed', ['Agenda.txt']],
])('%s after a save whose response was lost', async (_, names) => {
  const { sdk, backend } = await setUpCompose();
  const { calendarSDK } = sdk;
  const composer = calendarSDK.getComposeEventRM({ editEvent: { eventId } });
  unwrap(await composer.init());
  await attach(composer, 'tides.txt');
  const failure = 'gatewayTimeout';
  await backend.control.failNext({ request: 'CalendarSaveCalendarEvent', failure });
  expect((await composer.send()).isErr()).toBe(true);
  for (const { id, filename } of composer.value.attachments) {
    if (!names.includes(filename)) composer.removeAttachment(id);
  }
  unwrap(await composer.send());
  const saved = unwrap(await calendarSDK.fetchCalendarEventDetailByEventId(eventId));
  expect(saved.attachList.map(({ fileName }) => fileName).sort()).toEqual(names);
});
