/*
 * Builds the CSS that a control's state adds to its basic style. Button and Checkbox put these
 * fragments after their own declarations, so that the state wins.
 */
import { css } from 'styled-components';
import type { VeldraTheme } from '../theme/theme.ts';

export function getNormalButtonStateStyle({
  disabled,
  bordered,
  onlyIcon,
  theme,
}: {
  disabled?: boolean;
  bordered?: boolean;
  onlyIcon?: boolean;
  theme: VeldraTheme;
}) {
  if (disabled) {
    return css`
      color: ${theme.disabledText};
      background: ${onlyIcon ? 'transparent' : theme.background};
      border-color: ${theme.buttonNormalDisabledBorderColor};
      cursor: not-allowed;
    `;
  }
  // Without a border this is false or undefined, which styled-components leaves out of the CSS.
  const borderColor = bordered && css`border-color: ${theme.primaryBorder};`;
  return css`
    &:hover {
      color: ${theme.primaryHoverColor};
      ${borderColor}
    }

    &:active,
    &.active {
      color: ${theme.primaryPressColor};
      background: ${theme.primaryFill};
      ${borderColor}
    }
  `;
}

const fill = (color: string) => css`
  border-color: ${color};
  background-color: ${color};
`;

/** The rule for the box of a checkbox. */
export function getCheckboxStateStyle({
  checked,
  disabled,
  indeterminate,
  theme,
}: {
  checked?: boolean;
  disabled?: boolean;
  indeterminate?: boolean;
  theme: VeldraTheme;
}) {
  const active = css`
    ${fill(theme.primaryColor)}

    &:hover {
      ${fill(theme.primaryHoverColor)}
    }

    &:active {
      ${fill(theme.primaryPressColor)}
    }
  `;
  if (indeterminate) {
    // Inside its 1px border the 16px box is 14px high: 6px above the bar, 2px of bar and 6px
    // below. Scaling by half leaves it centred, at 7px by 1px.
    return css`
      ${active}

      &::after {
        content: '';
        position: absolute;
        inset: 6px 0 auto;
        height: 2px;
        background: #fff;
        transform: scale(0.5);
      }
    `;
  }
  // The box keeps its basic border and gets no fill.
  if (!checked) return undefined;
  return disabled ? fill(theme.disabledFill) : active;
}
