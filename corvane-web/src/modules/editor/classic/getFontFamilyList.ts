import { runtime } from 'webmail-ravelin';
import type { FontFamilyItem } from 'webmail-ravelin/editor';
import { getSortedFontFamilyList } from '../toolbar/fontFamilies.ts';
import type { PureEditorProps } from './pureEditorProps.ts';

/** The same fonts, in the same order, as in the newer editor. */
export function getFontFamilyList(
  { defaultFontStyle, additionalFontFamilies = [] }: PureEditorProps,
  language: string,
): FontFamilyItem[] {
  const systemDefault: FontFamilyItem = {
    textKey: 'editor.default.system',
    value: defaultFontStyle?.family || 'system-ui',
  };
  const fonts = [
    ...additionalFontFamilies.map((value) => ({ value, label: value })),
    ...getSortedFontFamilyList(language.replace('-', '_')),
  ];
  return [
    systemDefault,
    ...fonts.map(({ value, label }) => ({
      value,
      html: runtime.escape(label),
      style: `font-family: ${value};`,
    })),
  ];
}
