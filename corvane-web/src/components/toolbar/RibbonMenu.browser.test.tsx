import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderInKit } from '../testing/renderInKit.tsx';
import { RibbonMenu } from './RibbonMenu.tsx';

const forward = vi.fn();
const reply = vi.fn();
const icon = <svg aria-hidden width="16" height="16" />;
const groups = [
  {
    key: 'answer',
    items: [
      { key: 'reply', title: 'Reply', icon, onClick: reply, disabledTooltip: 'No sender' },
      { key: 'reply-all', title: 'Reply to all', icon, onClick: reply },
    ],
  },
  { key: 'pass on', items: [{ key: 'forward', title: 'Forward', icon, onClick: forward }] },
];

async function renderToolbar() {
  const screen = await renderInKit(
    <div data-testid="room" style={{ width: 600 }}>
      <RibbonMenu groups={groups} />
    </div>,
  );
  const room = screen.getByTestId('room').element() as HTMLElement;
  const buttons = () => [...room.querySelectorAll('button')];
  return {
    screen,
    buttons,
    resize: async (width: number) => {
      room.style.width = `${width}px`;
      await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    },
    /** The titles that take room, in their order. */
    titles: () =>
      buttons()
        .filter(
          ({ lastElementChild: title }) => title && getComputedStyle(title).maxWidth !== '0px',
        )
        .map((button) => button.textContent),
  };
}

it('folds its titles away one by one as it gets narrow, and brings them back', async () => {
  const { resize, titles, buttons, screen } = await renderToolbar();
  const seen: string[] = [];
  const room = screen.getByTestId('room').element();
  const step = async (width: number) => {
    await resize(width);
    const last = buttons().at(-1)?.getBoundingClientRect().right ?? 0;
    expect(last).toBeLessThanOrEqual(room.getBoundingClientRect().right + 1);
    const now = titles().join();
    if (now !== seen.at(-1)) seen.push(now);
  };
  for (let width = 400; width >= 110; width -= 10) await step(width);
  const narrowing = ['Reply,Reply to all,Forward', 'Reply,Reply to all', 'Reply', ''];
  expect(seen).toEqual(narrowing);
  seen.length = 0;
  for (let width = 110; width <= 400; width += 10) await step(width);
  expect(seen).toEqual(narrowing.toReversed());
});

it('keeps every action within reach: in a menu, and with the reason why one is off', async () => {
  const { resize, buttons, screen } = await renderToolbar();
  await userEvent.keyboard('{Tab}{Enter}');
  expect(reply).not.toHaveBeenCalled();
  await expect.element(screen.getByRole('tooltip')).toHaveTextContent('No sender');

  await resize(70);
  expect(buttons()).toHaveLength(2);
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(screen.getByRole('menuitem', { name: 'Reply to all' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(screen.getByRole('menuitem', { name: 'Forward' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(forward).toHaveBeenCalledTimes(1);
});
