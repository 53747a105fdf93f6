import { setUpCompose, unwrap } from 'corvane-testing/browser';
import { getReactiveValueUntil } from 'corvane-utils';
import { expect, it } from 'vitest';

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
