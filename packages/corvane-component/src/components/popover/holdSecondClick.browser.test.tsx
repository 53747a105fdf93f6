import { tokens } from 'corvane-design-tokens';
import { mouse, pointIn } from 'corvane-testing/device';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import { Dropdown } from '../dropdown/Dropdown.tsx';
import { ContextMenuHost, CorVaneMenuItem, openContextMenu } from '../menu/index.ts';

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
    await vi.waitFor(() =>
      expect(document.elementFromPoint(point.x, point.y)).toHaveTextContent('Mail'),
    );
    await mouse.click(point, { clickCount: 2 });
    expect(onChoose).toHaveBeenCalledOnce();
    expect(onPage).not.toHaveBeenCalled();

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

function List({ row: Row = 'li' }: { row?: 'li' | 'div' }) {
  const [names, setNames] = useState(['Ann', 'Bob', 'Eve', 'Ida', 'Kai', 'Mei']);
  return names.map((name) => (
    <Row key={name}>
      <button
        type="button"
        aria-label="Remove"
        onClick={() => setNames(names.filter((other) => other !== name))}
      >
        {name}
      </button>
    </Row>
  ));
}

const buttons = page.getByRole('button');
const getNames = () => buttons.elements().map(({ textContent }) => textContent);

/** Sent together, the clicks are quick on a busy machine, too. */
const clickQuickly = (point: { x: number; y: number }, count: number) =>
  // Browsers count to three and start again.
  Array.from({ length: count }, (_, index) => (index % 3) + 1).flatMap((clickCount) => [
    mouse.down(point, { clickCount }),
    mouse.up(point, { clickCount }),
  ]);

it.each([
  { row: 'li', clicks: 2, left: 'Bob, Eve, Ida, Kai, Mei' },
  { row: 'li', clicks: 5, left: 'Kai, Mei' },
  { row: 'div', clicks: 2, left: 'Bob, Eve, Ida, Kai, Mei' },
  { row: 'div', role: 'tablist', clicks: 2, left: 'Eve, Ida, Kai, Mei' },
] as const)(
  'takes $clicks quick clicks on buttons that go with their $row $role: $left',
  async (view) => {
    await render(
      <KitThemeProvider tokens={tokens}>
        <div role={'role' in view ? view.role : undefined}>
          <List row={view.row} />
        </div>
      </KitThemeProvider>,
    );
    const point = pointIn(buttons.first().element());
    // A quick click somewhere else before them doesn't count.
    const elsewhere = { x: point.x, y: window.innerHeight - 10 };
    await Promise.all([...clickQuickly(elsewhere, 1), ...clickQuickly(point, view.clicks)]);
    await expect.poll(getNames).toEqual(view.left.split(', '));
  },
);

const cover = { position: 'fixed', inset: 0 } as const;

function Opener() {
  const [opened, setOpened] = useState('');
  const [count, setCount] = useState(0);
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
      <button type="button" aria-expanded={opened === 'form'} onClick={() => open('form')}>
        Add
      </button>
      <button type="button" onClick={() => open('tab')}>
        Reply
      </button>
      <button type="button" onClick={() => open('window')}>
        Forward mail
      </button>
      <span style={{ position: 'relative' }}>
        <button type="button" onClick={() => open('person')}>
          Ada
        </button>
        {opened === 'person' && (
          <>
            <span
              ref={(element) => element?.addEventListener('click', () => setOpened(''))}
              style={{ ...cover, position: 'absolute' }}
            />
            <div role="dialog">ada@example.com</div>
          </>
        )}
      </span>
      {opened === 'window' && (
        <>
          <div role="tabpanel">New mail</div>
          <button type="button" style={cover} onClick={() => open('search')}>
            Search
          </button>
        </>
      )}
      <div>
        {opened === 'mail' ? (
          <div style={cover}>
            <button type="button" style={cover} onClick={() => open('star')}>
              Add star
            </button>
            <button type="button">Forward</button>
          </div>
        ) : opened === 'card' ? (
          <div>
            <button type="button" aria-expanded style={cover} onClick={() => open('card')}>
              Collapse
            </button>
            <button type="button">Forward</button>
          </div>
        ) : (
          <>
            <button type="button" aria-expanded={false} onClick={() => open('mail')}>
              Unfold
            </button>
            <button type="button" onClick={() => open('card')}>
              Show
            </button>
          </>
        )}
      </div>
      <button type="button" onClick={() => open('next')}>
        Close
      </button>
      {opened === 'form' && <input ref={(input) => input?.focus()} />}
      <div role="tabpanel" hidden={opened !== 'next'}>
        <button type="button" style={cover} onClick={() => open('deleted')}>
          Delete
        </button>
      </div>
      {opened !== 'sent' && (
        <div role="tabpanel">
          <button type="button" onClick={() => open('sent')}>
            Send
          </button>
        </div>
      )}
      {opened === 'seen' ? (
        <button type="button" className="window" style={cover} onClick={() => open('ended')}>
          Leave
        </button>
      ) : (
        <div role="dialog" aria-modal="true">
          <button type="button" onClick={() => open('seen')}>
            Leave
          </button>
        </div>
      )}
      {opened === 'sent' && (
        <button type="button" style={cover} onClick={() => open('deleted')}>
          Mail
        </button>
      )}
      {['editor', 'tab'].includes(opened) && (
        <div role={opened === 'tab' ? 'tabpanel' : undefined}>
          <button type="button" style={cover} onClick={() => open('saved')}>
            Save
          </button>
        </div>
      )}
      <output>{opened || count}</output>
    </>
  );
}

it.each([
  { name: 'Edit', quick: 'editor', slow: 'saved' },
  { name: 'More', quick: 'menu', slow: '0' },
  { name: 'Add star', quick: 'star', slow: '0' },
  { name: 'Next', quick: '2', slow: '2' },
  { name: 'Add', quick: 'form', slow: '0' },
  // A slow one does nothing in a tab that has just come to the front, whether it is new or not.
  { name: 'Reply', quick: 'tab', slow: 'tab' },
  { name: 'Close', quick: 'next', slow: 'next' },
  // Nor beside it, such as in the search that was behind a menu.
  { name: 'Forward mail', quick: 'window', slow: 'window' },
  // What covers the button of a card closes that.
  { name: 'Ada', quick: 'person', slow: '0' },
  { name: 'Unfold', quick: 'mail', slow: 'mail' },
  { name: 'Show', quick: 'card', slow: '0' },
  { name: 'Send', quick: 'sent', slow: 'sent' },
  // A button of the window behind a dialog can have the same name.
  { name: 'Leave', quick: 'seen', slow: 'seen' },
])('two clicks on $name lead to $quick, or slowly to $slow', async ({ name, quick, slow }) => {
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
  await mouse.move(point);
  await mouse.click(point, { clickCount: 2 });
  await expect.element(page.getByRole('status')).toHaveTextContent('Sent');
});

it.each([
  { where: 'below, which have moved up', index: 3, left: 'Ann, Eve, Ida, Kai, Mei' },
  { where: 'above, which stay', index: 0, left: 'Eve, Ida, Kai, Mei' },
])('after a row has gone, a quick click on those $where: $left', async ({ index, left }) => {
  await render(
    <KitThemeProvider tokens={tokens}>
      <ul>
        <List />
      </ul>
    </KitThemeProvider>,
  );
  const clicks = [1, index].flatMap((row) => {
    const point = pointIn(buttons.nth(row).element());
    return [mouse.down(point), mouse.up(point)];
  });
  await Promise.all(clicks);
  await expect.poll(getNames).toEqual(left.split(', '));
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
  await mouse.down(point);
  await screen.rerender(renderButton(false));
  await mouse.up(point);
  expect(onSave).not.toHaveBeenCalled();
  await mouse.click(point);
  expect(onSave).toHaveBeenCalledOnce();
});
