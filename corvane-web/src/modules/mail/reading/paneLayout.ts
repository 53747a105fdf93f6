import { css, keyframes, styled } from 'styled-components';

/** Takes the focus when its text is clicked, so that keys for the open item reach it. */
export const Pane = styled.section.attrs({ tabIndex: -1 })<{ $standalone?: boolean }>`
  --gutter: ${({ $standalone }) => ($standalone ? 'max(24px, (100cqw - 1040px) / 2)' : '24px')};
  container-type: inline-size;
  display: flex;
  flex-direction: column;
  width: 100%;
  height: 100%;
  min-width: 0;
  outline: none;
  background: ${({ theme }) => theme.colorBackgroundContainer};
  color: ${({ theme }) => theme.colorTextPrimary};
`;

/** Focusable, so that the keyboard can scroll it. The gutter keeps a growing body from reflowing. */
export const PaneScroller = styled.section.attrs({ tabIndex: 0 })`
  flex: 1;
  min-height: 0;
  overflow: hidden auto;
  scrollbar-gutter: stable;

  &:focus-visible {
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary};
    outline-offset: -2px;
  }
`;

const appear = keyframes`
  from {
    opacity: 0;
  }
`;

/** Cached mail arrives within a few frames; a loading state that showed at once would flicker. */
export const loadingDelayMs = 150;

export const appearLateCss = css`
  animation: ${appear} 120ms ${loadingDelayMs}ms backwards;
`;

export const SecondaryText = styled.span`
  color: ${({ theme }) => theme.colorTextTertiary};
`;
