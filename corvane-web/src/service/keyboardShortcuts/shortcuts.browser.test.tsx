import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  type AppCommand,
  createKeybinding,
  createShortcutContext,
  getDesktopShortcutsKeybinding,
  ShortcutsProvider,
} from './index.ts';

async function setUp(command: AppCommand) {
  const context = createShortcutContext('Control');
  const handler = vi.fn();
  const unregister = context.shortcutsController.commands.registerCommand(command, handler);
  const screen = await render(
    <ShortcutsProvider value={context} keybindings={getDesktopShortcutsKeybinding(context)}>
      <button type="button">Row</button>
      <input aria-label="Search" />
    </ShortcutsProvider>,
  );
  await screen.getByRole('button').click();
  return { ...context.shortcutsController, screen, handler, unregister };
}

it('starts a compose with Ctrl+N only while the mail tab has the focus', async () => {
  const { context, handler } = await setUp('StartCompose');
  await userEvent.keyboard('{Control>}n{/Control}');
  expect(handler).not.toHaveBeenCalled();
  context.updateContext('mailTabFocus', true);
  await userEvent.keyboard('n{Control>}{Alt>}n{/Alt}n{/Control}');
  expect(handler).toHaveBeenCalledOnce();
});

it('repeats a held arrow key, but leaves it to text fields', async () => {
  const { context, handler, screen } = await setUp('MailListGoToNextItem');
  context.updateContext('mailListFocus', true);
  await userEvent.keyboard('{ArrowDown>3/}');
  await screen.getByRole('textbox').click();
  await userEvent.keyboard('{ArrowDown}');
  expect(handler).toHaveBeenCalledTimes(3);
});

it('sends once for a held Ctrl+Enter, and unregisters each registration separately', async () => {
  const { commands, handler, unregister } = await setUp('SendMail');
  commands.registerCommand('SendMail', handler);
  unregister();
  unregister();
  await userEvent.keyboard('{Control>}{Enter>3/}{/Control}');
  expect(handler).toHaveBeenCalledOnce();
});

it('selects the text of a field with Ctrl+A, but not the labels around it', async () => {
  const { screen } = await setUp('SendMail');
  await userEvent.keyboard('{Control>}a{/Control}');
  expect(getSelection()?.toString()).toBe('');
  await screen.getByRole('textbox').fill('quay');
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await expect.element(screen.getByRole('textbox')).toHaveValue('');
});

it('refuses a duplicate binding', async () => {
  const { shortcuts } = await setUp('SendMail');
  const keybinding = createKeybinding('Enter', { primary: 'Control' });
  expect(shortcuts.registerKeybindingInfo({ command: 'SendMail', keybinding }).value).toMatchObject(
    {
      code: 'SHORTCUTS_REGISTER_DUPLICATE_INFO',
    },
  );
});

it.each([
  ['Control', 'Ctrl+Shift+F'],
  ['Meta', '⇧⌘F'],
] as const)('writes a binding with %s as %s', (primary, text) => {
  const { convertKeyboardShortcutToReadable: format } = createShortcutContext(primary);
  expect(format(createKeybinding('KeyF', { primary, shiftKey: true }))).toBe(text);
});
