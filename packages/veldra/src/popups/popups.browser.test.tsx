/*
 * Runs the popups in a browser, since they depend on hovering, layout and bubbling events. The
 * component tests find a tooltip by its role and an overlay by its test id, then wait with
 * `expect.element` or `expect.poll`, because either may appear, move or go some time after the
 * input. The last two tests call the geometry and device functions directly, with numbers small
 * enough to work out by hand.
 */
import { expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { alginArrow, OFFSET_ARROW, OFFSET_POPOVER } from './alginArrow.ts';
import { Dropdown } from './Dropdown.tsx';
import { detectDevice } from './device.ts';
import { elementContain, getOffset } from './elements.ts';
import { Tooltip } from './Tooltip.tsx';
import { useClickOuterRef } from './useClickOuterRef.ts';

/**
 * A locator looks its element up anew at each use, so one constant serves all the tests.
 */
const tooltip = page.getByRole('tooltip');

it('shows only the tooltip of the trigger where the pointer stays', async () => {
  const seen: string[] = [];
  // Notes each change of the tooltip's text, including one too short for a polling check to catch.
  const observer = new MutationObserver(() => {
    const text = document.querySelector('[role="tooltip"]')?.textContent;
    if (text && text !== seen.at(-1)) seen.push(text);
  });
  observer.observe(document.body, { childList: true, subtree: true, characterData: true });
  const onMouseEnter = vi.fn();
  // Left edges in pixels, far enough apart for the pointer to leave one button before it enters
  // the next.
  const places: Record<string, number> = { First: 0, Second: 80, Third: 160 };
  const Triggers = ({ names, title = 'Third' }: { names: readonly string[]; title?: string }) =>
    names.map((name) => (
      <Tooltip key={name} title={name === 'Third' ? title : name}>
        <button
          type="button"
          style={{ position: 'absolute', left: places[name], top: 80 }}
          onMouseEnter={onMouseEnter}
        >
          {name}
        </button>
      </Tooltip>
    ));
  const { rerender } = await render(<Triggers names={['First', 'Second', 'Third']} />);
  for (const name of ['First', 'Second', 'Third']) {
    await page.getByRole('button', { name }).hover();
    // There is no wait on the first two, so the pointer moves on at once.
    if (name !== 'Third') continue;
    await expect.element(tooltip).toHaveTextContent('Third');
  }
  // The tooltip must leave its child's own `onMouseEnter` working: three buttons, three calls.
  expect(onMouseEnter).toHaveBeenCalledTimes(3);
  expect(seen.at(-1)).toBe('Third');

  // The pointer stays on Third, so the new title has to reach a tooltip that is already open.
  await rerender(<Triggers names={['Second', 'Third']} title="Changed" />);
  await expect.element(tooltip).toHaveTextContent('Changed');
  // Third is unmounted under the pointer, so the unmounting itself has to close the tooltip.
  await rerender(<Triggers names={['Second']} />);
  await expect.element(tooltip).not.toBeInTheDocument();
  observer.disconnect();
});

it('leaves the child of an empty tooltip as it is', async () => {
  const child = <button type="button">Plain</button>;
  await render(<Tooltip title="">{child}</Tooltip>);
  await page.getByRole('button').hover();
  await expect.element(tooltip).not.toBeInTheDocument();
});

it('opens a dropdown at its trigger, or at a place of the page', async () => {
  const props = { overlay: <div>Overlay</div>, testid: 'overlay' };
  const trigger = (
    <button type="button" style={{ position: 'absolute', left: 40, top: 30, height: 20 }}>
      Open
    </button>
  );
  const { rerender } = await render(
    <Dropdown {...props} trigger="click">
      {trigger}
    </Dropdown>,
  );
  await page.getByRole('button').click();
  const overlay = page.getByTestId('overlay');
  await expect.element(overlay).toBeVisible();
  // Measured again at each poll, as the overlay may be visible before it has reached its place.
  const getPlace = () => {
    const { left, top } = overlay.element().getBoundingClientRect();
    return [left, top];
  };
  // The left edges meet at 40. The top is the trigger's 30, plus its height of 20, plus the gap of
  // 4 that the bottom placements have.
  await expect.poll(getPlace).toEqual([40, 54]);
  await userEvent.keyboard('{Escape}');
  await expect.element(overlay).not.toBeInTheDocument();

  await rerender(
    <Dropdown {...props} visible pageX={100} pageY={80} placement="rightTop">
      {trigger}
    </Dropdown>,
  );
  // The point (100, 80) stands in for the trigger, and `rightTop` adds 4 to the right and nothing
  // downwards.
  await expect.poll(getPlace).toEqual([104, 80]);
});

it('reports presses outside an element while it is on', async () => {
  const onPress = vi.fn();
  function Box({ on }: { on?: boolean }) {
    const ref = useClickOuterRef(({ target }) => onPress((target as Element).textContent), on);
    return (
      <>
        <div
          ref={(element) => {
            ref.current = element;
          }}
        >
          <button type="button">Inside</button>
        </div>
        <button type="button">Outside</button>
      </>
    );
  }
  // `on` is undefined here, so the hook's default of true applies.
  const { rerender } = await render(<Box />);
  await page.getByText('Inside').click();
  await page.getByText('Outside').click();
  await rerender(<Box on={false} />);
  await page.getByText('Outside').click();
  // One call only: the press inside is left out, and the second one outside comes after the
  // listener was removed.
  expect(onPress.mock.calls).toEqual([['Outside']]);
});

test('places elements and arrows', async () => {
  const { container } = await render(
    <div style={{ position: 'absolute', left: 10, top: 20 }}>
      <div style={{ position: 'absolute', left: 1, top: 2 }} />
    </div>,
  );
  const outer = container.firstElementChild as HTMLElement;
  const inner = outer.firstElementChild as HTMLElement;
  // Both elements are positioned, so the inner one is measured from the outer: 10 + 1 and 20 + 2.
  expect(getOffset(inner)).toEqual({ left: 11, top: 22 });
  expect([elementContain(outer, inner), elementContain(inner, inner)]).toEqual([true, true]);
  expect([elementContain(inner, outer), elementContain(null, inner)]).toEqual([false, false]);

  // 20 - 12 = 8 pixels of shift that the arrow doesn't follow. The result for -7 must be 0 and not
  // -0, which `toEqual` tells apart.
  const slack = OFFSET_POPOVER - OFFSET_ARROW;
  expect(alginArrow(slack, -slack + 1)).toEqual([0, 0]);
  // Beyond the slack only the excess counts, with its sign: 12 + 13 - 20 = 5, and 12 + 11 - 20 = 3
  // turns into -3.
  expect(alginArrow(slack + 5, -slack - 3)).toEqual([5, -3]);
});

test('tells devices by their user agent', () => {
  const phone = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_1 like Mac OS X)';
  expect(detectDevice(phone)).toEqual({ isMobile: true, isIOS: true });
  expect(detectDevice('Mozilla/5.0 (X11; Linux x86_64)')).toEqual({
    isMobile: false,
    isIOS: false,
  });
});
