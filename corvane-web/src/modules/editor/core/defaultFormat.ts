import type { ContentModelSegmentFormat } from 'roosterjs-content-model-types';
import type { EditorFontStyle } from '../types.ts';

export const DEFAULT_FONT_SIZE = '14px';

export function toDefaultSegmentFormat(font?: EditorFontStyle): ContentModelSegmentFormat {
  return {
    fontSize: font?.size || DEFAULT_FONT_SIZE,
    ...(font?.family && { fontFamily: font.family }),
    ...(font?.color && { textColor: font.color }),
  };
}
