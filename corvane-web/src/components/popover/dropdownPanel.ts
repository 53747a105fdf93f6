import type { CSSProperties } from 'react';
import type { DefaultTheme } from 'styled-components';

export { Popover } from 'antd';

/** Makes a popover's panel look like a dropdown's: pass it as `styles.container`. */
export function getDropdownPanelBodyStyle(theme: DefaultTheme): CSSProperties {
  return { padding: 4, borderRadius: theme.radiusPrimary, boxShadow: theme.boxShadowM };
}
