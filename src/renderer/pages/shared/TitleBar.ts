import { styled } from 'styled-components';

/** The top of a page whose window has no frame: a user moves the window by it. */
export const TitleBar = styled.header`
  display: flex;
  flex: none;
  align-items: center;
  app-region: drag;

  button {
    app-region: no-drag;
  }
`;
