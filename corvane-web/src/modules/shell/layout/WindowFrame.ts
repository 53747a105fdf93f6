import { styled } from 'styled-components';

/** Fills the window with a column: the header, then the content. */
export const WindowFrame = styled.div`
  /* Not fixed, which would keep the search's suggestions behind popup windows. */
  position: absolute;
  overflow: clip;
  inset: 0;
  display: flex;
  flex-direction: column;
`;
