import { keyframes, styled } from 'styled-components';

const dance = keyframes`
  0%, 60%, 100% { transform: none; opacity: 0.4; }
  30% { transform: translateY(-3px); opacity: 1; }
`;

const Dot = styled.span<{ $index: number }>`
  display: inline-block;
  animation: ${dance} 1.2s ${({ $index }) => $index * 0.15}s infinite;

  @media (prefers-reduced-motion: reduce) {
    animation: none;
  }
`;

/** Shows that the assistant is still writing. */
export const GeneratingDancingDotLoading = () => (
  <span aria-hidden>
    {[0, 1, 2].map((index) => (
      <Dot key={index} $index={index}>
        •
      </Dot>
    ))}
  </span>
);
