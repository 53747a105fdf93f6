/** The user's default font. An empty `family` stands for the system default. */
export interface UserFontSetting {
  color?: string;
  size?: string;
  family?: string;
}

const systemFontFamily = 'Tahoma, Arial, STHeitiSC-Light, SimSun';

/** The font as inline CSS. Escape it before writing it into an attribute. */
export function userFontSettingToStyle({ color, size, family }: UserFontSetting): string {
  return [
    color && `color: ${color}`,
    size && `font-size: ${size}`,
    typeof family === 'string' && `font-family: ${family || systemFontFamily}`,
  ]
    .filter(Boolean)
    .join(';');
}
