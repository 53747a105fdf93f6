/*
 * Runs one keyboard scenario against three kinds of menu, each given as a name, the key that opens
 * it and a function that renders it. The scenario opens the menu once to learn where an entry
 * appears, closes it, leaves the pointer at that spot and opens the menu again underneath. The
 * focus then shows whether the pointer or the keyboard decides which entry is current.
 */
import { tokens } from 'corvane-design-tokens';
import { mouse, pointIn } from 'corvane-testing/device';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import { Dropdown } from '../dropdown/Dropdown.tsx';
import {
  ContextMenuHost,
  CorVaneInputDropdown,
  CorVaneMenuItem,
  type CorVaneMenuProps,
  openContextMenu,
} from './index.ts';

const labels = ['Reply', 'Forward', 'Move', 'Delete'];
/** Without an animation, so that the entries stay where they appear. */
const dropdownProps = { trigger: ['click' as const], autoFocus: true, transitionName: '' };

it.each([
  [
    'dropdown',
    '{Enter}',
    (menu: CorVaneMenuProps) => (
      <Dropdown {...dropdownProps} menu={menu}>
        <button type="button">More</button>
      </Dropdown>
    ),
  ],
  [
    'dropdown with input panels',
    '{Enter}',
    (menu: CorVaneMenuProps) => (
      <CorVaneInputDropdown {...dropdownProps} menu={menu}>
        <button type="button">More</button>
      </CorVaneInputDropdown>
    ),
  ],
  [
    'context menu',
    '{ContextMenu}',
    ({ onClick }: CorVaneMenuProps) => {
      // The label serves as the key here too, so the shared click handler gets 'Move' from this
      // menu as from the others.
      const items = labels.map((label) => (
        <CorVaneMenuItem key={label} title={label} onClick={onClick} />
      ));
      return (
        <>
          <button type="button" onContextMenu={(event) => openContextMenu(event, { items })}>
            More
          </button>
          <ContextMenuHost />
        </>
      );
    },
  ],
])('a %s that opens by keyboard ignores the pointer until it moves', async (_, key, renderMenu) => {
  const onClick = vi.fn();
  const items = labels.map((label) => ({ key: label, label }));
  await render(
    <KitThemeProvider tokens={tokens}>
      {renderMenu({ items, onClick: ({ key }) => onClick(key) })}
    </KitThemeProvider>,
  );
  const trigger = page.getByRole('button');
  const entry = (name: string) => page.getByRole('menuitem', { name });
  // The key goes to whatever has the focus, so after an Escape this has to wait until the trigger
  // has it back.
  const open = async () => {
    await expect.element(trigger).toHaveFocus();
    await userEvent.keyboard(key);
    await expect.element(entry('Reply')).toHaveFocus();
  };
  (trigger.element() as HTMLElement).focus();
  await open();
  // Measured while the menu is open, since the point is needed once the entry is gone.
  const point = pointIn(entry('Move').element());
  await userEvent.keyboard('{Escape}');
  await mouse.move(point, { button: 'none' });

  await open();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(entry('Forward')).toHaveFocus();
  // One pixel aside and back is a real movement that ends where it began. It makes Move current,
  // so the next ArrowDown reaches Delete; from Forward it would only reach Move.
  for (const x of [point.x + 1, point.x]) await mouse.move({ ...point, x }, { button: 'none' });
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(entry('Delete')).toHaveFocus();
  await userEvent.keyboard('{Escape}');

  await open();
  await mouse.click(point);
  expect(onClick.mock.calls).toEqual([['Move']]);
  await expect.element(trigger).toHaveFocus();
});
