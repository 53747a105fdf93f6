import { css } from 'styled-components';

/** Cuts a text with an ellipsis after so many lines. */
export const overflowEllipsis = (lineCount = 1) => css`
  overflow: hidden;
  text-overflow: ellipsis;
  white-space: ${lineCount === 1 ? 'nowrap' : 'pre-wrap'};
  line-clamp: ${lineCount};
  -webkit-line-clamp: ${lineCount};
  ${
    lineCount > 1 &&
    css`
      display: -webkit-box;
      -webkit-box-orient: vertical;
    `
  }
`;
