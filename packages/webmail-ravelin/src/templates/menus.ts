/*
 * Builds the markup of the editor's drop-down panels, its link and image forms, and the recipient
 * menu. Templates mostly pass their parts to `panel`, which supplies the wrapper, and leave empty,
 * class-named divs as places for lists. Visible texts come from `message`, already escaped, while
 * labels for `textboxTpl` are handed over as plain text from `getMessage`. `fontSettingsTpl` and
 * `imageUploadTpl` return their content without a wrapper.
 */
import { getMessage } from '../i18n/ravelinI18next.ts';
import { joinClassNames } from '../utils/joinClassNames.ts';
import { fileInput, textboxTpl } from './controls.ts';
import { okCancelButtons } from './dialogs.ts';
import { div, hidden, icon, message, type Template } from './runtime.ts';

// Each panel has one `e_l_component_wrap`, on which the menu creates its list or form.

export interface BullistNumberMenuValues {
  titleKey?: string;
  selectBoxClass?: string;
}

export const bullistNumberMenuTpl: Template<BullistNumberMenuValues> = (values = {}) =>
  panel(
    div('e_ellipsis e_bullist_number_title', {}, message(values.titleKey)),
    div('e_bullist_number_items_wrap'),
    floatingSelectBox(values.selectBoxClass),
  );

export const cellAlignMenuTpl: Template = () =>
  panel(div('e_cell_align_items_wrap'), floatingSelectBox('e_cell_align_selector'));

/**
 * Stays without a wrapper because the font colour, family and size menus place it inside their own
 * panel, which would otherwise contain two.
 */
export const fontSettingsTpl: Template = () => div('e_font_settings_wrap');

export const fontColorMenuTpl: Template = (values) =>
  panel(
    div(
      'e_fontcolor_l_title_wrap',
      {},
      div('e_fontcolor_l_preview'),
      div('e_fontcolor_l_title', {}, message('editor.color.subject')),
    ),
    div('e_fontcolor_l_top e_fs0'),
    div('e_fontcolor_l_center e_fs0'),
    div(
      'e_fontcolor_l_title_wrap',
      {},
      div('e_fontcolor_l_title', {}, message('editor.color.normal')),
    ),
    div('e_fontcolor_l_bottom e_fs0'),
    fontSettingsTpl(values),
  );

export const fontFamilyMenuTpl: Template = (values) =>
  panel(
    div('e_scroll e_scroll_auto_y e_fontfamily_scroll_wrap', {}, div('e_fontfamily_l_wrap')),
    fontSettingsTpl(values),
  );

export const fontSizeMenuTpl: Template = (values) =>
  panel(div('e_font_sizelist_wrap'), fontSettingsTpl(values));

export const spellSuggestionTpl: Template = () =>
  panel(
    div('e_scroll e_scroll_auto_y e_spell_list_top', {}, div('e_spell_suggestion_wrap')),
    div('e_spell_list_bottom'),
  );

/**
 * Just the empty wrapper; the menu supplies all of the content.
 */
export const tableContextMenuTpl: Template = () => panel();

/**
 * Starts at a selection of nothing: the two zeros fill the message, giving '0 × 0', and the
 * highlighted area has no width or height to match.
 */
export const tableGeneratorTpl: Template = () =>
  panel(
    div('e_table_gen_info', {}, message('editor.table.col.row', 0, 0)),
    div(
      'e_table_gen_cell',
      { _clk: 'select' },
      div('e_abs_top_left e_table_gen_cell_on', { style: 'width: 0; height: 0' }),
    ),
  );

export interface LinkFormValues {
  /**
   * Only its truthiness counts: it decides whether the form has a title field, and is not itself
   * written into the markup.
   */
  hasText?: unknown;
}

export const linkFormTpl: Template<LinkFormValues> = ({ hasText } = {}) => {
  const label = 'e_ellipsis e_field_label_wrap e_linkform_label_wrap';
  const fields = [
    div(
      'e_field_wrap e_linkform_field_wrap',
      {},
      div(label, {}, message('compose.label.link.url')),
      textboxTpl({
        label: getMessage('compose.label.link.url'),
        cls: 'e_textbox_border e_linkform_field_href',
        maxlength: 2048,
      }),
    ),
  ];
  // Appended after the address field, so the address stays first in both variants of the form.
  if (hasText) {
    fields.push(
      div(
        'e_field_wrap e_linkform_field_wrap e_linkform_field_text',
        {},
        div(label, {}, message('compose.label.link.url.title')),
        textboxTpl({
          label: getMessage('compose.label.link.url.title'),
          cls: 'e_textbox_border e_linkform_field_text',
          maxlength: 1024,
        }),
      ),
    );
  }
  // The buttons follow the wrapper as siblings, so a component created on the wrapper does not
  // contain them.
  return panel(...fields) + okCancelButtons();
};

/**
 * Here the buttons are the last children of the panel, unlike in `linkFormTpl`; a search that
 * starts from the wrapper finds them.
 */
export const networkImageFormTpl: Template = () =>
  panel(
    div(
      'e_field_wrap e_linkform_field_wrap',
      { style: 'margin-bottom: 7px' },
      div(
        'e_field_label_wrap e_linkform_label_wrap e_ellipsis',
        {},
        message('compose.label.link.url'),
      ),
      textboxTpl({
        label: getMessage('compose.label.link.url'),
        cls: 'e_textbox_border e_network_img_href',
        maxlength: 1024,
      }),
    ),
    okCancelButtons(),
  );

/**
 * Returns two sibling elements, so whatever inserts it must accept more than one root. The file
 * input's layer comes before the text within the trigger.
 */
export const imageUploadTpl: Template = () =>
  [
    div(
      'img_upload_c_batch_wrap file_upload_trigger',
      {},
      div('e_abs_full', {}, fileInput(true)),
      message('editor.image.upload.batch'),
    ),
    div('img_upload_c_list'),
  ].join('');

export interface RecipientMenuValues {
  tipsTextKey?: string;
}

export const recipientMenuTpl: Template<RecipientMenuValues> = ({ tipsTextKey } = {}) => {
  // Looked up once and used twice: as the test for having tips and as their content. An empty
  // message stays an empty string, which leaves no trace in the panel.
  const tips = message(tipsTextKey);
  return panel(
    tips && div('e_ellipsis e_rcp_m_tips', {}, tips),
    div('e_scroll e_scroll_auto_y e_rcp_m_list_wrap', {}, div('e_rcp_m_list')),
    icon('e_i e_i_wrap e_i_misc_link_close e_rcp_m_close', { _clk: 'close' }),
  );
};

/**
 * Parts are markup and are joined without separators, so an empty string is a harmless way to omit
 * one.
 */
function panel(...content: string[]): string {
  return div('e_l_component_wrap', {}, ...content);
}

/**
 * Starts hidden through an inline style, which has to be changed before the box can be seen.
 */
function floatingSelectBox(className: string | undefined): string {
  return div(joinClassNames('e_floating_select_box', className), {
    ...hidden,
    _clk: 'floating_select',
  });
}
