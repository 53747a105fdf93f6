import { findAccessibilityFaults, renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { CalendarFolderNavigation } from '../folders/CalendarFolderNavigation.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });

const toCalendar = (...uids: string[]) =>
  [
    'BEGIN:VCALENDAR',
    ...uids.flatMap((uid) => [
      `BEGIN:VEVENT\r\nUID:${uid}\r\nSUMMARY:Imported ${uid}`,
      'DTSTART:20310303T090000Z\r\nDTEND:20310303T100000Z\r\nEND:VEVENT',
    ]),
    'END:VCALENDAR',
  ].join('\r\n');

function drop(...files: File[]) {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  const event = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true });
  page
    .getByText(/^Drag an iCalendar/)
    .element()
    .dispatchEvent(event);
}

it('reports the outcome of each import, and ignores a drop of another kind of file', async () => {
  const { sdk } = await renderFeature(<CalendarFolderNavigation />);
  const cases = [
    [toCalendar('one'), 'The events have been imported.'],
    [toCalendar('two', 'three'), /You'll get a mail/],
    ['BEGIN:VCALENDAR\r\nbroken', /couldn't be imported.*This is not a complete iCalendar file/],
    [toCalendar(), /couldn't be imported.*no event to import/],
  ] as const;
  for (const [content, outcome] of cases) {
    await button('Import events').click();
    await expect.element(button('Import')).toBeDisabled();
    drop(new File([content], 'notes.txt'), new File([content], 'second.ics'));
    drop(new File([content], 'events.ics'));
    await expect.element(page.getByText('events.ics')).toBeVisible();
    await button('Import').click();
    await expect.element(page.getByText(outcome)).toBeVisible();
    expect(await findAccessibilityFaults(page.getByRole('dialog').element())).toEqual([]);
    await button('Done').click();
  }
  const imported = await sdk.calendarSDK.fetchCalendarEventDetailByEventId('one');
  expect(imported.value).toMatchObject({ subject: 'Imported one', folderId: '1' });
});

it('tells the outcome of an import whose dialog was closed', async () => {
  const { backend } = await renderFeature(<CalendarFolderNavigation />);
  const request = 'CalendarImportCalendar';
  const endings = ['The events have been imported.', /couldn't be imported/];
  for (const ending of endings) {
    await backend.control.hold({ request });
    await button('Import events').click();
    drop(new File([toCalendar('one')], 'events.ics'));
    await button('Import').click();
    await button('Cancel').click();
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
    await backend.control.release({ request });
    await expect.element(page.getByText(ending)).toBeVisible();
    await backend.control.failNext({ request, failure: { status: 500 } });
  }
});
