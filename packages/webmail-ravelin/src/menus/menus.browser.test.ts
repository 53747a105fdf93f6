/*
 * Drives menus, lists and selections through DOM events, and checks the focus, the order of items
 * and what is left in the page. Timers are fake and stand still until a test runs them, so the
 * hover delay and the end of a closing come at chosen moments. Before each test the body is reset
 * to a single focused button, the trigger. That is why a body with one child means that the layers
 * are gone.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createClass } from '../class/createClass.ts';
import type { ListItem } from '../templates/menuItems.ts';
import { bullistNumberItemTpl } from '../templates/menuItems.ts';
import { bullistNumberMenuTpl, linkFormTpl } from '../templates/menus.ts';
import { FloatingSelectBox } from './FloatingSelectBox.ts';
import { Menu, type MenuConfig } from './Menu.ts';
import { MenuList, type MenuListConfig } from './MenuList.ts';
import { RecipientMenu } from './RecipientMenu.ts';
import {
  BooleanSelectionMenuList,
  type BooleanSelectionMenuListConfig,
} from './SelectionMenuList.ts';
import { splitter } from './splitter.ts';

import '../styles/index.css';

let trigger: HTMLButtonElement;

beforeEach(() => {
  // Comes first, so that the timers which menus set during the test are fake ones.
  vi.useFakeTimers();
  document.body.innerHTML = '<button>Open</button>';
  trigger = document.body.firstElementChild as HTMLButtonElement;
  trigger.focus();
});

afterEach(() => {
  // Layers that are still closing finish here, before the real timers return, and not in the
  // middle of the next test.
  vi.runAllTimers();
  vi.useRealTimers();
});

/**
 * An event made by a script has the `keyCode` 0 unless one is given, so handlers that read it need
 * these.
 */
const keyCodes = {
  ArrowDown: 40,
  ArrowUp: 38,
  ArrowLeft: 37,
  ArrowRight: 39,
  Enter: 13,
  Escape: 27,
  Tab: 9,
  Space: 32,
};

function press(key: keyof typeof keyCodes, modifiers: KeyboardEventInit = {}): void {
  for (const type of ['keydown', 'keyup']) {
    const init = { key, keyCode: keyCodes[key], bubbles: true, cancelable: true, ...modifiers };
    // The focus is looked up for each event. If keydown moves it, keyup goes to the newly focused
    // element, as it does for a real key.
    document.activeElement?.dispatchEvent(new KeyboardEvent(type, init));
  }
}

const focusedText = () => document.activeElement?.textContent;

/**
 * Opens a menu at the trigger and collects the chosen items in `chosen`, in their order. `config`
 * is spread last, so it can replace the component as well.
 */
function openMenu(items: ListItem[], config: Partial<MenuConfig> = {}) {
  const args: Partial<MenuListConfig> = { cfg_items: items };
  const menu = new Menu({ cfg_component: { type: MenuList, args }, ...config });
  const chosen: ListItem[] = [];
  menu.toggle({ trigger, onForShow: { ClickItem: (item) => void chosen.push(item) } });
  return { menu, chosen };
}

describe('a menu', () => {
  const subMenu: MenuConfig = {
    cfg_component: {
      type: MenuList,
      args: { cfg_items: [{ value: 'inner', text: 'Inner' }] },
    },
  };
  // A click in this list selects an item instead of firing `ClickItem`. The choice is expected to
  // arrive as the parent item, with `select` set to the chosen value.
  const selectMenu: MenuConfig = {
    cfg_component: {
      type: BooleanSelectionMenuList,
      args: { cfg_items: [{ value: 'red', text: 'Red' }], cfg_click_as_select: 1 },
    },
  };
  // A function, so that each menu gets item objects of its own.
  const items = (): ListItem[] => [
    { value: 'one', text: 'One' },
    splitter(),
    { value: 'more', text: 'More', expand: subMenu },
    { value: 'colour', text: 'Colour', expand: selectMenu },
  ];

  test('works by keyboard, with its submenus', () => {
    const { menu, chosen } = openMenu(items());
    // No item has the focus yet, so down leads to the first one.
    press('ArrowDown');
    expect(focusedText()).toBe('One');
    // Down passes over the splitter to More. Right then opens its submenu and focuses the first
    // item there.
    press('ArrowDown');
    press('ArrowRight');
    expect(focusedText()).toBe('Inner');
    press('ArrowLeft');
    expect(focusedText()).toBe('More');
    // The first Enter opens the submenu again and moves to Inner, the second chooses Inner.
    press('Enter');
    press('Enter');
    expect(chosen).toMatchObject([{ value: 'inner' }]);
    // The submenu is still open after the choice, so Escape closes just that one and the focus
    // returns to its item.
    press('Escape');
    expect(focusedText()).toBe('More');
    // Up from More leads to One, and up from One goes round to the last item, Colour.
    press('ArrowUp');
    press('ArrowUp');
    expect(focusedText()).toBe('Colour');
    // Again one Enter to open and one to choose. Red is reported through its parent item, Colour.
    press('Enter');
    press('Enter');
    expect(chosen).toMatchObject([{ value: 'inner' }, { value: 'colour', select: 'red' }]);

    menu.hide();
    expect(document.activeElement).toBe(trigger);
    // The elements may stay until the closing has run its timers. After that only the trigger is
    // left.
    vi.runAllTimers();
    expect(document.body.childElementCount).toBe(1);
  });

  test('keeps Tab among its fields, and closes on Tab without fields', () => {
    const menu = new Menu({ cfg_content_render: linkFormTpl });
    menu.show({ trigger });
    const stops = [...menu.el.querySelectorAll('input, button')];
    // Showing the menu focuses its first field. Shift+Tab then goes round to the last stop, and
    // Tab from there back to the first.
    expect(stops.indexOf(document.activeElement as Element)).toBe(0);
    press('Tab', { shiftKey: true });
    expect(stops.indexOf(document.activeElement as Element)).toBe(stops.length - 1);
    press('Tab');
    expect(stops.indexOf(document.activeElement as Element)).toBe(0);
    press('Escape');
    expect(document.activeElement).toBe(trigger);

    const list = openMenu(items()).menu;
    press('ArrowDown');
    // A list without fields has nowhere for Tab to go, so the menu closes, here with Shift+Tab.
    press('Tab', { shiftKey: true });
    expect([list.isShown(), document.activeElement]).toEqual([false, trigger]);
  });

  test('opens submenus under the pointer, and closes on a press elsewhere', () => {
    const { menu } = openMenu(items());
    vi.runAllTimers();
    // The splitter does not match this selector, so the second match is More.
    const [one, more] = menu.el.querySelectorAll<HTMLElement>('.e_list_item');
    more?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
    // Runs the hover delay, after which the submenu opens.
    vi.runAllTimers();
    expect(more?.classList).toContain('e_m_item_expand');
    // The submenu comes last among the wraps in the document.
    const inner = [...document.querySelectorAll('.e_m_wrap')].at(-1);
    expect(inner?.textContent).toBe('Inner');

    const pressAt = (node?: Element | null) =>
      node?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    // Neither a press in the submenu nor one on the trigger counts as a press elsewhere.
    pressAt(inner?.querySelector('.e_list_item'));
    pressAt(trigger);
    expect(menu.isShown()).toBe(true);
    // One has no submenu, so resting on it hides that of More and removes its layer from the
    // document.
    one?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
    vi.runAllTimers();
    expect([more?.classList.contains('e_m_item_expand'), inner?.isConnected]).toEqual([
      false,
      false,
    ]);

    pressAt(document.body);
    vi.runAllTimers();
    expect(menu.objectDisposed).toBe(true);
  });

  test('leaves nothing behind after many openings', () => {
    const listen = vi.spyOn(window, 'addEventListener');
    const unlisten = vi.spyOn(window, 'removeEventListener');
    for (let count = 0; count < 300; count += 1) {
      // Without animation, and with a submenu opened in each round, so that hiding the menu has to
      // take the nested layer along.
      const { menu } = openMenu([{ value: 1, text: 'One', expand: subMenu }], { cfg_animation: 0 });
      press('ArrowDown');
      press('ArrowRight');
      menu.hide();
      vi.runAllTimers();
    }
    // Every listener added to the window needs its removal. `Menu` itself adds one for `blur`,
    // which `dispose` takes away, so a menu that is never disposed of would make the counts
    // differ.
    expect(unlisten.mock.calls.length).toBe(listen.mock.calls.length);
    expect(document.body.childElementCount).toBe(1);
    expect(document.activeElement).toBe(trigger);
    listen.mockRestore();
    unlisten.mockRestore();
  });
});

describe('selection', () => {
  function createList(config: Partial<BooleanSelectionMenuListConfig>) {
    const el = document.createElement('div');
    document.body.append(el);
    // Strings and numbers in no sorted order, so the order of the list can be told from that of a
    // selection.
    const cfg_items = ['b', 'a', 10, 2].map((value) => ({ value, text: String(value) }));
    return new BooleanSelectionMenuList({ cfg_dom_node: el, cfg_items, ...config });
  }
  // `part` names a node inside the item, such as its check box. Without it the item itself is
  // clicked.
  const click = (list: MenuList, key: string, part = '') =>
    list.el.querySelector<HTMLElement>(`.e_list_item[_id="${key}"] ${part}`.trim())?.click();

  test('of one item', () => {
    const list = createList({ cfg_click_as_select: 1 });
    expect(list.getSelection()).toBeNull();
    click(list, 'a');
    // This takes the place of a, and the unknown key then changes nothing. The number 2 comes back
    // as the string '2'.
    list.select(2);
    list.select('unknown');
    expect(list.getSelection()).toBe('2');
    expect(list.el.querySelectorAll('.e_select_on')).toHaveLength(1);
    expect(() => list.selectAll()).toThrow(
      'This operation is not supported in this class[BooleanSelectionMenuList]',
    );
  });

  test('of several items by keyboard', () => {
    const menu = new Menu({
      cfg_component: {
        type: BooleanSelectionMenuList,
        args: {
          cfg_items: ['a', 'b', 'c'].map((value) => ({ value, text: value })),
          cfg_single: 0,
          cfg_has_checkbox: 1,
        },
      },
    });
    menu.show({ trigger });
    // Down reaches a, and up goes round from a to c. Space clicks the check box instead of the
    // item, so both get selected and the menu stays open.
    press('ArrowDown');
    press('Space');
    press('ArrowUp');
    press('Space');
    const list = menu.getComponent() as BooleanSelectionMenuList;
    expect([list.getSelection(), menu.isShown()]).toEqual([['a', 'c'], true]);
    menu.hide();
  });

  test('of several items', () => {
    const list = createList({ cfg_single: 0, cfg_keep_value: 1, cfg_has_checkbox: 1 });
    const onClick = vi.fn();
    list.on('ClickItem', onClick);
    // With this configuration a second click on the same check box leaves b selected.
    click(list, 'b', '[_clk=select]');
    click(list, 'b', '[_clk=select]');
    expect(list.getSelection()).toEqual(['b']);
    click(list, '10', '[_clk=select]');
    click(list, '2', '[_clk=select]');
    // Neither the order of the list nor that of the clicks, which was b, 10, 2. Keys that look
    // like whole numbers come first, in ascending order, as they do among the keys of a plain
    // object.
    expect(list.getSelection()).toEqual(['2', '10', 'b']);
    expect(onClick).not.toHaveBeenCalled();
    // Only a is missing, so the first toggle completes the selection. The second starts from a
    // full one and empties it.
    list.toggleSelection();
    expect(list.isAllSelected()).toBe(true);
    list.toggleSelection();
    expect(list.getSelection()).toEqual([]);
  });

  test('follows the items of the list', () => {
    const list = createList({});
    list.select('a');
    list.prependItems([{ value: 'x', text: 'x' }, splitter()]);
    list.removeItem('a');
    list.select('b');
    // Without a position, b goes to the end. The items are then x, the splitter, 10, 2 and b, and
    // the splitter adds no text, which gives x102b.
    list.moveItem('b');
    expect(list.el.textContent).toBe('x102b');
    // The update draws a new element for b, which has to be marked as selected again.
    list.updateItem({ value: 'b', text: 'new b' });
    expect(list.el.querySelector('.e_select_on')?.textContent).toBe('new b');
    list.unselect('b');
    // With a single selection, nothing selected is null and not an empty array.
    expect([list.el.querySelector('.e_select_on'), list.getSelection()]).toEqual([null, null]);
    // The value a was selected earlier, but a new item with that value must not start out
    // selected.
    list.replaceItems([{ value: 'a', text: 'new' }]);
    expect([list.el.textContent, list.getSelection()]).toEqual(['new', null]);
  });
});

test('a box frames the picture under the pointer and stands for it', () => {
  class PictureList extends createClass({ Extends: MenuList, Implements: [FloatingSelectBox] }) {}
  const menu = new Menu({
    cfg_content_render: bullistNumberMenuTpl,
    cfg_component: {
      type: PictureList,
      args: {
        cfg_items: [{ value: 'disc' }, { value: 'circle' }],
        cfg_render_handler: bullistNumberItemTpl,
        cfg_item_wrap_class: 'e_bullist_number_items_wrap',
      },
    },
  });
  const chosen = vi.fn();
  menu.on('ClickItem', chosen);
  menu.show({ trigger });
  const item = menu.el.querySelector('[_id=circle]');
  item?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  // No timer has run since the pointer event, so the box has to be there at once.
  const box = menu.el.querySelector<HTMLElement>('.e_floating_select_box');
  expect(box?.getBoundingClientRect().left).toBe(item?.getBoundingClientRect().left);
  // A click on the box has to be reported as one on circle, the picture beneath it.
  box?.click();
  expect(chosen.mock.calls[0]?.[0]).toMatchObject({ value: 'circle' });
  menu.dispose();
});

describe('the recipient menu', () => {
  const people = ['Ann', 'Andrew', 'Anita'].map((name) => ({ value: name, name }));
  const selected = (menu: RecipientMenu) => menu.getRecipientMenuList()?.getSelection();

  test('always has one recipient selected', () => {
    const menu = new RecipientMenu();
    const list = menu.getRecipientMenuList();
    // The items come before the menu is shown, so Ann is selected by the replacement and not by
    // the showing.
    list?.replaceItems(people);
    menu.show({ alignTarget: trigger });
    expect(selected(menu)).toBe('Ann');
    // Unlike an ordinary menu, this one leaves the focus where the user is typing.
    expect(document.activeElement).toBe(trigger);
    // From Ann, one step back goes round to Anita. Two steps forward lead over Ann to Andrew.
    list?.selectPrev();
    expect(selected(menu)).toBe('Anita');
    list?.selectNext();
    list?.selectNext();
    expect(selected(menu)).toBe('Andrew');
    // The cursor was on Andrew, who is not among the new results, so the first of them is
    // selected.
    list?.replaceItems(people.slice(2));
    expect(selected(menu)).toBe('Anita');
    list?.clearItems();
    // There is no item to move to, so the selection has to stay empty.
    list?.selectNext();
    expect(selected(menu)).toBeNull();
    menu.dispose();
  });

  test('reports clicks and leaves the focus in the text', () => {
    const menu = new RecipientMenu({
      // The inner node has a `_clk` of its own, so one item offers two different things to click.
      cfg_recipient_menu_render_handler: ({ item }) =>
        `<div class="e_list_item" _id="${item.value}" _clk="itemclick">${item.name}<i _clk="card"></i></div>`,
    });
    const heard: unknown[] = [];
    menu.on('SubmitRecipient', (item) => heard.push(item.value));
    menu.on('ClickRecipient', ({ value }) => heard.push(value));
    menu.getRecipientMenuList()?.replaceItems(people);
    menu.show({ alignTarget: trigger });
    const item = menu.el.querySelector<HTMLElement>('[_id=Andrew]');
    const mouseDown = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
    item?.dispatchEvent(mouseDown);
    // With its default prevented, a press on a suggestion does not take the focus out of the text.
    expect(mouseDown.defaultPrevented).toBe(true);
    // A click on the item is heard as `SubmitRecipient` with the item, one on the inner node as
    // `ClickRecipient` with `card`.
    item?.click();
    item?.querySelector('i')?.click();
    expect(heard).toEqual(['Andrew', 'card']);
    // The view turns this click into `CloseRcpMenuView`, on which the menu hides. It is disposed
    // of once the timers have run.
    menu.el.querySelector<HTMLElement>('[_clk=close]')?.click();
    vi.runAllTimers();
    expect(menu.objectDisposed).toBe(true);
  });
});
