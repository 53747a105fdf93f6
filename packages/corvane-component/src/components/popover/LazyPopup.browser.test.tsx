/*
 * Checks that a control whose popup mounts only on first use behaves as if the popup had been
 * there all along. The first test takes a menu through script clicks, real clicks and keys; the
 * second takes two neighbouring tooltips through hover and focus. In both, the event that mounts
 * the popup must also open it.
 */
import { tokens } from 'corvane-design-tokens';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import { LazyDropdown } from '../dropdown/LazyDropdown.tsx';
import { CorVaneTooltip } from '../tooltip/CorVaneTooltip.tsx';
import { LazyPopup } from './LazyPopup.tsx';

it('opens a menu on the first click, whoever clicks, and closes it on the next', async () => {
  const onClick = vi.fn();
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <LazyDropdown menu={() => ({ items: [{ key: 'sort', label: 'Sort' }] })}>
        {/* Some controls pass on a property that they haven't been given. */}
        <button type="button" className="own" aria-expanded={undefined} onClick={onClick}>
          View
        </button>
      </LazyDropdown>
    </KitThemeProvider>,
  );
  const button = screen.getByRole('button', { name: 'View' });
  const element = button.element() as HTMLElement;
  const item = screen.getByRole('menuitem', { name: 'Sort' });
  // A click from script brings no hover, press or focus with it, so the click event alone has to
  // open the menu.
  element.click();
  await expect.element(item).toBeVisible();
  await expect.element(button).toHaveAttribute('aria-expanded', 'true');
  // The popup mounts beside the control and not around it, so the element stays the same one, and
  // its own class is kept next to the library's.
  expect(button.element()).toBe(element);
  expect([...element.classList]).toEqual(expect.arrayContaining(['own', 'ant-dropdown-open']));

  await button.click();
  await expect.element(item).not.toBeInTheDocument();
  await expect.element(button).toHaveAttribute('aria-expanded', 'false');
  // Each click reaches the control's own handler once, although the popup's anchor is handed the
  // event as well.
  expect(onClick).toHaveBeenCalledTimes(2);

  element.focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(item).toBeVisible();
  // Either the menu itself or one of its entries may have the focus; both roles start with "menu".
  await expect.poll(() => document.activeElement?.role).toMatch(/^menu/);
  await userEvent.keyboard('{Escape}');
  await expect.element(button).toHaveFocus();
});

it('shows a tooltip on the first hover, and on the first focus by keyboard', async () => {
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      {['Save', 'Send'].map((name) => (
        <LazyPopup
          key={name}
          opensOn="hover"
          renderPopup={(anchor) => <CorVaneTooltip title={`${name}s it`}>{anchor}</CorVaneTooltip>}
        >
          <button type="button">{name}</button>
        </LazyPopup>
      ))}
    </KitThemeProvider>,
  );
  const save = screen.getByRole('button', { name: 'Save' });
  const send = screen.getByRole('button', { name: 'Send' });
  await save.hover();
  await expect.element(save).toHaveAccessibleDescription('Saves it');
  await send.hover();
  await expect.element(save).not.toHaveAccessibleDescription();

  // This takes the pointer off Send and puts the focus on Save, so after Tab only the focus can
  // bring up the description of Send.
  await save.click();
  await userEvent.keyboard('{Tab}');
  await expect.element(send).toHaveAccessibleDescription('Sends it');
});
