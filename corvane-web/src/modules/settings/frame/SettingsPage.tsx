import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { css, styled } from 'styled-components';

/** Keeps lines readable in a wide window. */
const column = css`
  box-sizing: border-box;
  width: 100%;
  max-width: 1024px;
  padding-inline: clamp(16px, 2.5vw, 32px);
`;

const Layout = styled.div`
  display: flex;
  flex-direction: column;
  height: 100%;
  overflow: auto;
  scroll-padding-bottom: 72px;
  color: ${({ theme }) => theme.colorTextPrimary};
  container: settings-page / inline-size;
`;

const Header = styled.div`
  ${column}
  display: flex;
  flex: none;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
  min-height: 64px;
  padding-block: 12px;

  h2 {
    flex: 1 0 auto;
    max-width: 100%;
    margin: 0;
    font-size: ${({ theme }) => theme.fontSizeXL};
    font-weight: 600;
    overflow-wrap: anywhere;
    user-select: none;
  }
`;

const Content = styled.div<{ $fills: boolean }>`
  ${column}
  flex: none;
  padding-bottom: 24px;

  ${({ $fills }) =>
    $fills &&
    css`
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 240px;
    `}
`;

const Footer = styled.div`
  flex: none;
  border-top: 1px solid transparent;
  background: ${({ theme }) => theme.colorBackgroundContainer};

  > div {
    ${column}
    padding-block: 12px;
  }

  &[data-sticky='true'] {
    position: sticky;
    z-index: 2;
    bottom: 0;
    border-color: ${({ theme }) => theme.colorBorderFourth};
  }
`;

const HeaderEnd = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  min-width: 0;
`;

/** The title line of a page; `children` stand at its right end, or below the title. */
export function SettingsPageHeader({
  title,
  children,
}: {
  title: ReactNode;
  children?: ReactNode;
}) {
  return (
    <Header>
      <h2>{title}</h2>
      {children && <HeaderEnd>{children}</HeaderEnd>}
    </Header>
  );
}

export interface SettingsPageProps {
  title: ReactNode;
  /** Replaces the title line; a per-account page passes its account switcher. */
  header?: ReactNode;
  content?: ReactNode;
  /** Makes the content a flex column that fills the remaining height. */
  contentFlex?: boolean;
  /** Sticks to the bottom while the page is taller than the tab. */
  footer?: ReactNode;
}

export function SettingsPage({ title, header, content, contentFlex, footer }: SettingsPageProps) {
  const layoutRef = useRef<HTMLDivElement>(null);
  const contentRef = useRef<HTMLDivElement>(null);
  const [isOverflowing, setIsOverflowing] = useState(false);
  const hasFooter = Boolean(footer);

  useLayoutEffect(() => {
    const layout = layoutRef.current;
    if (!hasFooter || !layout || !contentRef.current) return;
    const measure = () => setIsOverflowing(layout.scrollHeight > layout.clientHeight);
    const observer = new ResizeObserver(measure);
    observer.observe(layout);
    observer.observe(contentRef.current);
    measure();
    return () => observer.disconnect();
  }, [hasFooter]);

  return (
    <Layout ref={layoutRef} data-settings-page>
      {header ?? <SettingsPageHeader title={title} />}
      <Content ref={contentRef} $fills={Boolean(contentFlex)}>
        {content}
      </Content>
      {hasFooter && (
        <Footer data-sticky={isOverflowing}>
          <div>{footer}</div>
        </Footer>
      )}
    </Layout>
  );
}
