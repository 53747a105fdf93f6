import { type ReactNode, useState } from 'react';
import { styled } from 'styled-components';

const Frame = styled.span<{ $isCompact?: boolean }>`
  display: flex;
  flex: none;
  align-items: center;
  justify-content: center;
  width: ${({ $isCompact }) => ($isCompact ? 24 : 36)}px;
  height: ${({ $isCompact }) => ($isCompact ? 24 : 36)}px;
  overflow: hidden;
  border-radius: ${({ theme }) => theme.radiusTertiary};

  img {
    width: 100%;
    height: 100%;
    object-fit: cover;
    pointer-events: none;
  }
`;

export interface ThumbnailImageProps {
  src?: string;
  /** Shown without a `src`, and for good once an image has failed to load. */
  fallbackIcon: ReactNode;
  isCompact?: boolean;
}

export function ThumbnailImage({ src, fallbackIcon, isCompact }: ThumbnailImageProps) {
  const [hasFailed, setHasFailed] = useState(false);
  return (
    <Frame $isCompact={isCompact}>
      {src && !hasFailed ? (
        <img src={src} alt="" loading="lazy" decoding="async" onError={() => setHasFailed(true)} />
      ) : (
        fallbackIcon
      )}
    </Frame>
  );
}
