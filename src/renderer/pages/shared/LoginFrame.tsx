import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { BrandMark } from '#web/components/BrandMark.tsx';
import { WindowControlOverlay } from '../../windowControls/WindowControlOverlay.tsx';
import { TitleBar } from './TitleBar.ts';

const Frame = styled.div`
  display: flex;
  flex-direction: column;
  box-sizing: border-box;
  height: 100vh;
  overflow: hidden;
  background: ${({ theme }) => theme.colorBackgroundDefault};
  /* The window has no frame of its own. */
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
`;

const Bar = styled(TitleBar)`
  justify-content: flex-end;
  padding: 6px 6px 0;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const Content = styled.main`
  display: flex;
  flex: 1;
  flex-direction: column;
  box-sizing: border-box;
  width: 100%;
  max-width: 400px;
  margin: 0 auto;
  padding: 64px 40px 32px;
  overflow-y: auto;
`;

const Title = styled.h1`
  margin: 24px 0 0;
  font-size: 26px;
  font-weight: 600;
  line-height: 34px;
  letter-spacing: -0.01em;
`;

/** Words that lead nowhere, in the quiet colour of explanations. */
export const Hint = styled.p`
  margin: 0;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: 13px;
  line-height: 20px;
  overflow-wrap: anywhere;
`;

/** The buttons of a login page that has no form, one below the other. */
export const Actions = styled.div`
  display: flex;
  flex-direction: column;
  gap: 8px;
  margin-top: 24px;

  .ant-btn {
    height: 40px;
  }
`;

/** What all pages have in common on which a user signs in. */
export function LoginFrame({ title, children }: { title: ReactNode; children: ReactNode }) {
  return (
    <Frame>
      <Bar>
        <WindowControlOverlay isMinimizable buttonColor="inherit" />
      </Bar>
      <Content>
        <BrandMark size={48} />
        <Title>{title}</Title>
        {children}
      </Content>
    </Frame>
  );
}
