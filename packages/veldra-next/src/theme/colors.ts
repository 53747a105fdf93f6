/** `COMMON` colours are the same in both modes. */
export type ColorScope = 'COMMON' | 'LIGHT' | 'DARK';

interface ColorEntry {
  variable: string;
  /**
   * An entry made below holds either COMMON alone, or LIGHT and DARK. With COMMON beside a mode,
   * listThemeVariables would declare the variable twice, and the later declaration would win.
   */
  values: Partial<Record<ColorScope, string>>;
}

export type ColorTable = Readonly<Record<string, ColorEntry>>;

/**
 * The name lands in the variable: 'text_1' gives `--vlx_10_text_1_color`. Keep the `_10_`, since
 * listThemeVariables looks for it to add the shorter alias `--vlx_text_1_color`.
 */
const byMode = (name: string, light: string, dark: string): ColorEntry => ({
  variable: `--vlx_10_${name}_color`,
  values: { LIGHT: light, DARK: dark },
});

const common = (name: string, value: string): ColorEntry => ({
  variable: `--vlx_10_${name}_color`,
  values: { COMMON: value },
});

/**
 * `satisfies` checks the entries yet keeps the exact keys, from which COLORS takes its type; an
 * annotation with ColorTable would widen them to string.
 */
export const COLOR_TABLE = {
  Text_1: byMode('text_1', '#1F2533', '#E7EAF0'),
  Text_2: byMode('text_2', '#525C6E', '#B4BBC7'),
  Text_3: byMode('text_3', '#667085', '#959DAB'),
  Background: byMode('background', '#FFFFFF', '#1D2128'),
  Background_Float: byMode('background_float', '#FFFFFF', '#292E38'),
  Fill_Hover: byMode('fill_hover', 'rgba(30, 41, 71, 0.06)', 'rgba(214, 224, 247, 0.09)'),
  Fill_Press: byMode('fill_press', 'rgba(30, 41, 71, 0.1)', 'rgba(214, 224, 247, 0.15)'),
  Line: byMode('line', 'rgba(30, 41, 71, 0.12)', 'rgba(214, 224, 247, 0.14)'),
  Border: byMode('border', '#9AA4B5', '#667182'),
  Primary: byMode('primary', '#3D5BD9', '#93AAFF'),
  Primary_Fill: byMode('primary_fill', 'rgba(61, 91, 217, 0.08)', 'rgba(147, 170, 255, 0.14)'),
  Danger: byMode('danger', '#C9302C', '#FF8F87'),
  Success: byMode('success', '#1B8047', '#62CC8F'),
  Warning: byMode('warning', '#B25E09', '#F2B35C'),
  White: common('white', '#FFFFFF'),
  Mask: common('mask', 'rgba(0, 0, 0, 0.4)'),
} satisfies ColorTable;

/** References to the colours' variables, for the kit's styles. */
export const COLORS = Object.fromEntries(
  Object.entries(COLOR_TABLE).map(([name, { variable }]) => [name, `var(${variable})`]),
) as Record<keyof typeof COLOR_TABLE, string>;

/**
 * A colour by mode is visited twice, LIGHT before DARK, and a common one once; picking the mode is
 * left to the visitor. Text_1 yields '#1F2533', then '#E7EAF0'.
 */
export function loopColors(
  colors: ColorTable,
  visit: (name: string, scope: ColorScope, value: string, variable: string) => void,
): void {
  for (const [name, { variable, values }] of Object.entries(colors)) {
    for (const [scope, value] of Object.entries(values)) {
      visit(name, scope as ColorScope, value, variable);
    }
  }
}
