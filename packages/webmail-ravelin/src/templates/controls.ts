/*
 * Builds the markup of the kit's buttons, text boxes, selectors, check boxes, tips and upload
 * fields as strings, without touching the DOM or keeping state. Larger controls are put together
 * from smaller ones: a boolean field, for example, joins a check box to a selector or a text box.
 * No handler is attached here; a `_clk` attribute names the command that a click stands for, such
 * as `open` or `close`. Plain text is escaped on its way in, while fields described as markup are
 * inserted as given, so callers must escape whatever they put into those.
 */
import { getMessage } from '../i18n/ravelinI18next.ts';
import { joinClassNames } from '../utils/joinClassNames.ts';
import {
  attribute,
  div,
  element,
  escapeHtml,
  hidden,
  icon,
  message,
  type Template,
  type TextValues,
  textOf,
} from './runtime.ts';

export interface ButtonValues {
  cls?: string;
  /** The command of a click. */
  value?: string;
  style?: string;
  /** Markup. */
  html?: string;
  labelKey?: string;
  label?: string;
}

/**
 * The content comes from the first source that isn't empty: `html` unchanged, then the message of
 * `labelKey`, then `label` escaped. With all three set, only `html` is shown. The two variants
 * below pass their own classes through `cls`, so a change to the base classes reaches them too.
 */
export const buttonTpl: Template<ButtonValues> = (values = {}) => {
  const { cls, value, style, html, labelKey, label } = values;
  const className = joinClassNames('e_b e_unselectable e_inline_block', cls);
  // Without `type`, a button inside a form would submit it when clicked.
  return element(
    'button',
    { type: 'button', class: className, _clk: value ?? '', style: style || null },
    html || (labelKey ? message(labelKey) : escapeHtml(label)),
  );
};

/** The button that confirms. */
export const normalButtonTpl: Template<ButtonValues> = (values = {}) =>
  buttonTpl({ ...values, cls: joinClassNames('e_b_middle e_b_normal', values.cls) });

/** The button that dismisses. */
export const leastButtonTpl: Template<ButtonValues> = (values = {}) =>
  buttonTpl({ ...values, cls: joinClassNames('e_b_middle e_b_least', values.cls) });

export interface DialogTitleValues extends TextValues {
  /** Only `false` leaves out the close icon. */
  hasClose?: unknown;
}

export const dialogTitleTpl: Template<DialogTitleValues> = (values = {}) =>
  div(
    'e_d_title e_unselectable e_ellipsis',
    {},
    textOf(values),
    values.hasClose === false
      ? ''
      : icon(
          'e_i e_i_wrap e_i_hover e_i_fs16 e_i_close_bold e_d_close e_i_btn_background',
          closeAttributes(),
        ),
  );

export interface CheckboxValues extends TextValues {
  cls?: string;
  /** Attributes as markup. */
  attr?: string;
  /**
   * Chooses only the icon: `radio` gives the class `e_i_select_radio`, and no value gives
   * `e_i_select_checkbox`.
   */
  type?: 'checkbox' | 'radio';
}

/**
 * The box is drawn with an icon and has no native input, so the browser neither toggles it nor
 * submits it with a form.
 */
export const checkboxTpl: Template<CheckboxValues> = (values = {}) => {
  const { cls, attr, type } = values;
  const className = joinClassNames('e_unselectable e_checkbox_wrap', cls);
  const content = div(
    'e_select_wrap e_ellipsis e_i_hover e_checkbox_select_wrap e_text_btn',
    {},
    icon(`e_i e_i_wrap e_i_fs14 e_i_select_${type || 'checkbox'} e_checkbox_record`),
    textOf(values),
  );
  // Written out by hand because `attr` is a finished piece of markup and not a name with a value.
  // It goes in unescaped, unlike the `attr` of a text box.
  return `<div${attribute('class', className)} _clk="select"${attr ? ` ${attr}` : ''}>${content}</div>`;
};

export interface SelectorValues extends TextValues {
  cls?: string;
}

/**
 * An empty text becomes a non-breaking space, so the label still has a line of content.
 * `booleanSelectorTpl` relies on this, as it passes no text for the selector.
 */
export const selectorTpl: Template<SelectorValues> = (values = {}) =>
  div(
    joinClassNames('e_ellipsis e_selector', values.cls),
    { _clk: 'open' },
    div('e_selector_label', {}, textOf(values) || '&nbsp;'),
    icon('e_i e_i_wrap e_i_fs14 e_selector_open e_i_selector_dd e_i_hover'),
  );

export interface TextboxValues {
  cls?: string;
  /** What the box is for, where no visible label belongs to it. */
  label?: string;
  /** Attributes without quotes, such as `data-name=width`. */
  attr?: string;
  /** Shown by the kit, which hides it when there is text. */
  placeHolder?: string;
  id?: string;
  type?: string;
  /**
   * Missing, empty or 0 means 254.
   */
  maxlength?: string | number;
  /**
   * Any truthy value makes the box read-only.
   */
  readonly?: unknown;
  value?: string | number;
  /** Shown by the browser. */
  originalPlaceHolder?: string;
}

/**
 * The wrapper, and not the input, carries the classes, the extra attributes and the `focus`
 * command. `placeHolder` becomes an element of its own in front of the input, while
 * `originalPlaceHolder` becomes the native attribute, so setting both produces two hints.
 */
export const textboxTpl: Template<TextboxValues> = (values = {}) => {
  // The accessible name falls back to `placeHolder`, since the element that shows it isn't tied to
  // the input as a label.
  const input = element('input', {
    id: values.id || null,
    type: values.type || 'text',
    class: 'e_textbox_input',
    'aria-label': values.label || values.placeHolder || null,
    maxlength: values.maxlength || '254',
    readonly: values.readonly ? 'readonly' : null,
    value: values.value || null,
    placeholder: values.originalPlaceHolder || null,
  });
  const className = joinClassNames('e_textbox_wrap', values.cls);
  return [
    `<div${attribute('class', className)} _clk="focus"${plainAttributes(values.attr)}>`,
    values.placeHolder ? div('e_textbox_place', {}, escapeHtml(values.placeHolder)) : '',
    div('e_textbox_inner', {}, div('e_textbox_input_wrap', {}, input)),
    '</div>',
  ].join('');
};

export interface FieldTipsValues {
  text?: string;
}

export const textboxErrorTipsTpl: Template<FieldTipsValues> = ({ text } = {}) =>
  div('e_textbox_err_tips', { role: 'alert' }, escapeHtml(text));

export interface BooleanSelectorValues extends TextValues {
  cls?: string;
  /** Attributes without quotes. */
  attr?: string;
}

/** A selector that a check box switches on. */
export const booleanSelectorTpl: Template<BooleanSelectorValues> = (values = {}) => {
  // `cls` goes to the wrapper alone, and the text to the check box alone.
  const className = joinClassNames('e_fs0 e_boolean_selector_wrap', values.cls);
  return [
    `<div${attribute('class', className)}${plainAttributes(values.attr)}>`,
    enablingCheckbox(values),
    selectorTpl({ cls: 'e_inline_block e_field_border' }),
    '</div>',
  ].join('');
};

export interface BooleanTextboxValues extends TextValues {
  cls?: string;
  maxlength?: string | number;
}

/** A text box that a check box switches on. */
export const booleanTextboxTpl: Template<BooleanTextboxValues> = (values = {}) =>
  div(
    joinClassNames('e_fs0 e_boolean_textbox_wrap', values.cls),
    {},
    enablingCheckbox(values),
    textboxTpl({
      cls: 'e_inline_block e_field_border',
      label: values.textKey ? getMessage(values.textKey) : String(values.text ?? ''),
      maxlength: values.maxlength,
    }),
  );

/** Takes pasted text out of view. It has to be displayed to get the focus. */
export const pasteTextareaTpl: Template = () =>
  element(
    'div',
    { style: 'position: absolute; top: 0; left: -20000px' },
    element('textarea', { style: 'font-size: 12px', tabindex: -1, 'aria-hidden': 'true' }),
  );

export const messageTipsTpl: Template<TextValues> = (values = {}) =>
  div(
    'e_msg_tips_wrap',
    {},
    icon('e_i e_i_wrap e_i_close e_i_fs18 e_msg_tips_close', closeAttributes()),
    div('e_msg_tips_txt', {}, textOf(values)),
  );

export interface LoadingValues {
  cls?: string;
}

/**
 * Starts out hidden. `hidden` is spread into a new object, so the shared attributes stay unchanged
 * when `_load_t` is added.
 */
export const loadingTpl: Template<LoadingValues> = ({ cls } = {}) =>
  div(
    joinClassNames('e_abs_full e_loading_wrap', cls),
    { ...hidden, _load_t: '1' },
    div(
      'e_loading_img_wrap e_loading_center e_loading_big',
      {},
      element('img', { class: 'e_loading_img e_loading_img_center', src: loadingImage, alt: '' }),
    ),
  );

/**
 * The file input lies inside the trigger, next to its text, so that a click there can reach it. It
 * is created without `multiple`, for one file at a time. The name box starts with a non-breaking
 * space as its content.
 */
export const fileUploadComboTpl: Template = () =>
  div(
    'file_upload_combo',
    {},
    div(
      'e_b_least file_upload_browse file_upload_trigger',
      {},
      div('e_abs_full', {}, fileInput()),
      message('misctext.browse'),
    ),
    div('e_ellipsis e_field_border file_upload_name', {}, '&nbsp;'),
  );

/** An invisible file input that covers its trigger. */
export function fileInput(isMultiple = false): string {
  return element('input', {
    type: 'file',
    class: 'e_alpha_0 file_uploader_input',
    multiple: isMultiple && 'multiple',
  });
}

/**
 * Picks out only the text fields. Passing all values on would put the caller's `cls` on the check
 * box as well as on the wrapper.
 */
function enablingCheckbox({ textKey, text, html }: TextValues): string {
  const cls = 'e_inline_block e_boolean_field_mix e_boolean_selector_checkbox';
  return checkboxTpl({ cls, textKey, text, html });
}

/**
 * Shared by the dialog title and the message tips, so both closing icons send the same command.
 * The title is looked up at each call, not once when the module loads.
 */
function closeAttributes() {
  return { _clk: 'close', title: getMessage('misctext.close') };
}

/** Escaped quotes can't end a value here, so an event handler has to be kept out by its name. */
function plainAttributes(attributes: string | undefined): string {
  // The separating space is part of the result, so callers append it directly to the attribute
  // before it.
  if (!attributes) return '';
  // Only an `on` that starts a name followed by `=` is changed: `data-name=width onclick=x`
  // becomes `data-name=width data-onclick=x`. The `on` in `value=on` stays, because it follows an
  // equals sign and not a space, a slash or the start.
  return ` ${escapeHtml(attributes).replace(/(^|[\s/])on(?=[^\s=]*\s*=)/gi, '$1data-on')}`;
}

/**
 * Encoding is needed because a bare `#`, as in the stroke colour, would start the fragment of the
 * URL and cut the image short. The constant is set after the templates are defined, which works
 * because `loadingTpl` reads it only when called; a call while this module is still loading would
 * throw.
 */
const loadingImage = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32" fill="none" stroke="#8a919f" stroke-width="3" stroke-linecap="round"><path d="M16 4a12 12 0 0 1 12 12"><animateTransform attributeName="transform" type="rotate" from="0 16 16" to="360 16 16" dur="0.9s" repeatCount="indefinite"/></path></svg>',
)}`;
