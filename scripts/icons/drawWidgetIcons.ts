// Regenerates the icons of the older widget kit: node scripts/icons/drawWidgetIcons.ts
import { writeFileSync } from 'node:fs';
import { drawPicture } from './drawPicture.ts';
import { type Picture, setPictures, type Weight } from './pictures.ts';

const target = new URL('../../packages/webmail-ravelin/src/styles/icons.css', import.meta.url);

const icons: Record<string, Picture | [Picture, Weight]> = {
  e_i_alignjustify: 'text-align-justify',
  e_i_aligncenter: 'text-align-center',
  e_i_alignleft: 'text-align-left',
  e_i_alignright: 'text-align-right',
  e_i_close: 'x',
  e_i_close_bold: ['x', 'bold'],
  e_i_delete: 'x',
  e_i_editor_dd: 'caret-down',
  e_i_hr: 'minus',
  e_i_image: 'image',
  e_i_img_remove: 'trash',
  e_i_img_restore: 'frame-corners',
  e_i_img_rotate_left: 'arrow-counter-clockwise',
  e_i_img_rotate_right: 'arrow-clockwise',
  e_i_img_select: 'selection-all',
  e_i_img_zoomin: 'magnifying-glass-plus',
  e_i_img_zoomout: 'magnifying-glass-minus',
  e_i_indent_decrease: 'text-outdent',
  e_i_indent_increase: 'text-indent',
  e_i_list_circle: 'circle',
  e_i_list_disc: ['circle', 'fill'],
  e_i_list_square: ['square', 'fill'],
  e_i_m_arrow_right: 'caret-right',
  e_i_m_gray_dot: ['dot-outline', 'fill'],
  e_i_misc_link_close: 'x-circle',
  e_i_more: 'dots-three',
  e_i_qlink_edit: 'pencil-simple',
  e_i_qlink_unlink: 'link-break',
  e_i_removeformat: 'eraser',
  e_i_select_checkbox: 'check-square',
  e_i_select_radio: 'radio-button',
  e_i_selector_dd: 'caret-down',
  e_i_spellcheck: 'text-aa',
  // These are in the newer editor's toolbar, too.
  ...shared({
    e_i_backcolor: 'HighlightLOutlined',
    e_i_bold: 'BoldLOutlined',
    e_i_bullist: 'UnorderListLOutlined',
    e_i_forecolor: 'TextColorLOutlined',
    e_i_formatmatch: 'FormatPainterLOutlined',
    e_i_italic: 'ItalicLOutlined',
    e_i_lineheight: 'LineHeightLOutlined',
    e_i_link: 'LinkLOutlined',
    e_i_numlist: 'OrderListLOutlined',
    e_i_redo: 'RedoLOutlined',
    e_i_source: 'CodeLOutlined',
    e_i_strikethrough: 'StrikethroughLOutlined',
    e_i_subscript: 'SubscriptLOutlined',
    e_i_superscript: 'SuperscriptLOutlined',
    e_i_table: 'SheetLOutlined',
    e_i_textindent: 'IndentLOutlined',
    e_i_underline: 'UnderlineLOutlined',
    e_i_undo: 'UndoLOutlined',
  }),
  e_i_fontborder: 'bounding-box',
  e_i_group_font: 'text-t',
  e_i_group_insert: 'plus',
  e_i_group_paragraph: 'paragraph',
};

function shared(names: Record<string, string>): Record<string, Picture> {
  return Object.fromEntries(
    Object.entries(names).map(([name, picture]) => [name, setPictures[picture] ?? picture]),
  );
}

/** The first three items of each numbered list. */
const numberings: Record<string, string[]> = {
  e_i_list_decimal: ['1', '2', '3'],
  e_i_list_lower_alpha: ['a', 'b', 'c'],
  e_i_list_lower_roman: ['i', 'ii', 'iii'],
  e_i_list_upper_alpha: ['A', 'B', 'C'],
  e_i_list_upper_roman: ['I', 'II', 'III'],
};

function drawIcon(icon: Picture | [Picture, Weight]): string {
  const [picture, weight] =
    Array.isArray(icon) && typeof icon[1] === 'string'
      ? (icon as [Picture, Weight])
      : [icon as Picture, 'regular' as const];
  return `<path d='${drawPicture(picture, 32, weight).join('')}'/>`;
}

function drawNumbering(items: string[]): string {
  const lines = items.map((item, line) => {
    const y = 9 + 9 * line;
    return `<text x='10' y='${y}' text-anchor='end'>${item}.</text><path d='M13 ${y - 3}h17v1.5H13z'/>`;
  });
  return `<g font-family='sans-serif' font-size='7'>${lines.join('')}</g>`;
}

/** A cell with three lines of text in one of nine places. */
function drawCellAlignment(valign: string, align: string): string {
  const top = { top: 6, middle: 11, bottom: 16 }[valign] ?? 0;
  const lines = [12, 8, 12].map((length, line) => {
    const x = { left: 6, center: 16 - length / 2, right: 26 - length }[align] ?? 0;
    return `M${x} ${top + 4 * line}h${length}v2h-${length}z`;
  });
  const frame = 'M2 2h28v28H2zM3.5 3.5v25h25v-25z';
  return `<path fill-rule='evenodd' d='${frame}'/><path d='${lines.join('')}'/>`;
}

const cellAlignments = ['top', 'middle', 'bottom'].flatMap((valign) =>
  ['left', 'center', 'right'].map(
    (align) => [`e_i_cell_${valign}_${align}`, drawCellAlignment(valign, align)] as const,
  ),
);

const shapes = [
  ...Object.entries(icons).map(([name, icon]) => [name, drawIcon(icon)] as const),
  ...Object.entries(numberings).map(([name, items]) => [name, drawNumbering(items)] as const),
  ...cellAlignments,
];
const rules = shapes.map(([name, shape]) => {
  const svg = `<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 32 32'>${shape}</svg>`;
  return `.${name} {\n  --e-icon: url("data:image/svg+xml,${svg.replace(/[<>#]/g, encodeURIComponent)}");\n}\n`;
});
const heading = '/* Drawn by scripts/icons/drawWidgetIcons.ts; change the pictures there. */\n\n';
writeFileSync(target, heading + rules.join('\n'));
