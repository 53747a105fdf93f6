/*
 * Checks where the card appears, how often it is measured and when it must not open. The first
 * test hovers with the real pointer and then sends a burst of synthetic moves within one frame.
 * The second replaces the timers, so that the opening delay can be run out at once.
 */
import { tokens } from 'corvane-design-tokens';
import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import { FollowMousePopover } from './FollowMousePopover.tsx';

const renderRow = (menu?: ReactNode) =>
  render(
    <KitThemeProvider tokens={tokens}>
      <FollowMousePopover content="A summary">
        <p style={{ margin: 0 }}>Quarterly figures</p>
      </FollowMousePopover>
      <button type="button">Elsewhere</button>
      {menu}
    </KitThemeProvider>,
  );

/**
 * Frame callbacks run in the order in which they were requested, so one that the component asked
 * for earlier has run when this resolves.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

it('opens over its child, follows the pointer once a frame and closes', async () => {
  const screen = await renderRow();
  const row = screen.getByText('Quarterly figures');
  const card = screen.getByRole('tooltip');
  await userEvent.hover(row, { position: { x: 40, y: 5 } });
  await expect.element(card).toHaveTextContent('A summary');
  const element = card.element() as HTMLElement;
  const { left, bottom } = row.element().getBoundingClientRect();
  // The pointer is 40px into the row, and the card starts there, 4px below the row.
  expect(element.getBoundingClientRect().left).toBeCloseTo(left + 40, 0);
  expect(element.getBoundingClientRect().top).toBeCloseTo(bottom + 4, 0);

  // Lets a frame that the hover may have requested pass before measurements are counted.
  await nextFrame();
  const measure = vi.spyOn(element, 'getBoundingClientRect');
  // Forty moves, from 60 to 99, share one pending frame, which reads only the last position: one
  // measurement, and a left of 99px.
  for (let x = 60; x < 100; x += 1) {
    const moved = new MouseEvent('mousemove', { bubbles: true, clientX: x, clientY: 5 });
    row.element().dispatchEvent(moved);
  }
  await nextFrame();
  expect(measure).toHaveBeenCalledTimes(1);
  expect(element.style.left).toBe('99px');

  await userEvent.hover(screen.getByRole('button'));
  await expect.element(card).not.toBeInTheDocument();
});

it('stays closed if the pointer only crosses its child, also on its way from the page itself', async () => {
  // Animation frames stay real, or nextFrame would never resolve.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // The portal shows nothing, but has React listen on the body as well, which makes it report the
  // entry from there twice.
  const closedMenu = createPortal(null, document.body);
  const screen = await renderRow(closedMenu);
  await userEvent.hover(document.body, { position: { x: 200, y: 300 } });
  await userEvent.hover(screen.getByText('Quarterly figures'));
  await userEvent.hover(screen.getByRole('button'));
  vi.runAllTimers();
  await nextFrame();
  expect(screen.getByRole('tooltip').query()).toBeNull();
});
