/*
 * Exercises the path from a key press to a command in a real browser: the provider's listener, the
 * bindings, the focus flags and the registered handlers. Cases built on setUp use a small page
 * with a button and a text field, while those built on renderMainWindow check what the user sees
 * in the whole window. Where the timing of a key matters, pressAtOnce dispatches the event
 * synchronously instead of using the real keyboard.
 */
import { renderMainWindow } from 'corvane-testing/feature';
import { type ReactNode, useLayoutEffect } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  type AppCommand,
  createKeybinding,
  createShortcutContext,
  getDesktopShortcutsKeybinding,
  ShortcutsProvider,
  useCommand,
  useFocusContext,
} from './index.ts';

/** Real keys come too late to show what happens between two steps of the page. */
const pressAtOnce = (key: string, modifiers: KeyboardEventInit = {}) =>
  (document.activeElement ?? document.body).dispatchEvent(
    new KeyboardEvent('keydown', {
      key,
      code: key.length === 1 ? `Key${key.toUpperCase()}` : key,
      ...modifiers,
      bubbles: true,
      cancelable: true,
    }),
  );

/**
 * Registers the handler directly with the controller, without a component, and sets no focus flag,
 * so a test of a command with `when` must set the flag itself. The click puts the focus on the
 * button, outside the text field, where plain keys would be ignored.
 */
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
  // Plain N lacks Ctrl and Ctrl+Alt+N has a modifier too many, so only the last of the three
  // presses counts.
  await userEvent.keyboard('n{Control>}{Alt>}n{/Alt}n{/Control}');
  expect(handler).toHaveBeenCalledOnce();
});

it('runs the command of a key that comes right after the view has rendered', async () => {
  const context = createShortcutContext('Control');
  const handler = vi.fn();
  function View() {
    useCommand('SendMail', handler);
    return null;
  }
  // React runs the layout effects of children before those of their parent, so this key is pressed
  // as soon as the provider and View are set up. Registration in a passive effect could come too
  // late for it.
  function Window({ children }: { children: ReactNode }) {
    useLayoutEffect(() => void pressAtOnce('Enter', { ctrlKey: true }), []);
    return children;
  }
  await render(
    <Window>
      <ShortcutsProvider value={context} keybindings={getDesktopShortcutsKeybinding(context)}>
        <View />
      </ShortcutsProvider>
    </Window>,
  );
  expect(handler).toHaveBeenCalledOnce();
});

it('starts a mail for a key that comes right after the click on the mail tab', async () => {
  const { tabController } = await renderMainWindow({ url: '/calendar' });
  const countMails = () =>
    tabController.tabInfos.filter(({ moduleType }) => moduleType === 'compose').length;
  tabController.focus('mail:main');
  pressAtOnce('n', { ctrlKey: true });
  // With the calendar in front, the second press must add nothing, so the count stays at 1.
  tabController.focus('calendar:calendar-main');
  pressAtOnce('n', { ctrlKey: true });
  await expect.poll(countMails).toBe(1);
  await expect
    .element(page.getByRole('tab', { name: 'New mail' }))
    .toHaveAttribute('aria-selected', 'true');
  // As while that mail is being sent.
  pressAtOnce('n', { ctrlKey: true });
  await expect.poll(countMails).toBe(2);
});

it.each([
  ['menu', undefined],
  ['submenu with a text field', 'Move to'],
])('closes an open %s, which would stay above the new mail', async (_name, entry) => {
  await renderMainWindow();
  await page.getByRole('cell').first().click({ button: 'right' });
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toBeVisible();
  // The submenu's field must have the focus before the keys are pressed, to show that Ctrl+N works
  // from inside a text field in a menu.
  if (entry) {
    await page.getByRole('menuitem', { name: entry }).click();
    await expect.poll(() => document.activeElement?.ariaLabel).toBe('Search folders');
  }
  await userEvent.keyboard('{Control>}n{/Control}quay@harbour.example;');
  await expect.element(page.getByRole('gridcell', { name: /^quay/ })).toBeVisible();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
});

it('knows where the focus is after another element with the same flag is gone', async () => {
  const value = createShortcutContext('Control');
  const { context } = value.shortcutsController;
  const List = ({ name }: { name: string }) => (
    <button type="button" {...useFocusContext('mailListFocus')}>
      {name}
    </button>
  );
  const show = (...names: string[]) => (
    <ShortcutsProvider value={value} keybindings={[]}>
      {names.map((name) => (
        <List key={name} name={name} />
      ))}
    </ShortcutsProvider>
  );
  const screen = await render(show('Mail', 'Search'));
  await screen.getByText('Mail').click();
  // Search never had the focus, so its removal leaves the flag alone; removing Mail, which has it,
  // clears the flag.
  await screen.rerender(show('Mail'));
  expect(context.testContext('mailListFocus')).toBe(true);
  await screen.rerender(show());
  expect(context.testContext('mailListFocus')).toBe(false);
});

it('repeats a held arrow key, but leaves it to text fields', async () => {
  const { context, handler, screen } = await setUp('MailListGoToNextItem');
  context.updateContext('mailListFocus', true);
  // One press and two repeats give 3 calls; the later press in the text field adds none, although
  // the flag is still true.
  await userEvent.keyboard('{ArrowDown>3/}');
  await screen.getByRole('textbox').click();
  await userEvent.keyboard('{ArrowDown}');
  expect(handler).toHaveBeenCalledTimes(3);
});

it('sends once for a held Ctrl+Enter, and unregisters each registration separately', async () => {
  const { commands, handler, unregister } = await setUp('SendMail');
  // The same handler is now registered twice. Calling the first unregister function twice must
  // leave the second registration, which runs for the first of the three key events only.
  commands.registerCommand('SendMail', handler);
  unregister();
  unregister();
  await userEvent.keyboard('{Control>}{Enter>3/}{/Control}');
  expect(handler).toHaveBeenCalledOnce();
});

it('selects the text of a field with Ctrl+A, but not the labels around it', async () => {
  const { screen } = await setUp('SendMail');
  // The focus is on the button, so the browser's select-all is prevented.
  await userEvent.keyboard('{Control>}a{/Control}');
  expect(getSelection()?.toString()).toBe('');
  await screen.getByRole('textbox').fill('quay');
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await expect.element(screen.getByRole('textbox')).toHaveValue('');
});

it('refuses a duplicate binding', async () => {
  const { shortcuts } = await setUp('SendMail');
  // Rendering has already registered an equal binding; a new object with the same values is still
  // a duplicate.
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
