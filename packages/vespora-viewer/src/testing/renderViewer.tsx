import { KitThemeProvider } from 'corvane-component';
import { type TokenSet, tokens } from 'corvane-design-tokens';
import { pointIn, setDeviceClock } from 'corvane-testing/device';
import { createRef } from 'react';
import { expect, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  CalendarMainView,
  type CalendarMainViewProps,
  CalendarNavList,
  CalendarToolbar,
  type CalendarViewerHandle,
  CalendarViewerRoot,
  type CalendarViewerRootProps,
  type EventInstance,
  type EventUpdate,
  type InjectApi,
  MiniCalendarNav,
  type SlotSelection,
} from '../index.ts';
import { mockInjectApiFactory, sampleEvent } from '../sample/mockInjectApiFactory.ts';
import { kitDate } from '../time/kitDate.ts';

/** A local time of 2027, such as "03-10 09:30". A day alone means its midnight. */
export function at(text: string): Date {
  const [day, time = '00:00'] = text.split(' ');
  return new Date(`2027-${day}T${time}`);
}

export const rangeText = ({ start, end }: { start: Date; end: Date }) =>
  [start, end].map((time) => kitDate(time).format('MM-DD HH:mm')).join(' to ');

/** An event whose id is its title; it lasts all day if its start names no time. */
export function event(title: string, start: string, end: string, fields?: Partial<EventInstance>) {
  const allDay = !start.includes(':');
  return sampleEvent({ id: title, title, start: at(start), end: at(end), allDay, ...fields });
}

export const movable = { draggable: true, resizeable: true, interaction: true };

export const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
export const boxesOf = (id: string) =>
  all(`[data-event-id="${id}"]`)
    .filter((cell) => !cell.closest('[inert]'))
    .flatMap((cell) => cell.closest<HTMLElement>('.vsg-event, .schedule-row') ?? []);

/** A point in the lower part of a month cell, by its position in the grid. */
export const monthCell = (week: number, weekday: number) =>
  pointIn(all('.vsg-day-bg')[week * 7 + weekday], 0.5, 0.95);

/** A point just after a time of day in a column. */
export const timePoint = (weekday: number, hours: number) =>
  pointIn(all('.vsg-day-column')[weekday], 0.5, (hours + 0.05) / 24);

interface ViewerOptions {
  /** Called once the device's time zone is set. */
  events?(): EventInstance[];
  api?: Partial<InjectApi['events']>;
  root?: Partial<CalendarViewerRootProps>;
  /** The day that it opens on; today by default. */
  day?: string;
  view?: CalendarMainViewProps;
  theme?: TokenSet;
}

/** The whole viewer in New York on Wednesday 10 March 2027, four days before the clocks change. */
export async function renderViewer(options: ViewerOptions = {}) {
  await page.viewport(1280, 720);
  await setDeviceClock('America/New_York', '2027-03-10T11:20');
  let events = options.events?.() ?? [];
  const sample = mockInjectApiFactory();
  const list = vi.fn<InjectApi['events']['list']>(async ({ start, end }) =>
    events.filter((item) => +item.start <= end && +item.end >= start),
  );
  const update = vi.fn(async () => undefined);
  const injectApi: InjectApi = {
    ...sample,
    calendars: { list: { ...sample.calendars.list, update } },
    events: { list, ...options.api },
  };
  const handle = createRef<CalendarViewerHandle>();
  const selections: string[] = [];
  const updates: string[] = [];

  function onSelectSlot(slot: SlotSelection) {
    selections.push(`${slot.action} ${rangeText(slot)}${slot.isAllDay ? ' all day' : ''}`);
  }
  function onUpdateEventInstance({ eventInstance, updateData }: EventUpdate) {
    updates.push(`${rangeText(updateData)}${updateData.allDay ? ' all day' : ''}`);
    events = events.map((item) => (item === eventInstance ? { ...item, ...updateData } : item));
    void handle.current?.reload();
  }

  await render(
    <KitThemeProvider tokens={options.theme ?? tokens}>
      <CalendarViewerRoot
        ref={handle}
        injectApi={injectApi}
        language="en_US"
        style={{ display: 'flex', height: '100vh' }}
        defaultDate={options.day ? at(options.day) : undefined}
        {...options.root}
      >
        <div style={{ flex: 'none', width: 208, padding: 12 }}>
          <MiniCalendarNav />
          <CalendarNavList />
        </div>
        <div style={{ display: 'flex', flex: 1, flexDirection: 'column' }}>
          <CalendarToolbar />
          <CalendarMainView
            onSelectSlot={onSelectSlot}
            onUpdateEventInstance={onUpdateEventInstance}
            {...options.view}
          />
        </div>
      </CalendarViewerRoot>
    </KitThemeProvider>,
  );
  await expect.element(page.getByRole('checkbox', { name: 'Harbour crew' })).toBeVisible();
  await document.fonts.ready;
  return { handle, list, update, selections, updates };
}
