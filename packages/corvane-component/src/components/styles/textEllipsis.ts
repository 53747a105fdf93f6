import { css } from 'styled-components';

/** One line, cut with an ellipsis. The element must be a block. */
export const textEllipsisCss = css`
  overflow: hidden;
  text-overflow: ellipsis;
  white-space: nowrap;
`;
