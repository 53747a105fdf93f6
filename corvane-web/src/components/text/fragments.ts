import { css, styled } from 'styled-components';

export { textEllipsisCss as TextEllipsis } from 'corvane-component';

/** Puts `pixels` of space between a container's children, skipping hidden ones. */
export const horizontalSpacing = (pixels: number) => css`
  > :not([hidden]) ~ :not([hidden]) {
    margin-left: ${pixels}px;
  }
`;

/** Fills its parent and centres its children, for empty and failed states. */
export const CentringWrapper = styled.div`
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: safe center;
  width: 100%;
  height: 100%;
`;
