/*
 * Shows the menus, toolbar and message parts of an imperative widget kit inside React. Menus are
 * described by functions that return a config, and a click builds a menu from one and anchors it
 * to the clicked button. The editor parts come from templates as HTML strings, which a small
 * component writes into the page, while the message is a live widget tied to a component's mount
 * and unmount.
 */
import { useEffect, useRef } from 'react';
import {
  BooleanSelectionMenuList,
  bullistNumberItemTpl,
  bullistNumberMenuTpl,
  commonButton,
  createClass,
  domUtils,
  FloatingSelectBox,
  fontColorMenuButton,
  labelSelectorButton,
  Menu,
  type MenuConfig,
  MenuList,
  menuButton,
  NeonTips,
  pasteOptionTpl,
  quickLinkTpl,
  RecipientMenu,
  separator,
  splitter,
  toolbarTpl,
  truncateMiddle,
} from 'webmail-ravelin';
import { CorVaneButton } from '#web/components/index.ts';
import { Specimen, Specimens } from './Specimen.tsx';

/**
 * Combines a plain menu list with the floating select box, for the menu whose items are pictures
 * instead of text.
 */
class PictureList extends createClass({ Extends: MenuList, Implements: [FloatingSelectBox] }) {}

const sizes = ['10 px', '12 px', '14 px', '18 px', '24 px', '36 px'];

/**
 * The keys serve as specimen labels. The values are functions, so each click gets fresh config
 * objects and no menu shares its items with one opened earlier. In the picture menu, the value
 * 'decimal' becomes the icon class 'e_i e_i_img e_i_list_decimal'.
 */
const menus: Record<string, () => MenuConfig> = {
  'with submenus': () => ({
    cfg_component: {
      type: MenuList,
      args: {
        cfg_items: [
          { value: 'row', textKey: 'editor.row.insert.before' },
          { value: 'column', textKey: 'editor.column.insert.before' },
          splitter(),
          { value: 'align', text: 'Alignment', iconClass: 'e_i_alignleft', expand: sizeMenu() },
          { value: 'clear', textKey: 'editor.clear.format', iconClass: 'e_i_removeformat' },
        ],
      },
    },
  }),
  'with one selected item': sizeMenu,
  'with check boxes': () => ({
    cfg_component: {
      type: BooleanSelectionMenuList,
      args: {
        cfg_items: sizes.map((text) => ({ value: text, text })),
        cfg_single: 0,
        cfg_has_checkbox: 1,
        cfg_click_as_select: 1,
      },
    },
  }),
  'of pictures': () => ({
    cfg_content_render: bullistNumberMenuTpl,
    cfg_content_render_args: {
      titleKey: 'editor.number.list.lib',
      selectBoxClass: 'e_number_selector',
    },
    cfg_component: {
      type: PictureList,
      args: {
        cfg_items: ['decimal', 'lower_alpha', 'lower_roman', 'upper_alpha', 'upper_roman'].map(
          (value) => ({ value, iconCls: `e_i e_i_img e_i_list_${value}` }),
        ),
        cfg_render_handler: bullistNumberItemTpl,
        cfg_item_class: 'e_bullist_number_item',
        cfg_item_wrap_class: 'e_bullist_number_items_wrap',
      },
    },
  }),
};

/**
 * Serves both as a menu of its own and as the submenu under Alignment. Being a function
 * declaration, it is hoisted, so the table above can refer to it.
 */
function sizeMenu(): MenuConfig {
  return {
    cfg_component: {
      type: BooleanSelectionMenuList,
      args: {
        cfg_items: sizes.map((text) => ({ value: text, text })),
        cfg_icon_class: BooleanSelectionMenuList.defaultIconClass,
        cfg_click_as_select: 1,
      },
    },
  };
}

/**
 * The names differ on purpose in what they ask of the layout: a short one, a long hyphenated one
 * and one in Japanese script.
 */
const people = [
  { value: 1, name: 'Ann Whitfield', email: 'ann.whitfield@example.com' },
  { value: 2, name: 'Andrea Castellanos-Montgomery', email: 'andrea@example.com' },
  { value: 3, name: '安藤 健太', email: 'kenta.ando@example.com' },
];

function openRecipients(trigger: HTMLElement) {
  const menu = new RecipientMenu({ cfg_content_render_args: { tipsTextKey: 'Mention someone' } });
  // The list is filled before the menu is shown, so it opens with the people in it. If the menu
  // returns no list, filling is skipped and the menu is still shown.
  menu.getRecipientMenuList()?.replaceItems(people);
  menu.show({ trigger, verticalSpacing: 4 });
}

function Markup({ html }: { html: string }) {
  const ref = useRef<HTMLDivElement>(null);
  // Writing innerHTML replaces the earlier content as a whole, so a change of html needs no
  // cleanup. React renders no children into this div and so does not touch what is written here.
  useEffect(() => {
    if (!ref.current) return;
    ref.current.innerHTML = html;
    // Parts with this class are shown explicitly, since here no editor does it; the link specimen
    // wraps its markup in that class for this purpose.
    for (const hidden of domUtils.find(ref.current, '.e_l_wrap', true)) domUtils.show(hidden);
  }, [html]);
  // The relative position makes this div the reference for absolutely positioned parts, so they
  // stay inside their specimen.
  return <div ref={ref} style={{ position: 'relative', minWidth: 360, minHeight: 72 }} />;
}

function Tip() {
  const ref = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const tip = new NeonTips({
      cfg_dom_node: ref.current,
      cfg_component_render_args: { text: 'Your draft is being saved' },
    });
    // Hiding the element first makes show start from a hidden tip.
    domUtils.hide(tip.el);
    tip.show();
    // Disposal on unmount ties the tip's life to the specimen, so switching sections does not
    // leave it behind.
    return () => tip.dispose();
  }, []);
  return <div ref={ref} />;
}

/**
 * Shared by the buttons below, each of which spreads it and adds its own icon and, for two of
 * them, a state class.
 */
const button = { name: 'button', titleKey: 'editor.image.insert' };
/**
 * Built once at load. Each helper returns an HTML string, which the final map wraps in the object
 * form that the template takes as an item. No toolbar widget is created from it, so this specimen
 * shows looks and not behaviour.
 */
const toolbar = toolbarTpl({
  items: [
    labelSelectorButton({ name: 'size', labelKey: 'editor.font.size.default' }),
    separator(),
    commonButton({ ...button, iconCls: 'e_i_image' }),
    commonButton({ ...button, iconCls: 'e_i_hr', cls: 'e_editor_toolbar_b_on' }),
    commonButton({ ...button, iconCls: 'e_i_spellcheck', cls: 'e_editor_toolbar_b_disable' }),
    menuButton({ ...button, iconCls: 'e_i_alignleft' }),
    fontColorMenuButton({ ...button, iconCls: 'e_i_textindent' }),
  ].map((html) => ({ cfg_component_html: html })),
});

/**
 * The long address gives the shortening something to do; truncateMiddle is passed as a function
 * for the template to apply.
 */
const link = quickLinkTpl({
  href: 'https://example.com/a/rather/long/address/that/does/not/fit',
  ellipsisCenter: truncateMiddle,
});

export function OlderKitMenus() {
  // The menus use currentTarget as trigger, which is the button itself even when the click lands
  // on an element inside it.
  return (
    <>
      <Specimens title="Menus">
        {Object.entries(menus).map(([label, getConfig]) => (
          <Specimen key={label} label={label}>
            <CorVaneButton
              onClick={(event) =>
                new Menu(getConfig()).show({ trigger: event.currentTarget, verticalSpacing: 4 })
              }
            >
              Open
            </CorVaneButton>
          </Specimen>
        ))}
        <Specimen label="of recipients">
          <CorVaneButton onClick={(event) => openRecipients(event.currentTarget)}>
            Open
          </CorVaneButton>
        </Specimen>
      </Specimens>
      <Specimens title="Editor">
        <Specimen label="toolbar">
          <Markup html={toolbar} />
        </Specimen>
        <Specimen label="link">
          <Markup html={`<div class="e_l_wrap e_l_box_shadow e_qlink_wrap">${link}</div>`} />
        </Specimen>
        <Specimen label="after pasting">
          <Markup html={pasteOptionTpl()} />
        </Specimen>
        <Specimen label="message">
          <Tip />
        </Specimen>
      </Specimens>
    </>
  );
}
