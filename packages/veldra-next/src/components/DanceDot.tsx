import type { CSSProperties } from 'react';
import { keyframes, styled } from 'styled-components';
import { mergeClassName } from '../props/mergeProps.ts';

const dance = keyframes`
  0%, 60%, 100% {
    translate: 0 0;
  }

  30% {
    translate: 0 -0.25em;
  }
`;

const Dots = styled.span`
  display: inline-flex;
  gap: 1px;

  @media (prefers-reduced-motion: no-preference) {
    b {
      animation: ${dance} 1.2s calc(var(--idx) * 160ms) ease-in-out infinite;
    }
  }
`;

/** Dots that move in turn while something is being made. */
export function DanceDot({
  dotNumber,
  className = '',
  style,
  charactor = '.',
}: {
  dotNumber: number;
  className?: string;
  style?: CSSProperties;
  /** The text of one dot. */
  charactor?: string;
}) {
  return (
    <Dots aria-hidden className={mergeClassName(className, 'vlx-dance-dot')} style={style}>
      {Array.from({ length: dotNumber }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the dots are all alike.
        <b key={index} style={{ '--idx': index } as CSSProperties}>
          {charactor}
        </b>
      ))}
    </Dots>
  );
}
