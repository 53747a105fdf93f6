/*
 * Builds the markup around the editor's text: the frame, the toolbar with its buttons, and the
 * small layers for pasting, corrections, links, tables and images. Toolbar buttons are rendered
 * first, and `toolbarTpl` then receives their markup as items and joins it in order. Many parts
 * start with the shared `hidden` attributes, so the code that uses them has to show them. As in
 * the other templates, clicks are only named through `_clk`, and no state is kept.
 */
import { getMessage } from '../i18n/ravelinI18next.ts';
import { isScriptUrl } from '../utils/isScriptUrl.ts';
import { joinClassNames } from '../utils/joinClassNames.ts';
import { textboxTpl } from './controls.ts';
import { div, element, escapeHtml, hidden, icon, message, type Template } from './runtime.ts';

export interface EditorFrameValues {
  bodyContainerClass?: string;
  bodyContainerStyle?: string;
  bodyHolderClass?: string;
  bodyHolderStyle?: string;
}

/**
 * Returns two siblings without a common parent: the toolbar's place, hidden at first, and the
 * container with the body holder in it.
 */
export const editorFrameTpl: Template<EditorFrameValues> = (values = {}) =>
  [
    div('e_editor_toolbar_wrap', hidden),
    div(
      joinClassNames('e_editor_container_wrap', values.bodyContainerClass),
      { style: values.bodyContainerStyle || null },
      div(joinClassNames('e_editor_body_holder', values.bodyHolderClass), {
        style: values.bodyHolderStyle || null,
      }),
    ),
  ].join('');

export const hiddenIframeTpl: Template = () => element('iframe', hidden);

export interface ToolbarValues {
  /** `cfg_component_html` is markup, from the button templates. */
  items: { cfg_component_html: string }[];
}

/**
 * The default applies only when no argument is given at all; an object that is passed must have
 * `items`. The clearing element is added only after at least one item, so an empty toolbar has no
 * content. The mask is a sibling of the toolbar, which keeps it apart from the items.
 */
export const toolbarTpl: Template<ToolbarValues> = ({ items } = { items: [] }) =>
  [
    div(
      'e_editor_toolbar',
      {},
      ...items.map((item) => item.cfg_component_html),
      items.length > 0 ? div('e_clear') : '',
    ),
    div('e_alpha_40 e_abs_full e_editor_toolbar_mask', hidden),
  ].join('');

/**
 * The inner element has the same class as the toolbar's place in `editorFrameTpl`, so a search for
 * that class can find either one. Only the outer element is hidden.
 */
export const virtualToolbarTpl: Template = () =>
  div('e_editor_virtual_toolbar', hidden, div('e_editor_toolbar_wrap'));

export const virtualHorizontalScrollbarTpl: Template = () =>
  div(
    'e_scroll_static e_scroll_large e_editor_h_scroolbar_wrap',
    hidden,
    div('e_editor_h_scroolbar_inner'),
  );

export interface PlaceHolderValues {
  /** Markup. */
  placeholder?: string;
}

export const placeHolderTpl: Template<PlaceHolderValues> = ({ placeholder } = {}) =>
  div('e_editor_place_holder', {}, placeholder || '');

export const sourceCloseTrigger: Template = () =>
  div('e_editor_source_close', {}, message('editor.source.quit'));

// Toolbar buttons

export interface ToolbarButtonValues {
  cls?: string;
  /**
   * Becomes the `_id` attribute, or an empty one when missing.
   */
  name?: string;
  titleKey?: string;
  iconCls?: string;
}

export interface CommonButtonValues extends ToolbarButtonValues {
  style?: string;
}

/**
 * The whole button has one command, `exec`. Of the toolbar buttons, this is the one that hands on
 * a `style`.
 */
export const commonButton: Template<CommonButtonValues> = (values = {}) =>
  toolbarButton(
    'e_editor_toolbar_item e_editor_toolbar_b_wrap e_editor_toolbar_w',
    'exec',
    values,
    icon(joinClassNames('e_i e_i_fs16 e_i_hover', values.iconCls)),
    values.style,
  );

/**
 * Two commands are nested here: the button has `click`, and the arrow inside it has `open`. That
 * lets a click on the main part be told from one that opens the menu.
 */
export const menuButton: Template<ToolbarButtonValues> = (values = {}) =>
  toolbarButton(menuButtonClasses, 'click', values, iconWithArrow(values));

/**
 * Like `menuButton`, with an extra element in front of the icons for the colour.
 */
export const fontColorMenuButton: Template<ToolbarButtonValues> = (values = {}) =>
  toolbarButton(
    menuButtonClasses,
    'click',
    values,
    div('e_editor_color_b') + iconWithArrow(values),
  );

export interface LabelSelectorButtonValues extends ToolbarButtonValues {
  labelKey?: string;
}

/**
 * Here the whole button means `open`, so its arrow needs no command of its own. Without a label, a
 * non-breaking space takes its place.
 */
export const labelSelectorButton: Template<LabelSelectorButtonValues> = (values = {}) =>
  toolbarButton(
    'e_editor_toolbar_item e_selector e_editor_toolbar_selector_wrap',
    'open',
    values,
    [
      div('e_ellipsis e_selector_label', {}, message(values.labelKey) || '&nbsp;'),
      icon('e_i e_i_fs12 e_i_wrap e_i_hover e_i_editor_dd e_selector_open e_editor_selector_open'),
    ].join(''),
  );

/**
 * Has an `_id` but no `_clk`, so it names no command. All separators share this `_id`, which
 * therefore can't identify a single one.
 */
export const separator: Template = () =>
  div(
    'e_editor_toolbar_item e_editor_toolbar_separator',
    { _id: 'separator' },
    div('e_editor_toolbar_separator_b'),
  );

// Small layers over the text

export const pasteOptionTpl: Template = () =>
  div(
    'e_l_wrap e_l_box_shadow e_unselectable e_paste_m_wrap',
    hidden,
    div('e_paste_m_item', { _clk: 'keep_format' }, message('editor.paste.option.keep.format')),
    div('e_paste_m_item', { _clk: 'keep_plain' }, message('editor.paste.option.keep.plain')),
  );

/** Shown while a long paste is being cleaned. */
export const pasteRunningTpl: Template = () =>
  div(
    'e_l_wrap e_l_box_shadow e_paste_running',
    { ...hidden, role: 'status' },
    message('editor.paste.running'),
  );

export interface CorrectInlineOptionValues {
  correctText?: string;
}

/**
 * The suggestion is plain text and is escaped. Accepting and ignoring are separate commands, on
 * the text and on the icon.
 */
export const correctInlineOptionTpl: Template<CorrectInlineOptionValues> = ({ correctText } = {}) =>
  div(
    'e_l_wrap e_l_box_shadow e_unselectable e_smartcorrect_m_wrap',
    hidden,
    div(
      'e_smartcorrect_m_item e_inline_block',
      { _clk: 'accept_correct' },
      escapeHtml(correctText),
    ),
    icon('e_i e_i_hover e_i_fs14 e_i_delete e_smartcorrect_delete', {
      _clk: 'ignore_correct',
      title: getMessage('editor.spellcheck.ignore'),
    }),
  );

export const correctContainerTpl: Template = () => div('e_editor_correct_container');

/**
 * `visibility: hidden` keeps the frame's space in the layout while it can't be seen.
 */
export const correctHelpIframeTpl: Template = () =>
  element('iframe', {
    class: 'e_iframe e_smartcorrect_help_iframe',
    style: 'visibility: hidden;',
    frameBorder: '0',
    allowTransparency: 'true',
  });

export interface QuickLinkValues {
  /** Shows a text box with the address instead of the link. */
  editable?: unknown;
  href?: string;
  linkTarget?: string;
  /** Shortens a text to a length. */
  ellipsisCenter?: (text: string, maxLength: number) => string;
}

/**
 * Has two forms: a text box with an OK button while editing, otherwise the link with its edit and
 * remove controls. Without an `href`, both work with an empty string.
 */
export const quickLinkTpl: Template<QuickLinkValues> = (values = {}) => {
  const { editable, href = '', linkTarget, ellipsisCenter } = values;
  // The limit of 2048 replaces the text box's default of 254, which many addresses would exceed.
  if (editable) {
    return [
      textboxTpl({
        label: getMessage('compose.label.link.url'),
        cls: 'e_inline_block e_qlink_edit_link',
        maxlength: 2048,
        value: href,
      }),
      div('e_inline_block e_qlink_edit_ok', { _clk: 'ok' }, message('misctext.ok')),
    ].join('');
  }
  // A script address is kept out of `href`, so the browser has nothing to run on a click. `_link`
  // still holds the address as given, so code that reads it must make the same check before
  // opening it.
  const linkAttributes = {
    class: 'e_qlink_link',
    href: isScriptUrl(href) ? null : href,
    _clk: '1',
    _link: href,
    target: linkTarget || '_blank',
    rel: 'noopener noreferrer',
  };
  // Shortened before it is escaped: the other way round, the cut could fall inside an entity such
  // as the one for an ampersand. Only the visible text is shortened, to 40, while `href` and
  // `_link` keep the full address.
  const text = ellipsisCenter ? ellipsisCenter(href, 40) : href;
  return [
    div(
      'e_inline_block e_q_link_a_wrap e_ellipsis',
      {},
      element('a', linkAttributes, escapeHtml(text)),
    ),
    quickLinkControl('edit', 'misctext.edit', 'e_i e_i_v2 e_i_fs16 e_i_qlink_edit'),
    quickLinkControl('unlink', 'misctext.remove', 'e_i e_i_fs16 e_i_qlink_unlink'),
  ].join('');
};

/**
 * The trigger is hidden separately from the wrapper, so showing the wrapper doesn't show the
 * trigger.
 */
export const quickTableTpl: Template = () =>
  div(
    'e_quicktable_wrap',
    hidden,
    div('e_quicktable_trigger', { ...hidden, _clk: 'open' }, div('e_quicktable_trigger_i')),
    div('e_quicktable_h'),
    div('e_quicktable_v'),
  );

/**
 * The handles get classes from `e_img_resize_e` to `e_img_resize_es` and carry no `_clk`; only the
 * inner area does.
 */
export const imageResizeTpl: Template = () =>
  div(
    'e_img_resize_box',
    hidden,
    div('e_img_resize_inner', { _clk: 'inner' }),
    ...['e', 's', 'n', 'w', 'es'].map((side) => div(`e_img_resize_${side}`)),
  );

export const tableFocusInputTpl: Template = () =>
  div(
    'e_focus_input_wrap e_editor_focus_hwrap',
    {},
    element('input', { type: 'text', spellcheck: 'false' }),
  );

/**
 * Set after the templates that use it, which is fine as long as none of them is called while this
 * module loads.
 */
const menuButtonClasses = 'e_editor_toolbar_item e_editor_toolbar_m_b_wrap e_editor_toolbar_w';

/**
 * `content` is inserted as markup, so callers must have escaped any text in it. `titleKey` is a
 * message key and not the title itself.
 */
function toolbarButton(
  className: string,
  command: string,
  { cls, name, titleKey }: ToolbarButtonValues,
  content: string,
  style?: string,
): string {
  const attributes = { _id: name ?? '', _clk: command, title: getMessage(titleKey) };
  return div(joinClassNames(className, cls), { ...attributes, style: style || null }, content);
}

function iconWithArrow({ iconCls }: ToolbarButtonValues): string {
  return [
    icon(joinClassNames('e_i e_i_fs16 e_i_hover e_editor_toolbar_m_i', iconCls)),
    icon('e_i e_i_fs12 e_i_wrap e_i_hover e_editor_toolbar_m_open e_i_editor_dd', {
      _clk: 'open',
    }),
  ].join('');
}

function quickLinkControl(command: string, titleKey: string, className: string): string {
  const attributes = { _clk: command, title: getMessage(titleKey) };
  return div('e_inline_block e_qlink_i_wrap', attributes, icon(className));
}
