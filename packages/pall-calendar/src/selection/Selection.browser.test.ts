/*
 * Drives a real `Selection` with mouse input over a 200 by 200 pixel area in the page's top left
 * corner and compares the names of the emitted events, in order, with the expected ones.
 */
import { mouse } from 'corvane-testing/device';
import { expect, it, onTestFinished } from 'vitest';
import { Selection } from './Selection.ts';

function setUp({ vetoes = false } = {}) {
  const area = document.body.appendChild(document.createElement('div'));
  area.style.cssText = 'position: fixed; inset: 0 auto auto 0; width: 200px; height: 200px';
  const engine = new Selection(() => area);
  onTestFinished(() => {
    engine.teardown();
    area.remove();
  });
  const seen: string[] = [];
  const names = ['beforeSelect', 'selectStart', 'selecting', 'select', 'click', 'reset'] as const;
  // `push` returns the new length, which is never 0, so each handler returns true, or false when
  // `vetoes` is set.
  for (const name of names) engine.on({ [name]: () => seen.push(name) && !vetoes });
  return { area, engine, seen };
}

const at = (x: number) => ({ x, y: 50 });

// The move to 53 stays within the click tolerance, so it starts the gesture without a `selecting`.
// The one to 260 leaves the area but still counts.
it.each([
  { path: [], events: 'beforeSelect click' },
  { path: [53], events: 'beforeSelect selectStart click' },
  { path: [53, 80, 260], events: 'beforeSelect selectStart selecting selecting select' },
])('turns a press at 50 and moves to $path into $events', async ({ path, events }) => {
  const { seen } = setUp();
  await mouse.drag(at(50), ...path.map(at));
  expect(seen.join(' ')).toBe(events);
});

it('reports nothing after a veto, outside its area, or after teardown', async () => {
  const { engine, seen } = setUp({ vetoes: true });
  await mouse.drag(at(50), at(100));
  await mouse.drag(at(250), at(100));
  engine.teardown();
  await mouse.drag(at(50), at(100));
  expect(seen).toEqual(['beforeSelect']);
});

it('counts an element as selected only during the gesture', async () => {
  const { area, engine } = setUp();
  const release = await mouse.hold(at(50), at(100));
  expect(engine.isSelected(area)).toBe(true);
  await release();
  expect(engine.isSelected(area)).toBe(false);
});
