import { Spin, type SpinProps } from 'antd';
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Center = styled.div`
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  gap: 12px;
  height: 100%;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

export interface SpinLoadingProps {
  size?: SpinProps['size'];
  text?: ReactNode;
  style?: CSSProperties;
}

/** A spinner in the middle of its place. */
export function SpinLoading({ size, text, style }: SpinLoadingProps) {
  const { t } = useTranslation();
  return (
    <Center role="status" aria-label={t('misctext.loading')} style={style}>
      <Spin size={size} />
      {text}
    </Center>
  );
}
