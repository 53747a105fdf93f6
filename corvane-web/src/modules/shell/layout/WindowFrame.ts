import { styled } from 'styled-components';

/** Fills the window with a column: the header, then the content. */
export const WindowFrame = styled.div`
  position: fixed;
  inset: 0;
  display: flex;
  flex-direction: column;
`;
