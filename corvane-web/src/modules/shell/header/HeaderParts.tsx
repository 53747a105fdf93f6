import type { ReactNode } from 'react';
import { styled } from 'styled-components';

export const headerHeight = 48;

/** The strip at the top of the window. On the desktop, its empty areas move the window. */
export const HeaderContainer = styled.header<{ $imageSrc?: string }>`
  display: flex;
  flex: none;
  gap: 12px;
  align-items: center;
  height: ${headerHeight}px;
  padding: 0 8px 0 16px;
  color: ${({ theme }) => theme.headerIconColor};
  background: ${({ theme }) => theme.headerColorBackground} center / cover;
  background-image: ${({ $imageSrc }) => $imageSrc && `url(${JSON.stringify($imageSrc)})`};
  user-select: none;
  app-region: drag;

  :is(button, a, input) {
    app-region: no-drag;
  }

  /* Doubled, to outweigh the buttons' own rings, which don't show on this background. */
  && button:focus-visible {
    outline-color: currentColor;
  }
`;

const Main = styled.div`
  flex: 0 5 200px;
  min-width: 72px;
`;

const Middle = styled.div`
  display: flex;
  /* Room for the whole placeholder. In a narrow window, the logo shrinks first. */
  flex: 1 1 400px;
  justify-content: center;
  min-width: 0;
`;

const Extra = styled.div`
  display: flex;
  flex: none;
  gap: 4px;
  align-items: center;
`;

/** The header's columns: the logo, the search, and the entrances. */
export function HeaderParts(props: { main?: ReactNode; middle?: ReactNode; extra?: ReactNode }) {
  return (
    <>
      <Main>{props.main}</Main>
      <Middle>{props.middle}</Middle>
      <Extra>{props.extra}</Extra>
    </>
  );
}
