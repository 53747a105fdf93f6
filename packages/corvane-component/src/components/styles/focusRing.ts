import { css } from 'styled-components';

/** The ring that shows where the focus is. Set `outline-offset` after it to move the ring. */
export const focusRingCss = css`
  outline-offset: 1px;

  &:focus-visible {
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary};
  }
`;
