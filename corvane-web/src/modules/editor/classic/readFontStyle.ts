import type { Editor } from 'webmail-ravelin/editor';
import { comparableFontNames, fontFamilyList } from '../toolbar/fontFamilies.ts';
import type { EditorFontStyle } from '../types.ts';

function toHex(color: string): string {
  const channels = color.match(/\d+/g)?.slice(0, 3) ?? [];
  return `#${channels.map((value) => Number(value).toString(16).padStart(2, '0')).join('')}`;
}

/** Named as in the font menus, so that the settings page recognizes it. */
function toListedFamily(family: string): string {
  const isSame = (other: string) =>
    comparableFontNames(other).join() === comparableFontNames(family).join();
  return fontFamilyList.find(({ value }) => isSame(value))?.value ?? family;
}

/** The font at the caret. What it has in common with the default font stays as it is there. */
export function readFontStyle(
  editor: Editor,
  current: EditorFontStyle = { family: '', size: '', color: '' },
): EditorFontStyle {
  const body = editor.getBody();
  const standard = getComputedStyle(body);
  const { fontFamily, fontSize, color } = getComputedStyle(editor.selection.getStart() ?? body);
  return {
    family: fontFamily === standard.fontFamily ? current.family : toListedFamily(fontFamily),
    size: fontSize === standard.fontSize ? current.size : fontSize,
    color: color === standard.color ? current.color : toHex(color),
  };
}
