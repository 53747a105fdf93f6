/*
 * Renders list and menu entries as markup strings. A template for a whole item first stores a
 * fresh element id on the item, then `itemElement` writes that id, the item's primary value and
 * the `itemclick` command into a div. Rendering therefore changes the item passed in, and the
 * markup matches the item only until it is rendered again. The templates for parts of an item
 * leave the id alone, and `menuListItemTpl` puts them together.
 */
import { generator } from '../utils/generator.ts';
import { joinClassNames } from '../utils/joinClassNames.ts';
import { div, element, escapeHtml, icon, message, type TextValues, textOf } from './runtime.ts';

/** An entry of a list. Its own fields come back with the list's events. */
export interface ListItem extends TextValues {
  /**
   * `string & {}` accepts any string while editors still suggest 'splitter', the one value that
   * changes the rendering here.
   */
  type?: 'splitter' | (string & {});
  cls?: string;
  style?: string;
  desc?: string;
  iconClass?: string;
  iconStyle?: string;
  iconCls?: string;
  /** A submenu. */
  expand?: unknown;
  /** The id of its element, which changes with each rendering. */
  item_dom_id?: string;
  /**
   * Lets `primaryValue` look up whichever field the list names, and gives access to fields such as
   * `name` and `email`. They are `unknown`, so they need converting before they go into markup.
   */
  [field: string]: unknown;
}

/** What item templates read of their list. */
export interface ItemListConfig {
  /** The field that identifies an item. */
  cfg_primary_key: string;
  cfg_item_class?: string | null;
  /** An icon in front of each item. */
  cfg_icon_class?: string | null;
  cfg_has_checkbox?: boolean | 0 | 1 | null;
  cfg_single?: boolean | 0 | 1 | null;
  cfg_check_css?: string | null;
}

export interface ItemValues {
  component: ItemListConfig;
  item: ListItem;
}

/** The markup of one item. */
export type ItemTemplate = (values: ItemValues) => string;

export const menuItemTpl: ItemTemplate = ({ component, item }) =>
  itemOrSplitter(item, () =>
    itemElement(
      { component, item },
      'e_list_item e_m_item',
      {},
      dotHolder() + div('e_m_item_text', {}, textOf(item)),
    ),
  );

/**
 * Chooses its label without `textOf`: a `textKey` gives an escaped message, otherwise `html` goes
 * in as markup. The item's `text` is not read.
 */
export const fontFamilyItemTpl: ItemTemplate = ({ component, item }) =>
  itemOrSplitter(item, () =>
    itemElement(
      { component, item },
      'e_list_item e_m_item',
      { style: item.style || null },
      div(
        'e_m_item_text',
        {},
        icon('e_i e_i_wrap e_i_fs12 e_m_dot_display e_i_m_gray_dot e_m_dot_pos'),
        item.textKey ? message(item.textKey) : (item.html ?? ''),
      ),
    ),
  );

/**
 * The label comes from `textKey` alone; `desc` is plain text and is escaped here.
 */
export const fontSizeItemTpl: ItemTemplate = ({ component, item }) =>
  itemOrSplitter(item, () =>
    itemElement(
      { component, item },
      'e_list_item e_m_item',
      { style: item.style || null },
      [
        dotHolder(),
        div('e_m_item_text e_fontsize_item_text', {}, message(item.textKey)),
        div('e_fontsize_desc', {}, div('e_fontsize_desc_text', {}, escapeHtml(item.desc))),
      ].join(''),
    ),
  );

/**
 * Draws the id itself because it does not go through `itemOrSplitter`; an item of type 'splitter'
 * is rendered like any other here.
 */
export const bullistNumberItemTpl: ItemTemplate = ({ component, item }) => {
  drawId(item);
  const className = joinClassNames('e_list_item', component.cfg_item_class);
  return itemElement({ component, item }, className, {}, icon(item.iconCls ?? ''));
};

export const fontColorItemTpl: ItemTemplate = ({ component, item }) => {
  drawId(item);
  const className = joinClassNames(
    'e_list_item e_fs0 e_inline_block e_fontcolor_item',
    component.cfg_item_class,
    item.cls,
  );
  // An empty style is turned into null because `element` drops null but would write an empty
  // string as `style=""`.
  return itemElement({ component, item }, className, { style: item.style || null });
};

export const cellAlignItemTpl: ItemTemplate = ({ component, item }) => {
  drawId(item);
  const picture = icon(joinClassNames('e_i_img', item.iconCls));
  return itemElement({ component, item }, 'e_list_item e_cell_align_item', {}, picture);
};

// Parts of an item

export const menuItemCheckboxTpl: ItemTemplate = ({ component, item }) => {
  if (!component.cfg_has_checkbox) return '';
  const className = joinClassNames(
    'e_i e_i_wrap e_i_hover e_i_fs14 e_m_item_record',
    component.cfg_single ? 'e_i_select_radio' : 'e_i_select_checkbox',
    component.cfg_check_css,
  );
  // Carries the same `_id` as the surrounding item but its own command, so a click on the box can
  // be told from a click on the rest of the item.
  return icon(className, { _id: primaryValue({ component, item }), _clk: 'select' });
};

/**
 * The list's icon and the item's own icon are independent: both, either or neither may appear,
 * with the list's first. An `iconStyle` without an `iconClass` is enough for the second one.
 */
export const menuItemIconTpl: ItemTemplate = ({ component, item }) => {
  const { iconClass, iconStyle } = item;
  return [
    component.cfg_icon_class ? icon(`e_i e_i_wrap ${component.cfg_icon_class}`) : '',
    iconClass || iconStyle
      ? icon(joinClassNames('e_i e_i_wrap', iconClass), { style: iconStyle || null })
      : '',
  ].join('');
};

export const menuItemExpandTpl: ItemTemplate = ({ item }) =>
  item.expand ? icon('e_i e_i_wrap e_i_fs12 e_i_m_arrow_right e_m_ico_open') : '';

/** An item of a menu with its check box, icon, text and the arrow of its submenu. */
export const menuListItemTpl: ItemTemplate = ({ component, item }) =>
  itemOrSplitter(item, () =>
    itemElement(
      { component, item },
      joinClassNames('e_list_item e_m_item', component.cfg_item_class, item.cls),
      { style: item.style || null },
      [
        menuItemCheckboxTpl({ component, item }),
        menuItemIconTpl({ component, item }),
        div('e_m_item_text', {}, textOf(item)),
        menuItemExpandTpl({ component, item }),
      ].join(''),
    ),
  );

export const recipientItemTpl: ItemTemplate = ({ component, item }) => {
  drawId(item);
  // Both values are markup from here on and must not be escaped again. With name 'A' and email 'B'
  // there are two rows; with only email 'B' it takes the name's row and the second is left out.
  const name = textOf(item) || escapeHtml(item.name);
  const email = escapeHtml(item.email);
  const content = [
    div('e_ellipsis e_rcp_m_name', {}, name || email),
    name && email ? div('e_ellipsis e_rcp_m_email', {}, email) : '',
  ];
  return itemElement({ component, item }, 'e_list_item e_rcp_m_item', {}, content.join(''));
};

/**
 * Expects `drawId` to have run for this rendering; otherwise the element gets no id, or the one
 * from an earlier rendering.
 */
function itemElement(
  values: ItemValues,
  className: string,
  attributes: { style?: string | null },
  content = '',
): string {
  const { item_dom_id: id } = values.item;
  const common = { id, _id: primaryValue(values), _clk: 'itemclick' };
  return div(className, { ...common, ...attributes }, content);
}

function primaryValue({ component, item }: ItemValues): string {
  // `??` rather than `||` keeps a value of 0, which ends up as `_id="0"`. A missing value gives an
  // empty `_id`, which is still written.
  return String(item[component.cfg_primary_key] ?? '');
}

/**
 * The item comes as a callback so that it is built only after its id is drawn, and not at all for
 * a splitter. A splitter also has an id stored, but its element carries no id, value or command.
 */
function itemOrSplitter(item: ListItem, renderItem: () => string): string {
  drawId(item);
  return item.type === 'splitter' ? element('div', { class: 'e_m_item_splitter' }) : renderItem();
}

function drawId(item: ListItem): void {
  item.item_dom_id = generator.id();
}

function dotHolder(): string {
  return div(
    'e_i_wrap e_i_wrap_middle e_m_dot_wrap e_m_dot_display',
    {},
    icon('e_i e_i_middle e_i_fs12 e_i_m_gray_dot'),
  );
}
