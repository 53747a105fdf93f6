/*
 * Builds the markup of the bar above a picture as one string: two size fields, then a row of
 * buttons. `sizeInput` and `button` make the parts, with labels from the message catalogue. A
 * button carries its command in `_clk`, and a field is known by its `name`.
 */
import { getMessage } from '../../i18n/ravelinI18next.ts';
import { div, element, hidden, icon, type Template } from '../../templates/runtime.ts';

export interface QuickImageValues {
  /** Whether the picture can become a link. */
  linkEditable?: unknown;
  imageRotatable?: unknown;
}

/**
 * The bar starts hidden. Without values there are no buttons for turning or linking, as an empty
 * string takes their place.
 */
export const quickImageTpl: Template<QuickImageValues> = ({ linkEditable, imageRotatable } = {}) =>
  div(
    'e_l_wrap e_l_box_shadow e_unselectable e_quick_image',
    { ...hidden, role: 'toolbar', 'aria-label': getMessage('editor.image.tools') },
    sizeInput('width', 'editor.image.width'),
    element('span', { 'aria-hidden': 'true' }, '×'),
    sizeInput('height', 'editor.image.height'),
    button('zoomin', 'editor.image.enlarge', 'e_i_img_zoomin'),
    button('zoomout', 'editor.image.reduce', 'e_i_img_zoomout'),
    button('restore', 'editor.image.restore', 'e_i_img_restore'),
    imageRotatable ? button('rotateleft', 'editor.image.rotate.left', 'e_i_img_rotate_left') : '',
    imageRotatable
      ? button('rotateright', 'editor.image.rotate.right', 'e_i_img_rotate_right')
      : '',
    button('select', 'editor.image.select', 'e_i_img_select'),
    linkEditable ? button('link', 'editor.link.insert', 'e_i_link') : '',
    button('remove', 'editor.image.remove', 'e_i_img_remove'),
  );

function sizeInput(name: string, labelKey: string): string {
  const title = getMessage(labelKey);
  // Four characters allow sizes up to 9999.
  return element('input', { name, inputmode: 'numeric', maxlength: 4, title, 'aria-label': title });
}

function button(command: string, titleKey: string, iconClass: string): string {
  const title = getMessage(titleKey);
  // A `div` is no control by itself, so `role` and `tabindex` make it one for screen readers and
  // the Tab key.
  const attributes = { _clk: command, role: 'button', tabindex: 0, title, 'aria-label': title };
  return div('e_quick_image_b', attributes, icon(`e_i e_i_fs16 ${iconClass}`));
}
