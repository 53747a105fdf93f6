import { css } from 'styled-components';

/** The ring that shows where the focus is. */
export const focusRingCss = css`
  &:focus-visible {
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary};
    outline-offset: 1px;
  }
`;
