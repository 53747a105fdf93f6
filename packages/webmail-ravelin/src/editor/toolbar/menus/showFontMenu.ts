import type { LabelSelector } from '../../../form/LabelSelector.ts';
import { menuSelectorHelper } from '../../../form/menuSelectorHelper.ts';
import type { LayerDefinition } from '../../../layers/layerConfig.ts';
import type { Menu } from '../../../menus/Menu.ts';

/** Opens or closes the menu of a selector, which also passes on a change of the default font. */
export function showFontMenu(selector: LabelSelector, definition: LayerDefinition<Menu>): unknown {
  const menu = selector.getLocalLayer('menu', definition);
  if (menu.isShown()) return menu.hide();
  menu.onForShow('ChangeDefaultSettings', (data) => {
    selector.fire('ChangeDefaultSettings', data);
    menu.hide();
  });
  return menuSelectorHelper
    .buildMenuArgs(selector, menu)
    .then((args) =>
      menu.show({ ...args, align: selector.cfg_menu_align ?? 'LEFT', verticalSpacing: 4 }),
    );
}
