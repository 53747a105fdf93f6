/*
 * A button without border or background of its own, which takes its font from the surroundings and
 * shows hover, press and keyboard focus through theme colours.
 */
import { styled } from 'styled-components';
import { BORDER_RADIUS, COLORS } from 'veldra-next';

export const TextButton = styled.button`
  padding: 2px 8px;
  border: 0;
  border-radius: ${BORDER_RADIUS.MEDIUM};
  color: ${COLORS.Primary};
  background: none;
  font: inherit;
  cursor: pointer;

  &:hover {
    background: ${COLORS.Fill_Hover};
  }

  &:active {
    background: ${COLORS.Fill_Press};
  }

  &:focus-visible {
    outline: 2px solid ${COLORS.Primary};
  }
`;
