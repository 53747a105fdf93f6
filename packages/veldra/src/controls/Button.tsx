/*
 * Renders a button in one of two looks that share the layout, size and focus ring of Base. Button
 * picks the look by `kind` and passes its flags on as `$` props, which styled-components keeps off
 * the DOM element. The normal look takes its colours from the theme and its states from
 * getNormalButtonStateStyle; the primary look has fixed colours and states of its own.
 */
import type { ComponentProps } from 'react';
import { css, styled } from 'styled-components';
import { theme } from '../theme/theme.ts';
import { getNormalButtonStateStyle } from './stateStyles.ts';

export interface ButtonProps extends ComponentProps<'button'> {
  kind?: 'normal' | 'primary';
  bordered?: boolean;
  /** A square button for an icon, which needs a label. */
  onlyIcon?: boolean;
}

interface StateProps {
  $bordered: boolean;
  $onlyIcon: boolean;
}

const Base = styled.button<StateProps>`
  display: inline-flex;
  align-items: center;
  justify-content: center;
  gap: 4px;
  box-sizing: border-box;
  min-width: ${({ $onlyIcon }) => ($onlyIcon ? 32 : 72)}px;
  height: 32px;
  padding: 0 ${({ $onlyIcon }) => ($onlyIcon ? 0 : 14)}px;
  border: 1px solid transparent;
  border-radius: 6px;
  font: inherit;
  font-size: ${({ $onlyIcon }) => ($onlyIcon ? 18 : 14)}px;
  cursor: pointer;

  &:focus-visible {
    outline: 2px solid ${theme.primaryColor};
    outline-offset: 2px;
  }
`;

/**
 * The state style must stay last: for a disabled button, its colour and border override those set
 * above it.
 */
const NormalButton = styled(Base)`
  color: ${theme.text};
  background: ${({ $onlyIcon }) => ($onlyIcon ? 'transparent' : theme.background)};
  ${({ $bordered }) => $bordered && css`border-color: ${theme.buttonNormalBorderColor};`}
  ${({ $bordered, $onlyIcon, disabled }) =>
    getNormalButtonStateStyle({ disabled, bordered: $bordered, onlyIcon: $onlyIcon, theme })}
`;

const PrimaryButton = styled(Base)`
  color: #fff;
  background: #0076dc;

  &:hover {
    background: #0068c4;
  }

  &:active {
    background: #005aad;
  }

  &:disabled {
    opacity: 0.48;
    cursor: not-allowed;
  }
`;

export function Button({
  kind = 'normal',
  bordered = true,
  onlyIcon = false,
  ...others
}: ButtonProps) {
  const Component = kind === 'primary' ? PrimaryButton : NormalButton;
  // The caller's properties come after `type`, so 'submit' gets through, while the default keeps a
  // button in a form from submitting it.
  return <Component type="button" $bordered={bordered} $onlyIcon={onlyIcon} {...others} />;
}
