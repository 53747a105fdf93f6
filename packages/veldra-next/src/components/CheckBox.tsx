/*
 * Draws a checkbox as a button with the matching ARIA role. It holds no state: the caller passes
 * the checked flag and has to change it, for instance from a click handler.
 */
import type { ComponentProps } from 'react';
import { styled } from 'styled-components';
import { Check20 } from '../icons/veldraIcons.ts';
import { mergeRestProps } from '../props/mergeProps.ts';
import { COLORS } from '../theme/colors.ts';
import { BORDER_RADIUS } from '../theme/tokens.ts';

/**
 * The filled look hangs on aria-checked, so what is seen and what is announced come from one
 * attribute. React writes false as "false", so the unchecked state is announced too.
 */
const Box = styled.button`
  display: inline-grid;
  place-items: center;
  box-sizing: border-box;
  width: 18px;
  height: 18px;
  padding: 0;
  border: 1px solid ${COLORS.Border};
  border-radius: ${BORDER_RADIUS.MEDIUM};
  color: ${COLORS.Background};
  background: ${COLORS.Background};
  cursor: pointer;

  &[aria-checked='true'] {
    border-color: ${COLORS.Primary};
    background: ${COLORS.Primary};
  }

  &:focus-visible {
    outline: 2px solid ${COLORS.Primary};
    outline-offset: 2px;
  }
`;

export function CheckBox({
  checked = false,
  ...rest
}: Omit<ComponentProps<'button'>, 'role'> & { checked?: boolean }) {
  return (
    <Box
      type="button"
      role="checkbox"
      aria-checked={checked}
      {...mergeRestProps(rest, 'vlx-check')}
    >
      {checked && <Check20 size={16} />}
    </Box>
  );
}
