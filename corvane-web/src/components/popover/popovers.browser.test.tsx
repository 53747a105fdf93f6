import { Input } from 'antd';
import { Dropdown } from 'corvane-component';
import { renderFeature } from 'corvane-testing/feature';
import { createRef, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '../testing/renderInKit.tsx';
import {
  ClickInterceptContainer,
  type ClickInterceptContainerHandle,
} from './ClickInterceptContainer.tsx';
import { WithoutArrowPopover } from './WithoutArrowPopover.tsx';

it('stops every click but the one that the code lets through', async () => {
  const onClick = vi.fn();
  const container = createRef<ClickInterceptContainerHandle>();
  const screen = await renderInKit(
    // biome-ignore lint/a11y: stands for a menu that closes on a click.
    <div onClick={onClick}>
      <ClickInterceptContainer ref={container} style={{ padding: 20 }}>
        <button type="button">Inside</button>
      </ClickInterceptContainer>
    </div>,
  );
  const button = screen.getByRole('button');
  await button.click();
  (button.element().parentElement as HTMLElement).click();
  expect(onClick).not.toHaveBeenCalled();
  container.current?.click();
  await button.click();
  expect(onClick).toHaveBeenCalledTimes(1);
});

it.each([
  ['bottomLeft', undefined],
  ['rightTop', 'own'],
] as const)('sits flush at its anchor, placed %s with class %s', async (placement, ownClass) => {
  const screen = await renderInKit(
    <div style={{ padding: 100 }}>
      <WithoutArrowPopover
        open
        placement={placement}
        overlayClassName={ownClass}
        content={<div data-testid="panel">Ada Moreau</div>}
      >
        {/* Popovers stand on whole pixels, whatever width the machine's typeface gives a word. */}
        <button type="button" style={{ width: 80, height: 24 }}>
          Person
        </button>
      </WithoutArrowPopover>
    </div>,
  );
  const panel = screen.getByTestId('panel');
  await expect.element(panel).toBeVisible();
  await Promise.all(document.getAnimations().map((animation) => animation.finished));
  const overlay = panel.element().closest('.without-arrow-popover-overlay');
  expect(overlay?.classList.contains('own')).toBe(ownClass === 'own');
  const anchor = screen.getByRole('button').element().getBoundingClientRect();
  const { top, left } = panel.element().getBoundingClientRect();
  if (placement === 'bottomLeft') expect(top).toBeCloseTo(anchor.bottom, 0);
  else expect(left).toBeCloseTo(anchor.right, 0);
});

const entries = Array.from({ length: 20 }, (_, index) => `Entry ${index + 1}`);
const items = entries.map((label) => ({ key: label, label }));

it.each([
  [
    'menu',
    <Dropdown key="menu" trigger={['click']} menu={{ items }}>
      <button type="button">Open</button>
    </Dropdown>,
  ],
  [
    'panel',
    <WithoutArrowPopover
      key="panel"
      trigger="click"
      placement="bottomLeft"
      content={entries.map((label) => <p key={label}>{label}</p>)}
    >
      <button type="button">Open</button>
    </WithoutArrowPopover>,
  ],
])('keeps a long %s inside a low window', async (_name, opener) => {
  await renderFeature(<div style={{ padding: '80px 20px' }}>{opener}</div>);
  await page.viewport(640, 300);
  await page.getByRole('button', { name: 'Open' }).click();
  // What reaches over the window's edge can't be scrolled to.
  for (const name of ['Entry 1', 'Entry 20']) {
    const entry = page.getByText(name, { exact: true });
    await expect.element(entry).toBeVisible();
    entry.element().scrollIntoView({ block: 'nearest' });
    await expect
      .poll(() => {
        const { top, bottom } = entry.element().getBoundingClientRect();
        return top >= 0 && bottom <= innerHeight;
      })
      .toBe(true);
  }
});

it.each([
  [
    'button',
    <button key="button" type="button">
      Write a mail
    </button>,
  ],
  // It has the focus before the popover has opened.
  ['textbox', <Input key="textbox" autoFocus aria-label="Write a mail" />],
])(
  'lets the focus in when a key has opened it, and out again, with a %s',
  async (role, content) => {
    const screen = await renderInKit(
      <WithoutArrowPopover trigger="click" destroyOnHidden content={content}>
        <button type="button">Person</button>
      </WithoutArrowPopover>,
    );
    const action = screen.getByRole(role, { name: 'Write a mail' });
    await userEvent.keyboard('{Tab}{Enter}');
    await expect.element(action).toBeVisible();
    await expect.poll(() => document.activeElement?.contains(action.element())).toBe(true);
    if (role === 'button') await userEvent.keyboard('{Tab}');
    await expect.element(action).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(screen.getByRole('button', { name: 'Person' })).toHaveFocus();
  },
);

function NewTag() {
  const [isOpen, setOpen] = useState(false);
  return (
    <WithoutArrowPopover
      trigger="click"
      open={isOpen}
      onOpenChange={setOpen}
      content={<Input autoFocus aria-label="Tag name" />}
    >
      <button type="button">New tag</button>
    </WithoutArrowPopover>
  );
}

it('the keys right after Escape are for the text, not for the popover that fades out', async () => {
  await renderFeature(
    <>
      <textarea aria-label="Note" />
      <NewTag />
    </>,
  );
  const note = page.getByLabelText('Note');
  await note.click();
  await page.getByRole('button', { name: 'New tag' }).click();
  await expect.element(page.getByLabelText('Tag name')).toHaveFocus();
  await userEvent.keyboard('{Escape}Tide');
  await expect.element(note).toHaveValue('Tide');
});
