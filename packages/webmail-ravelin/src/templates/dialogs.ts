/*
 * Builds the markup of the editor's dialogs for cells, row colours, tables and image upload. Each
 * template passes a title key and a list of field strings to `dialog`, which puts the title first,
 * then the wrapped fields, then the OK and Cancel buttons. No values are filled in here: the
 * fields start out empty, and a class such as `e_cell_width` tells one from another.
 */
import {
  booleanSelectorTpl,
  booleanTextboxTpl,
  checkboxTpl,
  dialogTitleTpl,
  fileUploadComboTpl,
  leastButtonTpl,
  loadingTpl,
  normalButtonTpl,
} from './controls.ts';
import { div, element, message, type Template } from './runtime.ts';

/** The buttons of a dialog or form: `ok` and `cancel`. */
export function okCancelButtons(className = 'e_b_wrap e_b_wrap_r'): string {
  // The `value` of each button becomes its `_clk` command.
  return div(
    className,
    {},
    normalButtonTpl({ labelKey: 'misctext.ok', value: 'ok' }),
    leastButtonTpl({ labelKey: 'misctext.cancel', value: 'cancel' }),
  );
}

export const cellSettingsDialogTpl: Template = () =>
  dialog('editor.label.cell.settings', [
    booleanTextboxTpl({
      textKey: 'editor.label.cell.width',
      cls: 'e_table_field e_cell_width',
      maxlength: 5,
    }),
    booleanTextboxTpl({
      textKey: 'editor.label.cell.height',
      cls: 'e_table_field e_cell_height',
      maxlength: 5,
    }),
    booleanSelectorTpl({
      textKey: 'editor.label.background.color',
      cls: 'e_table_field e_cell_background_color',
    }),
    checkboxTpl({ textKey: 'editor.cell.apply.all', cls: 'e_inline_block e_cell_apply_all' }),
  ]);

export const interlaceSettingsDialogTpl: Template = () =>
  dialog('editor.label.interlace.settings', [
    booleanSelectorTpl({
      textKey: 'editor.label.row.odd.color',
      cls: 'e_table_field e_row_odd_color',
    }),
    booleanSelectorTpl({
      textKey: 'editor.label.row.even.color',
      cls: 'e_table_field e_row_even_color',
    }),
  ]);

export const tableSettingsDialogTpl: Template = () =>
  dialog('editor.label.table.settings', [
    booleanSelectorTpl({
      textKey: 'editor.label.border.size',
      cls: 'e_table_field e_table_border_size',
    }),
    booleanSelectorTpl({
      textKey: 'editor.label.border.color',
      cls: 'e_table_field e_table_border_color',
    }),
    booleanSelectorTpl({
      textKey: 'editor.label.cell.spacing',
      cls: 'e_table_field e_table_cell_spacing',
    }),
  ]);

/**
 * The loading layer comes before the title, as a sibling of the dialog's parts and not inside its
 * content. The upload area is passed as one single field, so no separator gets between `center`
 * and `bottom`.
 */
export const imageUploadDialogTpl: Template = (values) => {
  const center = div(
    'img_upload_center',
    {},
    div('e_ellipsis e_field_label_wrap img_upload_label', {}, message('compose.label.file.select')),
    fileUploadComboTpl(values),
  );
  const corners = ['tl', 'tr', 'bl', 'br'].map((corner) => div(`img_upload_${corner}`));
  // Left empty here, as a place for text.
  const note = div('e_text_light img_upload_txt');
  const bottom = div('img_upload_bottom', {}, ...corners, note);
  return loadingTpl() + dialog('compose.label.image.local.upload', [center + bottom]);
};

/**
 * Stands between fields only, not after the last: four fields get three of these.
 */
const fieldEnd = element('div', { style: 'clear: both; overflow: hidden' });

/** The buttons are outside the wrapper, so their clicks go to the dialog and not to its form. */
function dialog(textKey: string, fields: string[]): string {
  return [
    dialogTitleTpl({ textKey }),
    div('e_d_content_wrap e_l_component_wrap', {}, fields.join(fieldEnd)),
    okCancelButtons('e_b_wrap e_b_wrap_r e_d_button_wrap'),
  ].join('');
}
