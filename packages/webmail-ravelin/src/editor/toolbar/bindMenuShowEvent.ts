import type { Component } from '../../component/Component.ts';

/** Gives the element a class while the menu is open. It has to be bound before each opening. */
export function bindMenuShowEvent<Menu extends Component>(
  element: Element,
  menu: Menu,
  className = 'e_editor_toolbar_m_b_on',
): Menu {
  menu.onForShow('BeforeShow', () => element.classList.add(className));
  menu.onForShow('AfterHide', () => element.classList.remove(className));
  return menu;
}
