import { useEffect, useState } from 'react';
import { styled } from 'styled-components';
import { LeftArrowIcon, RightArrowIcon } from '../../icons/index.ts';
import { IconButton } from '../button/IconButton.tsx';

const HideDelayMs = 2000;

const Zone = styled.div<{ $isShown: boolean }>`
  position: absolute;
  top: 0;
  display: grid;
  place-items: center;
  width: 80px;
  height: 100%;
  opacity: ${({ $isShown }) => ($isShown ? 1 : 0)};
  pointer-events: ${({ $isShown }) => ($isShown ? 'none' : 'auto')};
  transition: opacity 0.15s;

  &:has(:focus-visible, button:hover) {
    opacity: 1;
  }
`;

const RoundButton = styled(IconButton)`
  &&,
  &&:hover:not(:disabled) {
    border-radius: 50%;
    background: ${({ theme }) => theme.colorBackgroundElevated};
    box-shadow: ${({ theme }) => theme.boxShadowM};
    color: ${({ theme }) => theme.colorTextPrimary};
    pointer-events: auto;
  }

  &&[aria-disabled='true'][aria-disabled] {
    color: ${({ theme }) => theme.colorTextDisabled};
    cursor: not-allowed;
  }
`;

export interface SideNavigationProps {
  prevText: string;
  nextText: string;
  /** Absent at the first file. */
  onPrev?: () => void;
  /** Absent at the last file. */
  onNext?: () => void;
}

/** The previous and next buttons. They show at first, and when the pointer nears either side. */
export function SideNavigation({ prevText, nextText, onPrev, onNext }: SideNavigationProps) {
  // A new object restarts the timer.
  const [showing, setShowing] = useState<object | undefined>({});
  useEffect(() => {
    if (!showing) return;
    const timer = setTimeout(() => setShowing(undefined), HideDelayMs);
    return () => clearTimeout(timer);
  }, [showing]);

  const sides = [
    ['left', prevText, LeftArrowIcon, onPrev],
    ['right', nextText, RightArrowIcon, onNext],
  ] as const;
  return sides.map(([side, title, Icon, onClick]) => (
    <Zone
      key={side}
      style={{ [side]: 0 }}
      $isShown={Boolean(showing)}
      onMouseEnter={() => setShowing({})}
    >
      <RoundButton
        size={40}
        title={title}
        icon={<Icon size={20} />}
        aria-disabled={!onClick}
        onClick={onClick}
      />
    </Zone>
  ));
}
