import { type ReactNode, useEffect } from 'react';
import { styled } from 'styled-components';
import { norvo } from '../../norvo.ts';
import { WindowControlOverlay } from '../../windowControls/WindowControlOverlay.tsx';
import { TitleBar } from './TitleBar.ts';

const Frame = styled.div`
  display: flex;
  flex-direction: column;
  box-sizing: border-box;
  height: 100vh;
  overflow: hidden;
  background: ${({ theme }) => theme.colorBackgroundDefault};
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  user-select: none;
`;

const Bar = styled(TitleBar)`
  justify-content: space-between;
  padding: 4px 4px 0 16px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const Title = styled.h1`
  margin: 0;
  overflow: hidden;
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: 14px;
  font-weight: 600;
  white-space: nowrap;
  text-overflow: ellipsis;
`;

const Content = styled.main`
  display: flex;
  flex: 1;
  flex-direction: column;
  min-height: 0;
  padding: 0 16px 16px;
`;

export const DialogFooter = styled.footer`
  display: flex;
  gap: 8px;
  justify-content: flex-end;
  margin-top: auto;
`;

/** The frame of a small window, with the main window's title bar. Escape closes it. */
export function DialogFrame({ title, children }: { title?: string; children: ReactNode }) {
  useEffect(() => {
    const closeOnEscape = ({ key, shiftKey, defaultPrevented }: KeyboardEvent) => {
      if (key === 'Escape' && !shiftKey && !defaultPrevented) void norvo.currentWindow.close();
    };
    addEventListener('keydown', closeOnEscape);
    return () => removeEventListener('keydown', closeOnEscape);
  }, []);

  return (
    <Frame>
      <Bar>
        {title ? <Title aria-live="polite">{title}</Title> : <span />}
        <WindowControlOverlay buttonColor="inherit" />
      </Bar>
      <Content>{children}</Content>
    </Frame>
  );
}
