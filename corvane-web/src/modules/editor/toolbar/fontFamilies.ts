export interface FontFamilyEntry {
  label: string;
  /** Without a generic family: the current font is recognized by any name that it shares. */
  value: string;
  priorityLanguages?: readonly string[];
}

const simplified = ['zh_CN'];
const traditional = ['zh_TW', 'zh_HK'];

export const fontFamilyList: readonly FontFamilyEntry[] = [
  { label: 'Arial', value: 'Arial, Helvetica' },
  { label: 'Calibri', value: 'Calibri, Carlito' },
  { label: 'Courier New', value: '"Courier New", Courier' },
  { label: 'Georgia', value: 'Georgia' },
  { label: 'Segoe UI', value: '"Segoe UI"' },
  { label: 'Tahoma', value: 'Tahoma', priorityLanguages: ['th_TH'] },
  { label: 'Times New Roman', value: '"Times New Roman", Times' },
  { label: 'Trebuchet MS', value: '"Trebuchet MS"' },
  { label: 'Verdana', value: 'Verdana' },
  { label: '微软雅黑', value: '"Microsoft YaHei", "PingFang SC"', priorityLanguages: simplified },
  { label: '宋体', value: 'SimSun, "Songti SC"', priorityLanguages: simplified },
  { label: '黑体', value: 'SimHei, "Heiti SC"', priorityLanguages: simplified },
  { label: '楷体', value: 'KaiTi, "Kaiti SC"', priorityLanguages: simplified },
  {
    label: '微軟正黑體',
    value: '"Microsoft JhengHei", "PingFang TC"',
    priorityLanguages: traditional,
  },
  { label: '新細明體', value: 'PMingLiU, "Songti TC"', priorityLanguages: traditional },
  { label: 'メイリオ', value: 'Meiryo, "Hiragino Sans"', priorityLanguages: ['ja_JP'] },
  {
    label: '맑은 고딕',
    value: '"Malgun Gothic", "Apple SD Gothic Neo"',
    priorityLanguages: ['ko_KR'],
  },
];

/** The fonts of the user's own script come first. */
export function getSortedFontFamilyList(languageKey: string): readonly FontFamilyEntry[] {
  const first = fontFamilyList.filter((font) => font.priorityLanguages?.includes(languageKey));
  return first.length === 0 ? fontFamilyList : [...new Set([...first, ...fontFamilyList])];
}

export function comparableFontNames(fontFamily: string): string[] {
  return fontFamily.split(',').map((name) =>
    name
      .trim()
      .replace(/^(["'])(.*)\1$/, '$2')
      .toLowerCase(),
  );
}
