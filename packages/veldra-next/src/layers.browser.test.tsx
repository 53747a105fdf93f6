/*
 * Checks the layers, menus, modals and drawers of the package in a real browser, where layout,
 * focus and hit testing are the browser's own. A test renders through show (or render, or an
 * imperative call), sends mouse, finger or key input, then reads boxes, focus and recorded
 * callbacks. The expected pixel values are worked out from the 800 by 600 window that is set
 * before each test. Layers settle over some frames, so most results are polled with waitFor or
 * expect.element and not read at once.
 */
import { finger, mouse, pointIn } from 'corvane-testing/device';
import { type ComponentProps, type ReactElement, useState } from 'react';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Button,
  ConfigProvider,
  Confirm,
  confirm,
  Dragger,
  Drawer,
  Float,
  Menu,
  Modal,
  openMessage,
  Popover,
} from './index.ts';

// Some tests enlarge the window, so it's set back each time. Numbers such as 784 and 584 below
// depend on this size.
beforeEach(() => page.viewport(800, 600));

/**
 * The locale fixes the labels that tests look up by name, such as OK and Cancel in the messages.
 */
const show = (element: ReactElement) =>
  render(<ConfigProvider value={{ locale: 'en-US' }}>{element}</ConfigProvider>);
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Takes the first match in the document. The throw matters inside vi.waitFor, which tries again
 * after an error, so a layer that hasn't been rendered yet is waited for.
 */
const boxOf = (selector: string) => {
  const element = document.querySelector(selector);
  if (!element) throw new Error(`There is no ${selector}.`);
  return element.getBoundingClientRect();
};
/** Sizes are observed once a frame. */
const framePasses = async () => {
  // Frame callbacks run before the browser reports sizes in the same frame. After the second
  // callback, the size reports of the first frame are certainly done.
  for (let count = 0; count < 2; count += 1) await new Promise(requestAnimationFrame);
};

// The third value is the side where the popover ends up. At top 0 there is no room above, so it
// turns to the bottom; at left 720 only 80 pixels remain, too few for a content width of 120, so
// it turns to the left.
test.each([
  ['top', { left: 300, top: 0 }, 'bottom'],
  ['top', { left: 300, top: 300 }, 'top'],
  ['right', { left: 720, top: 300 }, 'left'],
] as const)(
  'a popover at %s with its trigger at %o opens at %s',
  async (placement, place, side) => {
    await show(
      <Popover placement={placement} content={<div style={{ width: 120, height: 60 }} />}>
        <Button style={{ position: 'fixed', ...place }}>Open</Button>
      </Popover>,
    );
    await button('Open').click();
    // A running animation may transform the popover, and getBoundingClientRect includes
    // transforms. Measuring has to wait for the end.
    await vi.waitFor(() => expect(document.getAnimations()).toEqual([]));
    const trigger = boxOf('.vlx-button');
    const popup = boxOf('.vlx-popover');
    // Keyed by the side of the trigger on which the popover lies. With a trigger top of 300 and a
    // popover bottom of 296, the top gap is 4, while the gap for the opposite side is negative.
    const gaps = {
      top: trigger.top - popup.bottom,
      bottom: popup.top - trigger.bottom,
      left: trigger.left - popup.right,
      right: popup.left - trigger.right,
    };
    expect(Math.abs(gaps[side] - 4)).toBeLessThanOrEqual(1);
    // The popover keeps 16 pixels from the window's left and right edges: 800 - 16 = 784.
    expect(popup.left).toBeGreaterThanOrEqual(16);
    expect(popup.right).toBeLessThanOrEqual(784);
  },
);

it('scrolls a popover that is higher than the window, and follows its content', async () => {
  const { rerender } = await show(<Tall height={2000} />);
  // The same margin of 16 holds at the bottom: 600 - 16 = 584. The next check makes sure that the
  // popover still uses the height there is and doesn't just collapse.
  await vi.waitFor(() => expect(boxOf('[popover]').bottom).toBeLessThanOrEqual(584));
  expect(boxOf('[popover]').height).toBeGreaterThan(400);
  await rerender(<Tall height={50} />);
  await vi.waitFor(() => expect(boxOf('[popover]').height).toBe(50));
});

/**
 * Visible from the start, so no click is needed. A rerender keeps the popover mounted and changes
 * only the height of its content, which is what has to be followed. The tests run after the module
 * has been evaluated, so the one above may use this constant.
 */
const Tall = ({ height }: { height: number }) => (
  <Popover visible content={<div style={{ width: 100, height }} />}>
    <Button>Open</Button>
  </Popover>
);

/**
 * The popover is controlled here, so a choice has to close it through setIsOpen. Print comes
 * before Tone, and the key sequences in the keyboard test count on that order.
 */
function RewriteMenu({ onSelect }: { onSelect: (path: string[]) => void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Popover
      placement="bottomLeft"
      visible={isOpen}
      onVisibleChange={setIsOpen}
      content={
        <Menu
          items={['Print', { key: 'Tone', items: ['Formal', 'Friendly'] }, 'divider', 'Delete']}
          onSelect={(path) => {
            onSelect(path);
            setIsOpen(false);
          }}
        />
      }
    >
      <Button>Rewrite</Button>
    </Popover>
  );
}

it('works a menu by keyboard; Escape closes the topmost only and returns the focus', async () => {
  const onSelect = vi.fn();
  const closeDialog = vi.fn();
  await show(
    <Modal visible mask content={<RewriteMenu onSelect={onSelect} />} onCancel={closeDialog} />,
  );
  const menus = page.getByRole('menu');
  // Enter on the trigger opens the menu, whose focus handler makes Print active. ArrowDown then
  // reaches Tone, and ArrowRight opens its submenu with Formal active. The focus is awaited in
  // between, because a key sent too early would go to the former element.
  const openSubmenu = async () => {
    await userEvent.keyboard('{Enter}');
    await expect.element(menus).toHaveFocus();
    await userEvent.keyboard('{ArrowDown}{ArrowRight}');
    await expect.element(menus.nth(1)).toHaveFocus();
  };
  (button('Rewrite').element() as HTMLElement).focus();

  await openSubmenu();
  // Formal is already active, so one ArrowDown reaches Friendly. The outer level puts Tone in
  // front of the key.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(['Tone', 'Friendly']);
  await expect.element(button('Rewrite')).toHaveFocus();

  await openSubmenu();
  // Three layers are open now: modal, menu and submenu. Each Escape may close one of them, so the
  // modal's onCancel must stay silent until the third.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => menus.elements().length).toBe(1);
  await expect.element(menus).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(menus).not.toBeInTheDocument();
  await expect.element(button('Rewrite')).toHaveFocus();
  expect(closeDialog).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(closeDialog).toHaveBeenCalledOnce();
});

it('opens a menu by keyboard without scrolling the page', async () => {
  await show(
    <div style={{ padding: '1000px 0' }}>
      <RewriteMenu onSelect={vi.fn()} />
    </div>,
  );
  // The padding puts the trigger below the window's 600 pixels, so focusing it scrolls the page.
  // The check for a position above 0 proves that there is a scroll position to lose when the menu
  // opens.
  (button('Rewrite').element() as HTMLElement).focus();
  const { scrollY } = window;
  expect(scrollY).toBeGreaterThan(0);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('menu')).toHaveFocus();
  expect(window.scrollY).toBe(scrollY);
  expect(boxOf('.vlx-popover').top - boxOf('.vlx-button').bottom).toBeCloseTo(4, 0);
});

it('leaves the focus in an editor that a menu is for, and Escape to the menu', async () => {
  const onKeyDown = vi.fn();
  await show(
    <>
      <input aria-label="Editor" onKeyDown={onKeyDown} />
      <Popover content={<Menu items={['Bold']} />}>
        <Button onMouseDown={(event) => event.preventDefault()}>Style</Button>
      </Popover>
    </>,
  );
  const editor = page.getByRole('textbox');
  await editor.click();
  await button('Style').click();
  await expect.element(page.getByRole('menu')).toBeVisible();
  await expect.element(editor).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  // The input has the focus, yet its handler must not see the Escape that closes the menu;
  // otherwise the editor could act on the same key.
  expect(onKeyDown).not.toHaveBeenCalled();
});

it('opens a submenu under the mouse, and closes with a click on the trigger', async () => {
  const onSelect = vi.fn();
  await show(<RewriteMenu onSelect={onSelect} />);
  await button('Rewrite').click();
  // No submenu is open yet, so Tone opens its own at once, without the delay for a change between
  // items.
  await page.getByRole('menuitem', { name: 'Tone' }).hover();
  await page.getByRole('menuitem', { name: 'Formal' }).click();
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(['Tone', 'Formal']);
  await button('Rewrite').click();
  await expect.element(page.getByRole('menu')).toBeVisible();
  // The click must leave the menu closed. It would stay open if the press closed it as one outside
  // the layer and the click then opened it again.
  await button('Rewrite').click();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
});

it('keeps a popover open while the mouse is on its way there', async () => {
  const onVisibleChange = vi.fn();
  await show(
    <Popover
      trigger="hover"
      placement="right"
      placementOffset={[100, 0]}
      onVisibleChange={onVisibleChange}
      content={<div style={{ width: 100, height: 200 }} />}
    >
      <Button style={{ position: 'fixed', left: 100, top: 200 }}>Point</Button>
    </Popover>,
  );
  const trigger = pointIn(button('Point').element());
  await mouse.move(trigger);
  await vi.waitFor(() => expect(document.querySelector('.vlx-hit-area path')).not.toBeNull());
  const path = document.querySelector('.vlx-hit-area path');
  // 50 pixels past the trigger's right edge lies in the middle of the gap, over neither the
  // trigger nor the popover. The hit area's path has to be the element found there.
  const halfway = { x: boxOf('.vlx-button').right + 50, y: trigger.y };
  await mouse.move(halfway);
  expect(document.elementFromPoint(halfway.x, halfway.y)).toBe(path);
  await mouse.move(pointIn(document.querySelector('.vlx-popover')));
  // A single call with true means that the popover wasn't closed and opened again on the way.
  expect(onVisibleChange.mock.calls).toEqual([[true]]);

  await mouse.move({ x: 20, y: 550 });
  await vi.waitFor(() => expect(onVisibleChange).toHaveBeenLastCalledWith(false));
  expect(document.querySelector('.vlx-hit-area')).toBeNull();
});

/**
 * An embedded page receives the mouse events over it itself, so a drag that crosses it could lose
 * its moves. That makes it a demanding content for a modal.
 */
const frame = <iframe title="Terms" srcDoc="<p>Terms</p>" style={{ width: '100%', height: 100 }} />;

it('moves and resizes a modal, also over an embedded page', async () => {
  await show(<Modal visible header="Terms" content={frame} style={{ width: 400, height: 300 }} />);
  const getBox = () => {
    const { left, top, width, height } = boxOf('.vlx-modal');
    return [left, top, width, height];
  };
  // Centred in the window: (800 - 400) / 2 = 200 and (600 - 300) / 2 = 150.
  await vi.waitFor(() => expect(getBox()).toEqual([200, 150, 400, 300]));

  const header = pointIn(document.querySelector('[data-part="header"]'));
  // The way leads 30 pixels to the right and back, so only the vertical distance counts in the
  // end. If the header's middle were at 175, the modal would move by 75 to a top of 225.
  await mouse.drag(header, { x: header.x + 30, y: header.y + 100 }, { x: header.x, y: 250 });
  const top = 150 + 250 - header.y;
  expect(getBox()).toEqual([200, top, 400, 300]);

  const corner = pointIn(document.querySelector('[data-corner="LT"]'));
  // Pulling the left top corner out by 10 and 20 moves that corner only: 190 + 410 is still 600 at
  // the right.
  await mouse.drag(corner, { x: corner.x - 10, y: corner.y - 20 });
  await framePasses();
  expect(getBox()).toEqual([190, top - 20, 410, 320]);
  // It can't become narrower than 240 pixels, and its right edge stays.
  await mouse.drag({ x: corner.x - 10, y: corner.y - 20 }, { x: corner.x + 390, y: corner.y - 20 });
  await framePasses();
  // The pointer moves 400 to the right, which would leave a width of 10. The width stops at 240,
  // and the right edge at 600 gives a left of 360.
  expect(getBox()).toEqual([360, top - 20, 240, 320]);

  // The modal has moved and changed its size since the first drag, so the header's middle is read
  // anew.
  const dropped = pointIn(document.querySelector('[data-part="header"]'));
  await mouse.drag(dropped, { x: 790, y: dropped.y });
  expect(boxOf('.vlx-modal').right).toBe(800);
  // Once dropped against the right edge, the modal keeps to that edge when the window grows, and
  // doesn't stay at 800.
  await page.viewport(900, 600);
  await vi.waitFor(() => expect(boxOf('.vlx-modal').right).toBe(900));
});

it('gives footer buttons the modal’s actions, and returns the focus', async () => {
  const onConfirm = vi.fn();
  function Agreement() {
    const [isOpen, setIsOpen] = useState(false);
    return (
      <>
        <Button onClick={() => setIsOpen(true)}>Terms</Button>
        <Modal
          visible={isOpen}
          mask
          content={frame}
          footer={<Modal.Footer cancel={null} confirm={<button type="button">Agree</button>} />}
          onConfirm={() => {
            onConfirm();
            setIsOpen(false);
          }}
        />
      </>
    );
  }
  await show(<Agreement />);
  await button('Terms').click();
  await expect.element(page.getByRole('dialog')).toHaveFocus();
  expect(page.getByRole('dialog').getByRole('button').elements()).toHaveLength(1);
  await button('Agree').click();
  expect(onConfirm).toHaveBeenCalledOnce();
  await expect.element(button('Terms')).toHaveFocus();
});

test.each([
  ['info', ['OK']],
  ['success', ['OK']],
  ['confirm', ['Cancel', 'OK']],
  ['warning', ['Cancel', 'OK']],
] as const)('a message of the type %s has the buttons %j', async (type, labels) => {
  await show(<div />);
  const onConfirm = vi.fn();
  openMessage({ type, message: 'Sent', confirmText: '', onConfirm });
  const dialog = page.getByRole('alertdialog');
  // OK has the focus in all four types, so Enter confirms without a Tab before it.
  await expect.element(button('OK')).toHaveFocus();
  expect(
    dialog
      .getByRole('button')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(labels);
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(onConfirm).toHaveBeenCalledOnce();
});

it('opens a message above a modal', async () => {
  // The modal and the message share this mock. A single call shows that the click reached the
  // message and didn't cancel the modal beneath as well.
  const onCancel = vi.fn();
  await show(<Modal visible mask content="Terms" onCancel={onCancel} />);
  openMessage({ type: 'info', message: 'Sent', onConfirm: onCancel });
  await page.getByRole('alertdialog').getByRole('button').click();
  expect(onCancel).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('dialog')).toHaveFocus();
});

it('keeps a layer at its place in the window', async () => {
  const layer = (placement: ComponentProps<typeof Float>['placement']) => (
    <Float visible placement={placement}>
      <div style={{ width: 100, height: 50 }} />
    </Float>
  );
  const { rerender } = await show(layer({ right: 24, bottom: 24 }));
  const getCorner = () => [boxOf('.vlx-float').left, boxOf('.vlx-float').top];
  // The offsets count from the right and bottom edges: 800 - 24 - 100 = 676 and 600 - 24 - 50 =
  // 526. The larger window adds 100 to both, and the centre there is (900 - 100) / 2 = 400 and
  // (700 - 50) / 2 = 325.
  await vi.waitFor(() => expect(getCorner()).toEqual([676, 526]));
  await page.viewport(900, 700);
  await vi.waitFor(() => expect(getCorner()).toEqual([776, 626]));
  await rerender(layer('center'));
  await vi.waitFor(() => expect(getCorner()).toEqual([400, 325]));
});

// The panel is 400 high, so a quarter is 100. Exactly 100 still springs back, and 104 is just
// beyond it.
test.each([
  ['pulled down by a quarter, springs back', 100, false],
  ['pulled down further, closes', 104, true],
  ['pushed up, stays', -80, false],
])('a drawer that is %s', async (_, distance, isClosed) => {
  const onClose = vi.fn();
  await show(
    <Drawer visible content={<div style={{ height: 364 }}>Terms</div>} onClose={onClose} />,
  );
  const panel = page.getByText('Terms').element().parentElement?.parentElement;
  await vi.waitFor(() => expect(panel?.getAnimations()).toEqual([]));
  expect(panel?.clientHeight).toBe(400);
  const start = { x: 400, y: 400 };
  await finger.down(start);
  await finger.move({ x: 400, y: 400 + distance / 2 });
  await finger.move({ x: 400, y: 400 + distance });
  // The panel's top rests at 600 - 400 = 200. It follows the finger down, but a push of -80 counts
  // as 0, so the panel never leaves the window's bottom.
  expect(panel?.getBoundingClientRect().top).toBe(200 + Math.max(distance, 0));
  await finger.up();
  if (isClosed) await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  else await vi.waitFor(() => expect(panel?.getBoundingClientRect().top).toBe(200));
  expect(onClose).toHaveBeenCalledTimes(isClosed ? 1 : 0);
});

it('scrolls a drawer’s content before it moves the drawer', async () => {
  await show(<Drawer visible content={<div style={{ height: 2000 }}>Terms</div>} />);
  const scroller = page.getByText('Terms').element().parentElement;
  const panel = scroller?.parentElement;
  await vi.waitFor(() => expect(panel?.getAnimations()).toEqual([]));
  const { top } = boxOf('.vlx-drawer > div:last-child');
  // At 300 there is content above, so the finger's 80 pixels downwards go into scrolling and the
  // drawer keeps its top.
  scroller?.scrollTo(0, 300);
  await finger.down({ x: 400, y: 300 });
  for (const y of [320, 340, 360, 380]) await finger.move({ x: 400, y });
  await finger.up();
  await vi.waitFor(() => expect(scroller?.scrollTop).toBeLessThan(300));
  expect(panel?.getBoundingClientRect().top).toBe(top);
});

it('settles a drawer when another finger moves, and goes on with the next gesture', async () => {
  const { container: root } = await render(<div style={{ height: 400 }} />);
  const panel = root.firstElementChild as HTMLElement;
  const getPanel = () => panel;
  // One element plays drawer, handle and background, since only the dragger's state is checked
  // here.
  const elements = { getDrawer: getPanel, getDraggable: getPanel, getBg: getPanel };
  const dragger = new Dragger({ ...elements, getRoot: () => root });
  dragger.enableDrag();
  const send = (type: string, identifier: number, clientY: number) => {
    const changedTouches = [new Touch({ identifier, target: panel, clientY })];
    panel.dispatchEvent(new TouchEvent(type, { changedTouches, bubbles: true, cancelable: true }));
  };
  send('touchstart', 1, 0);
  send('touchmove', 1, 80);
  expect(dragger).toMatchObject({ status: 'dragging', translateY: 80 });
  // The move of finger 2 ends the drag. Finger 1 doesn't take it up again at 90: translateY stays
  // 0 until that touch is cancelled and a new one starts.
  send('touchmove', 2, 300);
  send('touchmove', 1, 90);
  expect(dragger.translateY).toBe(0);
  send('touchcancel', 1, 90);
  expect(dragger.status).toBe('none');
  send('touchstart', 3, 0);
  send('touchmove', 3, 50);
  expect(dragger).toMatchObject({ status: 'dragging', translateY: 50 });
});

it('reports the tapped button before the confirmation closes', async () => {
  // Both callbacks write to one list, so their order can be compared and not just their calls.
  const calls: string[] = [];
  await show(
    <Confirm
      visible
      title="Discard?"
      onChoose={(id) => calls.push(id)}
      onClose={() => calls.push('closed')}
    />,
  );
  await button('确定').click();
  expect(calls).toEqual(['ok', 'closed']);
});

it('opens a confirmation from anywhere, and again; others on the page stay', async () => {
  const onChoose = vi.fn();
  const phone = confirm();
  const hide = phone.show({ title: 'First', onChoose });
  await expect.element(page.getByText('First')).toBeVisible();
  const screen = await show(<Confirm visible title="Second" />);
  await expect.element(page.getByText('Second')).toBeVisible();
  hide();
  // A second call has to do nothing, and above all must not take away the confirmation that the
  // page itself shows.
  hide();
  await expect.element(page.getByText('First')).not.toBeInTheDocument();
  await expect.element(page.getByText('Second')).toBeVisible();
  expect(document.querySelector('dialog:modal')).not.toBeNull();
  await screen.unmount();
  expect(document.querySelector('#vlx-mobile-confirm-root')).toBeNull();

  // The same handle works again after its root has left the document. The mock also served the
  // first confirmation, so the single call below proves that hide reports no choice.
  phone.show({ title: 'Third', onChoose });
  await button('取消').click();
  expect(onChoose).toHaveBeenCalledExactlyOnceWith('cancel');
  await expect.element(page.getByText('Third')).not.toBeInTheDocument();
});
