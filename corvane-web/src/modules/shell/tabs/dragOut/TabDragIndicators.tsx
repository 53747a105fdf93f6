import { type ReactNode, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { styled } from 'styled-components';

export type TabDragIndicatorProps = {
  isOut: boolean;
  mousePosition: { x: number; y: number };
  tab: ReactNode;
};

const Follower = styled.div`
  position: fixed;
  top: 0;
  left: 0;
  z-index: 10;
  pointer-events: none;
`;

const SkeletonWindow = styled.div`
  display: flex;
  flex-direction: column;
  gap: 12px;
  box-sizing: border-box;
  padding: 48px 16px 16px;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) =>
    `linear-gradient(${theme.colorBackgroundLayout} 32px, ${theme.colorBackgroundElevated} 0)`};
  box-shadow: ${({ theme }) => theme.boxShadowM};
  opacity: 0.92;

  > div {
    height: 10px;
    border-radius: 5px;
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

type Skeleton = { width: number; height: number; lineWidths: readonly number[] };

/** Creates an indicator that turns into the outline of a popup window outside the tab list. */
function createTabDragIndicator({ width, height, lineWidths }: Skeleton) {
  return function TabDragIndicator({ isOut, mousePosition: { x, y }, tab }: TabDragIndicatorProps) {
    const [anchor, setAnchor] = useState<HTMLElement>();

    useEffect(() => {
      const element = document.createElement('div');
      element.style.cssText = 'position: fixed; top: 0; left: 0; z-index: 101';
      document.body.append(element);
      setAnchor(element);
      return () => element.remove();
    }, []);

    if (!anchor) return null;
    return createPortal(
      <Follower
        aria-hidden
        data-tab-drag={isOut ? 'outside' : 'inside'}
        style={{ transform: `translate(${x}px, ${y}px)` }}
      >
        {isOut ? (
          <SkeletonWindow style={{ width, height }}>
            {lineWidths.map((percent) => (
              <div key={percent} style={{ width: `${percent}%` }} />
            ))}
          </SkeletonWindow>
        ) : (
          tab
        )}
      </Follower>,
      anchor,
    );
  };
}

export const CalendarEventTabDragIndicator = createTabDragIndicator({
  width: 280,
  height: 280,
  lineWidths: [80, 45, 55, 65],
});
export const ComposeTabDragIndicator = createTabDragIndicator({
  width: 340,
  height: 260,
  lineWidths: [50, 70, 100, 92, 60],
});
export const MailDetailTabDragIndicator = createTabDragIndicator({
  width: 340,
  height: 280,
  lineWidths: [75, 35, 100, 96, 98, 55],
});
