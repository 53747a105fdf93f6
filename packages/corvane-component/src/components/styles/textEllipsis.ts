import { css } from 'styled-components';

/** One line, cut with an ellipsis. The element must be a block. */
export const textEllipsisCss = css`
  overflow: hidden;
  text-overflow: ellipsis;
  white-space: nowrap;
`;

/** At most two lines, cut with an ellipsis. */
export const twoLinesCss = css`
  display: -webkit-box;
  overflow: hidden;
  white-space: normal;
  overflow-wrap: anywhere;
  -webkit-box-orient: vertical;
  -webkit-line-clamp: 2;
`;
