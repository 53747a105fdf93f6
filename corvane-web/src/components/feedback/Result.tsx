import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { ExceptionPicture, NoContentPicture } from './pictures.tsx';

const Block = styled.div<{ $hasPicture: boolean }>`
  display: flex;
  flex-direction: column;
  align-items: center;
  gap: 8px;
  margin: 0 auto;
  padding: ${({ $hasPicture }) => ($hasPicture ? 60 : 0)}px 0;
  color: ${({ theme }) => theme.colorTextSecondary};
  text-align: center;
`;

const Title = styled.div`
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: ${({ theme }) => theme.fontSizeL};
  font-weight: 500;
  line-height: 24px;
`;

const Extra = styled.div`
  display: flex;
  gap: 8px;
  margin-top: 8px;
`;

export interface ResultProps {
  type: 'exception' | 'noContent';
  title?: ReactNode;
  subTitle?: ReactNode;
  /** The ways out: retry, add something. */
  extra?: ReactNode;
  maxWidth?: CSSProperties['maxWidth'];
  style?: CSSProperties;
  /** Leaves out the picture and the space above and below. */
  noImage?: boolean;
}

/** Fills a view that is empty or has failed. */
export function Result({ type, title, subTitle, extra, maxWidth, style, noImage }: ResultProps) {
  const Picture = type === 'exception' ? ExceptionPicture : NoContentPicture;
  return (
    <Block $hasPicture={!noImage} style={{ maxWidth, ...style }}>
      {!noImage && <Picture />}
      {title && <Title>{title}</Title>}
      {subTitle && <div>{subTitle}</div>}
      {extra && <Extra>{extra}</Extra>}
    </Block>
  );
}
