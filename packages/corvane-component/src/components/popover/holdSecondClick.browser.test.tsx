/*
 * Checks what the second click of a double click may do when the first has changed what lies under
 * the pointer. Apart from opening the menus, the tests click at a measured point and not on an
 * element, so a later click meets whatever is there by then. A clickCount of 2 marks a click as
 * the second half of a double click, while a plain repeat stands for a slow one. The cases cover
 * menus that close, rows that go or move, views that open in front, and a button that changes
 * between press and release.
 */
import { tokens } from 'corvane-design-tokens';
import { mouse, pointIn } from 'corvane-testing/device';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import { Dropdown } from '../dropdown/Dropdown.tsx';
import { ContextMenuHost, CorVaneMenuItem, openContextMenu } from '../menu/index.ts';

// One button carries both menus: a left click opens the dropdown and a right click the context
// menu, whose only entry has the same name and handler.
it.each(['left', 'right'] as const)(
  'a menu opened by a %s click takes the whole double click that closes it',
  async (button) => {
    const onChoose = vi.fn();
    const onPage = vi.fn();
    const report = ({ type }: { type: string }) => onPage(type);
    await render(
      <KitThemeProvider tokens={tokens}>
        <Dropdown
          trigger={['click']}
          menu={{ items: [{ key: 'a', label: 'Archive' }], onClick: onChoose }}
        >
          <button
            type="button"
            onContextMenu={(event) =>
              openContextMenu(event, {
                items: <CorVaneMenuItem key="a" title="Archive" onClick={onChoose} />,
              })
            }
          >
            More
          </button>
        </Dropdown>
        <button
          type="button"
          style={{ display: 'block', width: 400, height: 300 }}
          onMouseDown={report}
          onClick={report}
          onDoubleClick={report}
        >
          Mail
        </button>
        <ContextMenuHost />
      </KitThemeProvider>,
    );
    await page.getByRole('button', { name: 'More' }).click({ button });
    const entry = page.getByRole('menuitem', { name: 'Archive' });
    await expect.element(entry).toBeVisible();
    const point = pointIn(entry.element());
    await mouse.click(point);
    // The closing menu may still cover the point for a while. The second click says something
    // about the page only once the big button is what lies there.
    await vi.waitFor(() =>
      expect(document.elementFromPoint(point.x, point.y)).toHaveTextContent('Mail'),
    );
    await mouse.click(point, { clickCount: 2 });
    expect(onChoose).toHaveBeenCalledOnce();
    expect(onPage).not.toHaveBeenCalled();

    // A new double click on the same spot arrives whole and in the usual order, so nothing is held
    // back beyond the one that closed the menu.
    await mouse.doubleClick(point);
    expect(onPage.mock.calls.flat()).toEqual([
      'mousedown',
      'click',
      'mousedown',
      'click',
      'dblclick',
    ]);
  },
);

/**
 * Removing a row moves the next one up, so a second click at the same point meets another row's
 * button.
 */
function List() {
  const [names, setNames] = useState(['Ann', 'Bob', 'Eve', 'Ida', 'Kai', 'Mei']);
  return names.map((name) => (
    <li key={name}>
      <button
        type="button"
        aria-label="Remove"
        onClick={() => setNames(names.filter((other) => other !== name))}
      >
        {name}
      </button>
    </li>
  ));
}

const buttons = page.getByRole('button');
/**
 * The buttons share the accessible name "Remove", so only their text tells the rows apart.
 */
const getNames = () => buttons.elements().map(({ textContent }) => textContent);

// The first click removes Ann and brings Bob under the pointer. In a plain list the second click
// is dropped and Bob stays; in a tablist it counts, and Bob goes too.
it.each([
  { role: undefined, left: 'Bob, Eve, Ida, Kai, Mei' },
  { role: 'tablist', left: 'Eve, Ida, Kai, Mei' },
] as const)(
  'a double click on a button that goes with its row, in a $role: $left',
  async (step) => {
    await render(
      <KitThemeProvider tokens={tokens}>
        <div role={step.role}>
          <List />
        </div>
      </KitThemeProvider>,
    );
    await mouse.doubleClick(pointIn(buttons.first().element()));
    await expect.poll(getNames).toEqual(step.left.split(', '));
  },
);

/**
 * Fills the window, so it lies under the pointer wherever the clicked button was.
 */
const cover = { position: 'fixed', inset: 0 } as const;

/** What opens takes the focus, as everywhere. */
function Cover({ role, name, onClick }: { role?: string; name: string; onClick: () => void }) {
  // A plain div takes the focus from a script only if it has a tabIndex.
  return (
    <div role={role} tabIndex={-1} ref={(element) => element?.focus()}>
      <button type="button" style={cover} onClick={onClick}>
        {name}
      </button>
    </div>
  );
}

/**
 * Each button gives the second click something different to meet: a cover in front, the same
 * button in a new state, a plain counter, or another dialog. The output shows the name that was
 * opened last or, when that is empty, the count.
 */
function Opener() {
  const [opened, setOpened] = useState('');
  const [count, setCount] = useState(0);
  // The same name twice closes again: two clicks on More go from '' to 'menu' and back to '', and
  // the output falls back to 0.
  const open = (name: string) => setOpened(opened === name ? '' : name);
  return (
    <>
      <button type="button" onClick={() => open('editor')}>
        Edit
      </button>
      <button type="button" aria-expanded={opened === 'menu'} onClick={() => open('menu')}>
        More
      </button>
      <button type="button" onClick={() => open('star')}>
        {opened === 'star' ? 'Remove star' : 'Add star'}
      </button>
      <button type="button" onClick={() => setCount(count + 1)}>
        Next
      </button>
      <button type="button" onClick={() => open('tab')}>
        Reply
      </button>
      {opened !== 'sent' && (
        <div role="dialog">
          <button type="button" onClick={() => open('sent')}>
            Send
          </button>
        </div>
      )}
      {opened === 'editor' && <Cover name="Save" onClick={() => open('saved')} />}
      {opened === 'tab' && <Cover role="tabpanel" name="Save" onClick={() => open('saved')} />}
      {/* That of the mail behind. */}
      {opened === 'sent' && <Cover role="dialog" name="Send" onClick={() => open('both sent')} />}
      <output>{opened || count}</output>
    </>
  );
}

// The quick column is for a double click, the slow one for two single clicks. On Edit the double
// click stops at 'editor', while a slow second click presses Save in the cover and gives 'saved'.
// Next counts both clicks either way, since nothing but the number changes.
it.each([
  { name: 'Edit', quick: 'editor', slow: 'saved' },
  { name: 'More', quick: 'menu', slow: '0' },
  { name: 'Add star', quick: 'star', slow: '0' },
  { name: 'Next', quick: '2', slow: '2' },
  // A slow one does nothing in a tab or window that has just come to the front, however long that took.
  { name: 'Reply', quick: 'tab', slow: 'tab' },
  { name: 'Send', quick: 'sent', slow: 'sent' },
])('two clicks on $name lead to $quick, or slowly to $slow', async ({ name, quick, slow }) => {
  // Each round renders afresh and unmounts at the end, because the state that the first pair of
  // clicks leaves behind would change the outcome of the second.
  for (const [clickCount, result] of [
    [2, quick],
    [1, slow],
  ] as const) {
    const screen = await render(
      <KitThemeProvider tokens={tokens}>
        <Opener />
      </KitThemeProvider>,
    );
    const point = pointIn(page.getByRole('button', { name, exact: true }).element());
    await mouse.click(point);
    await mouse.click(point, { clickCount });
    await expect.element(page.getByRole('status')).toHaveTextContent(result);
    await screen.unmount();
  }
});

it('a double click on the star of a row that moves away leaves the next row alone', async () => {
  // A star shows only in the row that the pointer entered last. Clicking it adds a copy of the
  // name on top, which pushes the rows below down by 30px, the height of one row.
  function Folders() {
    const [stars, setStars] = useState<string[]>([]);
    const [hovered, setHovered] = useState('');
    return (
      <ul>
        {stars.map((name) => (
          <li key={`${name}*`} style={{ height: 30 }}>
            {name}
          </li>
        ))}
        {['Drafts', 'Sent', 'Spam'].map((name) => (
          <li key={name} style={{ height: 30 }} onPointerEnter={() => setHovered(name)}>
            {hovered === name && (
              <button type="button" aria-label="Star" onClick={() => setStars([...stars, name])} />
            )}
          </li>
        ))}
        <output>{stars.join()}</output>
      </ul>
    );
  }
  await render(
    <KitThemeProvider tokens={tokens}>
      <Folders />
    </KitThemeProvider>,
  );
  const row = page.getByRole('listitem').nth(1);
  await row.hover();
  const point = pointIn(page.getByRole('button', { name: 'Star' }).element());
  await mouse.click(point);
  await expect.element(page.getByRole('status')).toHaveTextContent('Sent');
  // Sent has moved down and Drafts has taken its place. Moving to the same point lets the browser
  // report the row that is there now, whose star then appears under the pointer.
  await mouse.move(point);
  await mouse.click(point, { clickCount: 2 });
  await expect.element(page.getByRole('status')).toHaveTextContent('Sent');
});

it('a press on a disabled button never clicks it, even if it is enabled by then', async () => {
  const onSave = vi.fn();
  const renderButton = (disabled: boolean) => (
    <KitThemeProvider tokens={tokens}>
      <button type="button" disabled={disabled} onClick={onSave}>
        <span>Save</span>
      </button>
    </KitThemeProvider>
  );
  const screen = await render(renderButton(true));
  const point = pointIn(page.getByRole('button', { name: 'Save' }).element());
  // Press and release are sent apart, so that the button can be enabled in between.
  await mouse.down(point);
  await screen.rerender(renderButton(false));
  await mouse.up(point);
  expect(onSave).not.toHaveBeenCalled();
  // A complete click afterwards does count, so the ignored press leaves nothing behind that blocks
  // the button.
  await mouse.click(point);
  expect(onSave).toHaveBeenCalledOnce();
});
