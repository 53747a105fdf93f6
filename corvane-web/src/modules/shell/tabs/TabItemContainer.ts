import { css, styled } from 'styled-components';

export type TabItemVariant = 'v1' | 'v2' | 'vertical';

const rounded = css`
  align-self: center;
  height: 28px;
  border-radius: ${({ theme }) => theme.radiusPrimary};

  &[data-focused='true'] {
    box-shadow:
      0 0 0 1px ${({ theme }) => theme.colorLineLight},
      0 1px 2px rgb(0 0 0 / 6%);
  }
`;

/** The lower corners of the focused tab curve outwards into the content area. */
const joined = css`
  align-self: flex-end;
  height: 32px;
  border-radius: 8px 8px 0 0;

  &[data-focused='true']::after {
    content: '';
    position: absolute;
    inset: auto -8px 0;
    height: 8px;
    pointer-events: none;
    background:
      radial-gradient(circle at 0 0, transparent 7.5px, var(--tab-color) 8.5px) left / 8px no-repeat,
      radial-gradient(circle at 100% 0, transparent 7.5px, var(--tab-color) 8.5px) right / 8px
        no-repeat;
  }
`;

const vertical = css`
  flex: none;
  height: 36px;
  border-radius: ${({ theme }) => theme.radiusPrimary};

  &::before {
    display: none;
  }
`;

const variants = { v1: rounded, v2: joined, vertical };

/** The frame of one tab. */
export const TabItemContainer = styled.div<{ $variant: TabItemVariant; $itemWidth: number }>`
  --tab-color: ${({ theme }) => theme.colorBackgroundDefault};

  container: tab / inline-size;
  position: relative;
  display: flex;
  flex: 0 1 auto;
  align-items: center;
  box-sizing: border-box;
  width: ${({ $itemWidth }) => $itemWidth}px;
  min-width: 96px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: 13px;
  user-select: none;

  /* The divider on the left. */
  &::before {
    content: '';
    position: absolute;
    top: calc(50% - 8px);
    left: -0.5px;
    width: 1px;
    height: 16px;
    background: ${({ theme }) => theme.colorBorderPrimary};
  }

  &:hover {
    background: ${({ theme }) => theme.colorBackgroundHoverPrimary};
  }

  &[data-focused='true'] {
    z-index: 1;
    color: ${({ theme }) => theme.colorTextPrimary};
    background: var(--tab-color);
    font-weight: 500;
  }

  &:is(:first-child, :hover, [data-focused='true'])::before,
  :is(:hover, [data-focused='true']) + &::before {
    visibility: hidden;
  }

  &:has([role='tab']:focus-visible) {
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary};
    outline-offset: -2px;
  }

  ${({ $variant }) => variants[$variant]}
`;
