import type { ListItem } from '../../../templates/menuItems.ts';
import { clone } from '../../../utils/clone.ts';

export interface FontFamilyItem extends ListItem {
  /** The CSS font family. */
  value?: string;
  /** More names, separated by commas, by which the entry is recognized. */
  ext?: string;
}

export const defaultFontStyle = {
  size: '14px',
  color: '#000000',
  family: 'Tahoma,Arial,STHeiti,SimSun',
} as const;

const font = (label: string, value: string, ext?: string): FontFamilyItem => ({
  value,
  ext,
  html: label,
  style: `font-family:${value};`,
});

/** The fonts that mail programs on all systems have, or have a likeness of. */
export const fontFamilyList: FontFamilyItem[] = [
  font('Arial', 'Arial,Helvetica'),
  font('Calibri', 'Calibri,Carlito'),
  font('Courier New', "'Courier New',Courier"),
  font('Georgia', 'Georgia'),
  font('Segoe UI', "'Segoe UI'"),
  font('Tahoma', 'Tahoma'),
  font('Times New Roman', "'Times New Roman',Times"),
  font('Trebuchet MS', "'Trebuchet MS'"),
  font('Verdana', 'Verdana'),
  font('微软雅黑', "'Microsoft YaHei','PingFang SC'", '微软雅黑'),
  font('宋体', "SimSun,'Songti SC'", '宋体'),
  font('黑体', "SimHei,'Heiti SC',STHeiti", '黑体'),
  font('楷体', "KaiTi,'Kaiti SC'", '楷体'),
  font('微軟正黑體', "'Microsoft JhengHei','PingFang TC'", '微軟正黑體'),
  font('新細明體', "PMingLiU,'Songti TC'", '新細明體'),
  font('メイリオ', "Meiryo,'Hiragino Sans'", 'メイリオ'),
  font('맑은 고딕', "'Malgun Gothic','Apple SD Gothic Neo'", '맑은 고딕'),
];

/** From each name in lower case to a copy of its entry. The later of two entries wins. */
export type FontFamilyMap = Record<string, FontFamilyItem>;

export function createFontFamilyMap(list: readonly FontFamilyItem[]): FontFamilyMap {
  const map: FontFamilyMap = Object.create(null);
  for (const item of list) {
    const copy = clone(item);
    for (const name of [...splitNames(item.value), ...splitNames(item.ext)]) map[name] = copy;
  }
  return map;
}

let defaultMap: FontFamilyMap | undefined;

/** The entry of the first name in a CSS font family that is known. */
export const getFontFamilyItem = Object.assign(
  (fontFamily: string | null | undefined, map?: FontFamilyMap): FontFamilyItem | undefined => {
    if (!map) defaultMap ??= createFontFamilyMap(fontFamilyList);
    const known = map ?? defaultMap ?? {};
    const name = splitNames(fontFamily).find((candidate) => known[candidate]);
    return name === undefined ? undefined : known[name];
  },
  { createFontFamilyMap },
);

function splitNames(fontFamily: string | null | undefined): string[] {
  return (fontFamily ?? '')
    .replace(/['"]/g, '')
    .split(',')
    .map((name) => name.trim().toLowerCase())
    .filter(Boolean);
}
