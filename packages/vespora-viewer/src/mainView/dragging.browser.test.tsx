import { mouse, pointIn } from 'corvane-testing/device';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  all,
  boxesOf,
  event,
  monthCell,
  movable,
  renderViewer,
  timePoint,
} from '../testing/renderViewer.tsx';

const week = { viewMode: 'week' } as const;
const grip = (direction: string) => pointIn(all(`[data-direction="${direction}"]`)[0]);

/** Each segment as "week: columns". */
const segments = (selector: string) =>
  all(`${selector} .vsg-row-segment`).map((segment) => {
    const row = all('.vsg-date-row').findIndex((candidate) => candidate.contains(segment));
    return `${row}: ${segment.style.gridColumn}`;
  });
const previewSegments = () => segments('.vsg-addons-dnd-drag-row');
const previewLabels = () => all('.vsg-event-label').map((label) => label.textContent);
const previewGone = () => expect.poll(() => all('[inert]')).toEqual([]);

it.each([
  {
    name: 'moves by the day that is held',
    from: () => pointIn(boxesOf('Fair')[0], 0.75),
    path: () => [monthCell(4, 0)],
    preview: ['3: 7 / span 1', '4: 1 / span 1'],
    result: '03-27 00:00 to 03-29 00:00',
  },
  {
    name: 'is stretched over two weeks',
    from: () => grip('RIGHT'),
    path: () => [monthCell(4, 1)],
    preview: ['2: 3 / span 5', '3: 1 / span 7', '4: 1 / span 2'],
    result: '03-16 00:00 to 03-30 00:00',
  },
  {
    name: 'is stretched into a later week and back',
    from: () => grip('RIGHT'),
    path: () => [monthCell(4, 1), monthCell(3, 6)],
    preview: ['2: 3 / span 5', '3: 1 / span 7'],
    result: '03-16 00:00 to 03-28 00:00',
  },
  {
    name: 'is stretched upwards by its start',
    from: () => grip('LEFT'),
    path: () => [monthCell(0, 5)],
    preview: ['0: 6 / span 2', '1: 1 / span 7', '2: 1 / span 4'],
    result: '03-05 00:00 to 03-18 00:00',
  },
  {
    name: 'keeps one day when its end is pulled above its start',
    from: () => grip('RIGHT'),
    path: () => [monthCell(1, 5)],
    preview: ['2: 3 / span 1'],
    result: '03-16 00:00 to 03-17 00:00',
  },
])('an all-day event $name, and lands on its preview', async ({ from, path, preview, result }) => {
  const { updates, selections } = await renderViewer({
    events: () => [event('Fair', '03-16', '03-18', movable)],
  });
  const release = await mouse.hold(from(), ...path());
  await expect.poll(previewSegments).toEqual(preview);
  await release();
  await previewGone();
  expect(updates).toEqual([`${result} all day`]);
  await expect.poll(() => segments('.vsg-row-content')).toEqual(preview);
  expect([selections, all('[role="dialog"]')]).toEqual([[], []]);
});

it('keeps the time of day of an event that is moved across a clock change', async () => {
  const { updates } = await renderViewer({
    events: () => [event('Call', '03-11 09:00', '03-11 10:00', movable)],
  });
  await mouse.drag(pointIn(boxesOf('Call')[0]), monthCell(3, 4));
  await expect.poll(() => updates).toEqual(['03-25 09:00 to 03-25 10:00']);
});

it.each([
  {
    name: 'moves to another day and time',
    from: () => timePoint(4, 13.5),
    to: () => timePoint(5, 15.25),
    label: '14:45 — 16:45',
    result: '03-12 14:45 to 03-12 16:45',
  },
  {
    name: 'is stretched',
    from: () => grip('DOWN'),
    to: () => timePoint(5, 16.5),
    label: '13:00 — 16:30',
    result: '03-11 13:00 to 03-11 16:30',
  },
  {
    name: 'shrinks to half an hour from the top',
    from: () => grip('UP'),
    to: () => timePoint(4, 17),
    label: '14:30 — 15:00',
    result: '03-11 14:30 to 03-11 15:00',
  },
  {
    name: 'shrinks to half an hour from the bottom',
    from: () => grip('DOWN'),
    to: () => timePoint(4, 11),
    label: '13:00 — 13:30',
    result: '03-11 13:00 to 03-11 13:30',
  },
])('a timed event $name, and lands on its preview', async ({ from, to, label, result }) => {
  const { updates } = await renderViewer({
    root: week,
    events: () => [event('Review', '03-11 13:00', '03-11 15:00', movable)],
  });
  const release = await mouse.hold(from(), to());
  await expect.poll(previewLabels).toEqual([label]);
  await release();
  await expect.poll(() => updates).toEqual([result]);
});

it('turns a timed event into an all-day one and back', async () => {
  const { updates } = await renderViewer({
    root: week,
    events: () => [event('Review', '03-11 13:00', '03-11 15:00', movable)],
  });
  await mouse.drag(timePoint(4, 14), pointIn(all('.vsg-day-bg')[5]));
  await expect.poll(() => segments('.vsg-row-content')).toEqual(['0: 6 / span 1']);
  await mouse.drag(pointIn(boxesOf('Review')[0]), timePoint(6, 12));
  await expect
    .poll(() => updates)
    .toEqual(['03-12 00:00 to 03-13 00:00 all day', '03-13 12:00 to 03-13 13:00']);
});

it('leaves an event in place after a drop in the past, Escape, or without interaction', async () => {
  const { updates } = await renderViewer({
    events: () => [
      event('Fair', '03-16', '03-17', movable),
      event('Fixed', '03-23', '03-24', { ...movable, interaction: false }),
    ],
  });
  await mouse.drag(pointIn(boxesOf('Fair')[0]), monthCell(0, 2));
  await previewGone();

  const releaseCancelled = await mouse.hold(pointIn(boxesOf('Fair')[0]), monthCell(4, 2));
  await userEvent.keyboard('{Escape}');
  await previewGone();
  await releaseCancelled();

  const release = await mouse.hold(pointIn(boxesOf('Fixed')[0]), monthCell(4, 4));
  await expect.poll(previewSegments).toEqual(['3: 3 / span 1']);
  await release();
  await previewGone();
  expect([updates, segments('.vsg-row-content')]).toEqual([[], ['2: 3 / span 1', '3: 3 / span 1']]);

  await page.getByRole('button', { name: 'Fair' }).click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
});

it('leaves the focus on an event that is moved to another day', async () => {
  const { updates } = await renderViewer({
    root: week,
    events: () => [
      event('Review', '03-11 13:00', '03-11 15:00', movable),
      event('Lunch', '03-11 16:00', '03-11 17:00', movable),
    ],
  });
  await mouse.drag(timePoint(4, 13.5), timePoint(5, 15.25));
  await expect.poll(() => updates).toHaveLength(1);
  await expect.element(page.getByRole('button', { name: 'Review' })).toHaveFocus();
});
