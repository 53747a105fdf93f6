import { SpinLoadingOutlinedIcon } from 'corvane-component';
import { css, keyframes, styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const pulse = keyframes`
  50% {
    opacity: 0.5;
  }
`;

const spin = keyframes`
  to {
    rotate: 1turn;
  }
`;

/** A grey placeholder for content that is still loading. */
export const skeletonCss = css`
  border-radius: ${({ theme }) => theme.radiusTertiary};
  background: ${({ theme }) => theme.colorOverlayHover};

  @media (prefers-reduced-motion: no-preference) {
    animation: ${pulse} 1.6s ease-in-out infinite;
  }
`;

const SkeletonRow = styled.div`
  display: flex;
  align-items: center;
  gap: 12px;
  padding: 0 16px;

  &::before,
  &::after {
    content: '';
    ${skeletonCss}
  }

  &::before {
    height: min(32px, 50%);
    aspect-ratio: 1;
    border-radius: 50%;
  }

  &::after {
    width: 56%;
    height: 12px;
  }

  &:nth-child(3n + 2)::after {
    width: 40%;
  }

  &:nth-child(3n)::after {
    width: 64%;
  }
`;

/** Skeleton rows for a list whose first page is loading. */
export function ListLoading({ rows = 6, rowHeight = 48 }: { rows?: number; rowHeight?: number }) {
  const { t } = useTranslation();
  return (
    <div role="status" aria-label={t('misctext.loading')} style={{ overflow: 'hidden' }}>
      {[...Array(rows).keys()].map((row) => (
        <SkeletonRow key={row} style={{ height: rowHeight }} />
      ))}
    </div>
  );
}

/** The end of a complete list. It is as high as `ListReachEndLoading`, so that nothing jumps. */
export const ListReachEndPlaceHolder = styled.div`
  display: flex;
  align-items: center;
  justify-content: center;
  gap: 8px;
  height: 40px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

const Spinner = styled.span`
  display: flex;
  animation: ${spin} 1s linear infinite;
`;

/** The last row of a list that has more pages. */
export function ListReachEndLoading() {
  const { t } = useTranslation();
  return (
    <ListReachEndPlaceHolder role="status">
      <Spinner>
        <SpinLoadingOutlinedIcon size={14} />
      </Spinner>
      {t('misctext.loading')}
    </ListReachEndPlaceHolder>
  );
}
