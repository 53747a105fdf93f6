import { css } from 'styled-components';
import { COLORS } from './colors.ts';
import { BORDER_RADIUS, BOX_SHADOWS } from './tokens.ts';

/** The look of what lies over the page: dialogs and popups. */
export const floatingSurface = css`
  box-sizing: border-box;
  margin: 0;
  padding: 0;
  border: 0;
  border-radius: ${BORDER_RADIUS.LARGE};
  color: ${COLORS.Text_1};
  background: ${COLORS.Background_Float};
  box-shadow:
    0 0 0 1px ${COLORS.Line},
    ${BOX_SHADOWS.Shadow_L};
  font-size: 14px;
`;
