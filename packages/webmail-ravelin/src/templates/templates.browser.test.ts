/*
 * Renders the templates of five modules in a real browser and checks the DOM they produce. Two
 * tables list the templates with their text fields and drive the script test, which puts hostile
 * strings into those fields. The other tests pin down which text wins, how zero and missing values
 * are treated, how item ids change and where dialog buttons sit. `render` looks a template up by
 * name and attaches its output to the page, which is emptied before each test.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { Component } from '../component/Component.ts';
import * as domUtils from '../dom/domUtils.ts';
import * as controls from './controls.ts';
import * as dialogs from './dialogs.ts';
import * as chrome from './editorChrome.ts';
import type { ItemTemplate, ListItem } from './menuItems.ts';
import * as menuItems from './menuItems.ts';
import * as menus from './menus.ts';

declare global {
  interface Window {
    /**
     * Lives on `window` because inline handlers in the hostile strings look it up there by name.
     * It is optional so that the test can delete it again.
     */
    onHostileScript?: () => void;
  }
}

/** The fields of each template that hold text. */
const textFields: Record<string, string[]> = {
  dialogTitleTpl: ['text', 'textKey'],
  buttonTpl: ['cls', 'value', 'style', 'labelKey', 'label'],
  normalButtonTpl: ['cls', 'value', 'style', 'labelKey', 'label'],
  leastButtonTpl: ['cls', 'value', 'style', 'labelKey', 'label'],
  checkboxTpl: ['cls', 'type', 'textKey', 'text'],
  selectorTpl: ['cls', 'textKey', 'text'],
  textboxTpl: [
    ...['cls', 'attr', 'placeHolder', 'id', 'type', 'maxlength', 'readonly', 'value'],
    'originalPlaceHolder',
  ],
  textboxErrorTipsTpl: ['text'],
  booleanSelectorTpl: ['cls', 'attr', 'textKey', 'text'],
  booleanTextboxTpl: ['cls', 'maxlength', 'textKey', 'text'],
  pasteTextareaTpl: [],
  messageTipsTpl: ['textKey', 'text'],
  loadingTpl: ['cls'],
  fileUploadComboTpl: [],
  cellSettingsDialogTpl: [],
  interlaceSettingsDialogTpl: [],
  tableSettingsDialogTpl: [],
  imageUploadDialogTpl: [],
  bullistNumberMenuTpl: ['titleKey', 'selectBoxClass'],
  fontColorMenuTpl: [],
  fontFamilyMenuTpl: [],
  fontSizeMenuTpl: [],
  fontSettingsTpl: [],
  spellSuggestionTpl: [],
  cellAlignMenuTpl: [],
  tableContextMenuTpl: [],
  tableGeneratorTpl: [],
  linkFormTpl: ['hasText'],
  networkImageFormTpl: [],
  imageUploadTpl: [],
  recipientMenuTpl: ['tipsTextKey'],
  editorFrameTpl: [
    ...['bodyContainerClass', 'bodyContainerStyle', 'bodyHolderClass', 'bodyHolderStyle'],
  ],
  hiddenIframeTpl: [],
  placeHolderTpl: [],
  sourceCloseTrigger: [],
  virtualHorizontalScrollbarTpl: [],
  virtualToolbarTpl: [],
  toolbarTpl: [],
  commonButton: ['cls', 'name', 'titleKey', 'iconCls', 'style'],
  menuButton: ['cls', 'name', 'titleKey', 'iconCls'],
  fontColorMenuButton: ['cls', 'name', 'titleKey', 'iconCls'],
  labelSelectorButton: ['cls', 'name', 'titleKey', 'labelKey'],
  separator: [],
  correctContainerTpl: [],
  correctHelpIframeTpl: [],
  correctInlineOptionTpl: ['correctText'],
  pasteOptionTpl: [],
  quickLinkTpl: ['href', 'linkTarget'],
  quickTableTpl: [],
  imageResizeTpl: [],
  tableFocusInputTpl: [],
};

/**
 * `value` is included because the test list names it as its primary key, so the hostile text also
 * reaches the `_id` attribute.
 */
const itemFields = ['value', 'textKey', 'text', 'desc', 'style', 'cls', 'iconCls', 'iconClass'];
const itemTemplates: Record<string, string[]> = {
  menuItemTpl: itemFields,
  menuItemCheckboxTpl: itemFields,
  menuItemIconTpl: [...itemFields, 'iconStyle'],
  menuItemExpandTpl: itemFields,
  bullistNumberItemTpl: itemFields,
  fontColorItemTpl: itemFields,
  fontFamilyItemTpl: itemFields,
  fontSizeItemTpl: itemFields,
  cellAlignItemTpl: itemFields,
  menuListItemTpl: [...itemFields, 'iconStyle'],
  recipientItemTpl: [...itemFields, 'name', 'email'],
};

/**
 * Each string tries another way out of its place: plain elements, closing a double or single
 * quote, splitting an unquoted attribute, a script address, and closing a textarea. The address
 * with a space and a tab is there because browsers strip both before they read the scheme. The
 * pictures use `x:` since it fails to load, which would fire `onerror`.
 */
const hostileTexts = [
  '<img src=x: onerror=onHostileScript()>',
  '"><img src=x: onerror=onHostileScript()><i a="',
  `' onclick='onHostileScript()' x='`,
  '" onclick="onHostileScript()" autofocus onfocus="onHostileScript()" x="',
  'x onclick=onHostileScript() onmouseover=onHostileScript()',
  'x/onclick=onHostileScript()',
  'javascript:onHostileScript()',
  ' java\tscript:onHostileScript()',
  '</textarea><script>onHostileScript()</script>',
];

/**
 * One lookup by name for all modules; if two exported the same name, the later spread would win.
 * The cast goes through `unknown` because the templates take different values.
 */
const templates = {
  ...controls,
  ...dialogs,
  ...menus,
  ...chrome,
  ...menuItems,
} as unknown as Record<string, (values?: object) => string>;

/**
 * Every option is switched on so that the optional parts are rendered too: without
 * `cfg_has_checkbox`, for example, the check box template returns nothing. `as const` keeps the 1
 * from widening to `number`, which the config type does not accept.
 */
const list = {
  cfg_primary_key: 'value',
  cfg_has_checkbox: 1 as const,
  cfg_item_class: 'item',
  cfg_icon_class: 'icon',
  cfg_check_css: 'check',
};

beforeEach(() => document.body.replaceChildren());

/**
 * The host is attached to the document so that its elements are live when they are checked. A name
 * that is not in `templates` gives an empty host, not an error.
 */
function render(name: string, values?: object): HTMLElement {
  const host = document.createElement('div');
  host.innerHTML = templates[name]?.(values) ?? '';
  document.body.append(host);
  return host;
}

test('no text can run a script', async () => {
  const onHostileScript = vi.fn();
  window.onHostileScript = onHostileScript;
  const withHostileTexts = (fields: string[], text: string) =>
    Object.fromEntries(fields.map((field) => [field, text]));
  const cases = [
    ...Object.entries(textFields).map(([name, fields]) => ({ name, fields, isItem: false })),
    ...Object.entries(itemTemplates).map(([name, fields]) => ({ name, fields, isItem: true })),
  ];
  // 51 templates from the first table and 11 from the second. Adding or removing an entry means
  // changing this number too.
  expect(cases).toHaveLength(62);
  for (const { name, fields, isItem } of cases) {
    // Each field alone, since some win over others, and all of them together.
    for (const shown of [...fields.map((field) => [field]), fields]) {
      // A template with three fields gets four sets of values, so 4 × 9 = 36 renderings. One
      // without fields has just the empty set and is still rendered nine times.
      for (const text of hostileTexts) {
        const item = withHostileTexts(shown, text);
        const linkTarget = name === 'quickLinkTpl' ? '_self' : undefined;
        // The item is spread last, so a hostile `linkTarget` replaces the '_self' set above when
        // that field is under test.
        const host = render(
          name,
          isItem ? { component: list, item } : { linkTarget, items: [], ...item },
        );
        const nodes = [...host.querySelectorAll<HTMLElement>('*')];
        // `script` is looked for as an element because one inserted through `innerHTML` does not
        // run and so would never call the spy. The `x:` prefix limits the pictures to those from
        // the hostile strings.
        expect(host.querySelector('script, img[src^="x:"]'), `${name} ${shown} ${text}`).toBeNull();
        for (const node of nodes) {
          // Finds handlers by their attribute, since something like `onclick` would stay silent
          // without a click.
          const handler = node.getAttributeNames().find((attribute) => attribute.startsWith('on'));
          expect(handler, `${name} ${shown} ${text}`).toBeUndefined();
          // `protocol` is read from the address as the browser parsed it, so a script link is
          // recognised even when its scheme is written with a space or tab inside.
          if (node.matches('a[href]')) expect(node).toHaveProperty('protocol', 'http:');
        }
        host.remove();
      }
    }
  }
  // Markup that got through would have failed to load its picture by now.
  const picture = new Image();
  await new Promise((resolve) => {
    picture.onerror = resolve;
    picture.src = 'x:';
  });
  // Complements the checks on the DOM: it catches a handler that ran even if its element has been
  // removed since.
  expect(onHostileScript).not.toHaveBeenCalled();
  delete window.onHostileScript;
});

describe('texts', () => {
  // The cases pin the order of precedence: `textKey` before `text` before `html`, except that a
  // button's `html` beats its `labelKey`. With nothing set, a selector shows a no-break space. A
  // key without a message is shown as it stands, and as text, even if it contains angle brackets.
  test.each([
    ['selectorTpl', { textKey: 'misctext.ok', text: 'text' }, 'OK'],
    ['selectorTpl', { text: '<b>', html: '<b>markup</b>' }, '<b>'],
    ['selectorTpl', { html: '<b>markup</b>' }, 'markup'],
    ['selectorTpl', {}, '\u00a0'],
    ['selectorTpl', { textKey: 'a <key> without text' }, 'a <key> without text'],
    ['buttonTpl', { html: '<i>markup</i>', labelKey: 'misctext.ok' }, 'markup'],
    ['tableGeneratorTpl', {}, '0 × 0'],
    ['recipientMenuTpl', { tipsTextKey: 'missing.key' }, 'missing.key'],
  ])('%s with %j', (name, values, text) => {
    expect(render(name, values).textContent).toBe(text);
  });
});

test('values that are not set leave their attributes out', () => {
  const input = render('textboxTpl', { maxlength: 0, value: 0 }).querySelector('input');
  // For a text box 0 counts as not set: `maxlength` falls back to 254 and `value` is left out.
  expect(input?.outerHTML).toBe('<input type="text" class="e_textbox_input" maxlength="254">');
  // Here 0 does not count as false: the close button stays for 0 and goes for `false`.
  expect(render('dialogTitleTpl', { hasClose: 0 }).querySelector('[_clk=close]')).not.toBeNull();
  expect(render('dialogTitleTpl', { hasClose: false }).querySelector('[_clk=close]')).toBeNull();
  // An item's value may well be 0.
  const item = { value: 0, text: 'None' };
  expect(
    render('menuItemTpl', { component: list, item }).querySelector('[_id="0"]'),
  ).not.toBeNull();
});

test('each rendering gives an item a new id', () => {
  const item: ListItem = { value: 'a', text: 'A' };
  const template = menuItems.menuItemTpl as ItemTemplate;
  template({ component: list, item });
  // Has to be saved before the second rendering, which overwrites the id on the same item.
  const firstId = item.item_dom_id;
  const node = domUtils.append(document.body, template({ component: list, item }));
  expect(node.id).toBe(item.item_dom_id);
  expect(node.id).not.toBe(firstId);
  // Compared as a whole string to show that a splitter carries neither an id nor a click command.
  expect(template({ component: list, item: { type: 'splitter' } })).toBe(
    '<div class="e_m_item_splitter"></div>',
  );
});

test('the buttons of a dialog are outside its form', () => {
  for (const name of [
    'cellSettingsDialogTpl',
    'interlaceSettingsDialogTpl',
    'tableSettingsDialogTpl',
    'imageUploadDialogTpl',
  ]) {
    const host = render(name);
    const form = host.querySelectorAll<HTMLElement>('.e_l_component_wrap');
    expect(form).toHaveLength(1);
    // Created on the wrapper so that the wrapper is a component's node, as in use; the loop below
    // then checks that no button lies within one.
    new Component({ cfg_dom_node: form[0] });
    for (const command of ['ok', 'cancel', 'close']) {
      // A missing button fails as well: `?.` then gives undefined, which `toBeNull` does not
      // accept.
      expect(host.querySelector(`[_clk=${command}]`)?.closest('[jstype]')).toBeNull();
    }
  }
});

test('a link shows a shortened address', () => {
  // Quotes and a tag in the address show that it survives both the attribute and the escaping
  // unchanged.
  const href = 'https://example.com/"quoted"/<b>';
  // A simple replacement for the shortening function, which makes the length passed by the
  // template visible: the ten characters expected below are a quarter of 40.
  const ellipsisCenter = (text: string, length: number) => text.slice(0, length / 4);
  const link = render('quickLinkTpl', { href, ellipsisCenter }).querySelector('a');
  // No `linkTarget` was given, so '_blank' is the template's default.
  expect([link?.getAttribute('href'), link?.textContent, link?.target]).toEqual([
    href,
    'https://ex',
    '_blank',
  ]);
});
