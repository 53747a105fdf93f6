import { createGlobalStyle } from 'styled-components';
import { CorVaneGlobalStyle } from '#web/components/CorVaneGlobalStyle.ts';

const ResetStyle = createGlobalStyle<{ $fonts: string; $image?: string; $background?: string }>`
  *,
  *::before,
  *::after {
    box-sizing: border-box;
    scrollbar-width: thin;
  }

  html,
  body,
  #root {
    height: 100%;
  }

  html body {
    overflow: hidden;
    background: ${({ $background, theme }) => $background ?? theme.colorBackgroundLayout}
      ${({ $image }) => ($image ? `url(${JSON.stringify($image)}) center / cover no-repeat` : '')};
    font-family: ${({ $fonts, theme }) => $fonts + theme.fontFamily};
  }

  /* Korean lines break between words, and Japanese ones between phrases; by default, anywhere. */
  :lang(ko) > body {
    word-break: keep-all;
    overflow-wrap: break-word;
  }

  :lang(ja) > body {
    word-break: auto-phrase;
    overflow-wrap: break-word;
  }

  button,
  input,
  select,
  textarea {
    font-family: inherit;
  }
`;

const OverrideStyle = createGlobalStyle`
  :where(:focus-visible) {
    outline-color: ${({ theme }) => theme.colorLinkPrimary};
  }

  :where(a) {
    color: ${({ theme }) => theme.colorTextLink};
  }

  .ant-dropdown-menu-root,
  .ant-dropdown-menu-submenu-popup .ant-dropdown-menu {
    max-height: calc(100vh - 16px);
    overflow-y: auto;

    /* A panel scrolls by itself, and its own popups must not be clipped. */
    &:has([data-input-menu-panel]) {
      overflow: visible;
    }
  }
`;

export interface GlobalStyleProps {
  /** The edition's own fonts; they take precedence. */
  addtionalFontFamilies?: readonly string[];
  rootBgImageSrc?: string;
  layoutBackgroundColor?: string;
}

/** The page-wide styles of the main window, including the kit's. Render it once. */
export function GlobalStyle({
  addtionalFontFamilies = [],
  rootBgImageSrc,
  layoutBackgroundColor,
}: GlobalStyleProps) {
  const fonts = addtionalFontFamilies.map((name) => `${JSON.stringify(name)}, `).join('');
  return (
    <>
      <ResetStyle $fonts={fonts} $image={rootBgImageSrc} $background={layoutBackgroundColor} />
      <OverrideStyle />
      <CorVaneGlobalStyle />
    </>
  );
}
