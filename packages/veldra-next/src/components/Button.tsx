/*
 * Draws a native button whose look is chosen in CSS, through a data attribute that carries the
 * variant.
 */
import type { ComponentProps } from 'react';
import { styled } from 'styled-components';
import { mergeRestProps } from '../props/mergeProps.ts';
import { COLORS } from '../theme/colors.ts';
import { BORDER_RADIUS } from '../theme/tokens.ts';

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: 'default' | 'primary' | 'danger';
}

/**
 * The variant rules must stay below the hover and press rules. Their specificity is the same, so
 * the later background wins, and a filled button keeps its colour and is merely brightened on
 * hover.
 */
const Box = styled.button`
  box-sizing: border-box;
  min-width: 72px;
  min-height: 32px;
  padding: 5px 16px;
  border: 1px solid ${COLORS.Line};
  border-radius: ${BORDER_RADIUS.MEDIUM};
  color: ${COLORS.Text_1};
  background: transparent;
  font: inherit;
  font-size: 14px;
  line-height: 20px;
  cursor: pointer;

  &:hover {
    background: ${COLORS.Fill_Hover};
  }

  &:active {
    background: ${COLORS.Fill_Press};
  }

  &:focus-visible {
    outline: 2px solid ${COLORS.Primary};
    outline-offset: 2px;
  }

  &[data-variant='primary'],
  &[data-variant='danger'] {
    border-color: transparent;
    color: ${COLORS.Background};
    background: ${COLORS.Primary};
  }

  &[data-variant='danger'] {
    background: ${COLORS.Danger};
  }

  &[data-variant='primary']:hover,
  &[data-variant='danger']:hover {
    filter: brightness(1.08);
  }

  &:disabled {
    opacity: 0.5;
    cursor: default;
  }
`;

/**
 * The type is set because a button inside a form submits it by default. It stands before the
 * spread, so a merged prop of the same name wins.
 */
export function Button({ variant = 'default', ...rest }: ButtonProps) {
  return <Box type="button" data-variant={variant} {...mergeRestProps(rest, 'vlx-button')} />;
}
