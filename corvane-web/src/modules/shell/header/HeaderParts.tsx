import { createUserIsolatedStorage } from 'corvane-utils/dom';
import { type ReactNode, useEffect, useRef, useState } from 'react';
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

const Room = styled.div`
  display: flex;
  flex: none;
  justify-content: flex-end;
`;

const storage = createUserIsolatedStorage({ userId: 'window', appId: 'header' });
const widthKey = 'entrancesWidth';

function readWidth(): number {
  const width = storage.getItem(widthKey);
  return width.isOk() && typeof width.value === 'number' ? width.value : 0;
}

/**
 * Some entrances appear seconds after the start. They find the room that all of them took last time, so
 * that the search box doesn't move from under the pointer.
 */
function Entrances({ children }: { children: ReactNode }) {
  const row = useRef<HTMLDivElement>(null);
  const [room] = useState(readWidth);
  useEffect(() => {
    const { current: element } = row;
    if (!element) return undefined;
    const observer = new ResizeObserver(() => storage.setItem(widthKey, element.offsetWidth));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return (
    <Room style={{ minWidth: `min(${room}px, 30vw)` }}>
      <Extra ref={row}>{children}</Extra>
    </Room>
  );
}

/** The header's columns: the logo, the search, and the entrances. */
export function HeaderParts(props: { main?: ReactNode; middle?: ReactNode; extra?: ReactNode }) {
  return (
    <>
      <Main>{props.main}</Main>
      <Middle>{props.middle}</Middle>
      {props.middle ? <Entrances>{props.extra}</Entrances> : <Extra>{props.extra}</Extra>}
    </>
  );
}
