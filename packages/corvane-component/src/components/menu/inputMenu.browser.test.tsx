/*
 * Drives the menus in a real browser with mouse, keyboard and input method, and judges them by
 * focus, field values, visible entries and calls of `onOpenChange`. One helper renders a trigger
 * with text below it, and the other goes on to open the menu and click into its panel's field.
 * Calls are compared as a whole list, so a second close fails a test just as a missing one does.
 */
import { tokens } from 'corvane-design-tokens';
import { holdFrames } from 'corvane-testing/device';
import { expect, it, onTestFinished, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import { Dropdown } from '../dropdown/Dropdown.tsx';
import {
  CorVaneInputDropdown,
  CorVaneInputMenu,
  CorVaneInputMenuPanel,
  type CorVaneMenuProps,
} from './index.ts';

const panel = {
  type: 'group',
  key: 'panel',
  label: (
    <CorVaneInputMenuPanel>
      <input aria-label="Name" />
    </CorVaneInputMenuPanel>
  ),
} as const;

const items: CorVaneMenuProps['items'] = [
  { key: 'rename', label: 'Rename' },
  { key: 'tag', label: 'Tag', children: [{ key: 'red', label: 'Red' }] },
  {
    key: 'new',
    label: 'New tag',
    children: [panel],
  },
];

/**
 * The text below the trigger gives the tests a place outside the menu to point at and click.
 */
async function renderMenu(shown = items) {
  const onOpenChange = vi.fn();
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <CorVaneInputDropdown
        autoFocus
        menu={{ items: shown }}
        trigger={['click']}
        onOpenChange={onOpenChange}
      >
        <button type="button">More</button>
      </CorVaneInputDropdown>
      <p style={{ marginTop: 300 }}>Elsewhere</p>
    </KitThemeProvider>,
  );
  const trigger = screen.getByRole('button');
  // Locators search anew at each use, so the field can be named here before the menu has opened.
  return { screen, trigger, name: screen.getByRole('textbox'), onOpenChange };
}

/**
 * The click on the field matters beyond its focus: its press makes the panel the active one, which
 * changes how the dropdown closes.
 */
async function openPanel() {
  const menu = await renderMenu();
  await menu.trigger.click();
  await menu.screen.getByText('New tag').hover();
  await menu.name.click();
  return menu;
}

it('stays as it is while a user types in it', async () => {
  const { screen, name, onOpenChange } = await openPanel();
  // A menu would take ArrowDown and Home to move between entries. Here Home must put the caret
  // before "Taxes", so that "My " lands in front.
  await userEvent.keyboard('Taxes{ArrowDown}{Home}My ');
  await expect.element(name).toHaveValue('My Taxes');
  await screen.getByText('Tag', { exact: true }).hover();
  await screen.getByText('Elsewhere').hover();
  // A submenu opens and closes some time after the pointer moves, so an earlier look would find
  // nothing changed in any case.
  await new Promise((resolve) => setTimeout(resolve, 300));
  await expect.element(name).toBeVisible();
  await expect.element(screen.getByText('Red')).not.toBeInTheDocument();
  expect(onOpenChange.mock.calls).toEqual([[true]]);
});

it('leaves the focus to the field that a quick user is in', async () => {
  const { trigger, name } = await renderMenu([{ key: 'rename', label: 'Rename' }, panel]);
  // The menu's own focusing comes some frames after it opens. Holding the frames until the field
  // has been clicked puts that step last, where it could steal the focus.
  const catchUp = holdFrames();
  await trigger.click();
  await name.click();
  catchUp();
  await userEvent.keyboard('Taxes');
  await expect.element(name).toHaveValue('Taxes');
});

it('never moves its entries, which a quick click would miss', async () => {
  const animations: string[] = [];
  const note = ({ animationName }: AnimationEvent) => animations.push(animationName);
  // Animation events bubble, so this hears those of popups wherever they are attached.
  document.addEventListener('animationstart', note);
  onTestFinished(() => document.removeEventListener('animationstart', note));
  const { screen, trigger } = await renderMenu();
  await trigger.click();
  await screen.getByText('Tag', { exact: true }).hover();
  // A click waits until its target stands still.
  await screen.getByText('Red').click();
  // The click above would succeed even with an animation, only later, hence the separate record.
  expect(animations).toEqual([]);
});

// The two ways take different paths: a left click closes through the `click` listener after a
// timeout, whereas a right click fires no `click` and must be caught at `mousedown`.
it.each([
  ['a click elsewhere', (text: { click: () => Promise<void> }) => text.click()],
  [
    'a right click elsewhere',
    (text: { click: (options: { button: 'right' }) => Promise<void> }) =>
      text.click({ button: 'right' }),
  ],
])('closes at %s', async (_, act) => {
  const { screen, name, onOpenChange } = await openPanel();
  await act(screen.getByText('Elsewhere'));
  await expect.element(name).not.toBeInTheDocument();
  expect(onOpenChange.mock.calls).toEqual([[true], [false]]);
});

it('closes once at its trigger, and refocuses it at Escape, but not while composing', async () => {
  const { screen, trigger, name, onOpenChange } = await openPanel();
  // The dropdown ignores the control library's wish to close while a panel is active, and its own
  // timeout closes it after the trigger's toggle. Closing sooner would let that toggle open the
  // menu again.
  await trigger.click();
  await expect.element(name).not.toBeInTheDocument();
  expect(onOpenChange.mock.calls).toEqual([[true], [false]]);

  await trigger.click();
  await screen.getByText('New tag').hover();
  await name.click();
  // Leaves a composition unfinished, so that the next Escape belongs to the input method and not
  // to the menu.
  await cdp().send('Input.imeSetComposition', { text: '税', selectionStart: 1, selectionEnd: 1 });
  await userEvent.keyboard('{Escape}');
  await expect.element(name).toBeVisible();
  // Commits the text and ends the composition, after which Escape counts for the menu.
  await cdp().send('Input.insertText', { text: '税' });
  await userEvent.keyboard('{Escape}');
  await expect.element(name).not.toBeInTheDocument();
  await expect.element(trigger).toHaveFocus();
});

it('is used with the focus alone, and closes once when something is chosen', async () => {
  const { screen, name, trigger, onOpenChange } = await renderMenu();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(screen.getByRole('menuitem', { name: 'Rename' })).toHaveFocus();
  // From the first entry the focus wraps round to the last, which holds the panel.
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(screen.getByRole('menuitem', { name: /^New tag/ })).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(name).toBeVisible();
  // Tab goes from the entry to the panel of the submenu it has opened. Typing then activates the
  // panel without any press of the mouse.
  await userEvent.keyboard('{Tab}Taxes');
  await expect.element(name).toHaveValue('Taxes');
  await userEvent.keyboard('{Escape}');
  await expect.element(trigger).toHaveFocus();

  // Drops the calls of the first round, so that the list below covers just one opening and one
  // choice.
  onOpenChange.mockClear();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('menuitem', { name: 'Rename' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(trigger).toHaveFocus();
  // Both the menu and the control library ask to close after a choice, but the owner may hear of
  // it only once.
  expect(onOpenChange.mock.calls).toEqual([[true], [false]]);
});

// With no dropdown around there is no context, so the wanted keys reach the owner unchanged and
// the menu opens its submenus by itself.
it('is a plain menu outside a dropdown', async () => {
  const onOpenChange = vi.fn();
  const onClick = vi.fn();
  const screen = await render(
    <CorVaneInputMenu items={items} onOpenChange={onOpenChange} onClick={onClick} />,
  );
  await screen.getByText('Tag', { exact: true }).hover();
  await screen.getByText('Red').click();
  expect(onOpenChange).toHaveBeenCalledWith(['tag']);
  expect(onClick).toHaveBeenCalledOnce();
});

it.each([
  ['a plain dropdown', Dropdown],
  ['a dropdown with input panels', CorVaneInputDropdown],
] as const)('%s shows all of a long submenu', async (_, Host) => {
  // Nearly fills the window: a height of 800 gives 25 - 1 = 24 entries. As the trigger sits
  // halfway down, the submenu must shift upwards to fit.
  const names = Array.from({ length: Math.floor(innerHeight / 32) - 1 }, (_, index) => `${index}`);
  const languages = names.map((name) => ({ key: name, label: name }));
  const menu = { items: [{ key: 'translate', label: 'Translate', children: languages }] };
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <Host trigger={['click']} menu={menu}>
        <button type="button" style={{ marginTop: innerHeight / 2 }}>
          More
        </button>
      </Host>
    </KitThemeProvider>,
  );
  await screen.getByRole('button').click();
  await screen.getByText('Translate').hover();
  // If the first and the last entry are wholly in view, so are those between them.
  for (const name of [names[0], names.at(-1)]) {
    const entry = screen.getByRole('menuitem', { name, exact: true });
    await expect.element(entry).toBeInViewport({ ratio: 1 });
  }
});

it('breaks no line of the text to which an entry leads that is chosen by Enter', async () => {
  // Filled by the ref below and read only when the entry is chosen, by which time the field
  // exists.
  let text: HTMLTextAreaElement | null = null;
  const menu = { items: [{ key: 'insert', label: 'Insert' }], onClick: () => text?.focus() };
  const screen = await render(
    <KitThemeProvider tokens={tokens}>
      <Dropdown menu={menu} trigger={['click']}>
        <button type="button">More</button>
      </Dropdown>
      <textarea
        ref={(element) => {
          text = element;
        }}
      />
    </KitThemeProvider>,
  );
  await screen.getByRole('button').click();
  await expect.element(screen.getByRole('menuitem')).toHaveFocus();
  // The choice moves the focus while Enter is still being handled. Were its default action left to
  // run, the text would be a line break followed by "a".
  await userEvent.keyboard('{Enter}a');
  await expect.element(screen.getByRole('textbox')).toHaveValue('a');
});
