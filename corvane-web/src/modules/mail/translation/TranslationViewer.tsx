import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

export type TranslationViewerMode = 'side-by-side' | 'translation-only';

const Columns = styled.div`
  display: grid;
  grid-template-columns: repeat(2, minmax(0, 1fr));
`;

const Column = styled.section`
  overflow: auto;

  &:first-child {
    padding-inline-end: 16px;
    border-inline-end: 1px solid ${({ theme }) => theme.colorLineLight};
  }

  &:last-child {
    padding-inline-start: 16px;
  }
`;

const Title = styled.div`
  margin-bottom: 8px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

export function TranslationViewer<Body>({
  mode,
  source,
  translated,
  renderer,
}: {
  mode: TranslationViewerMode;
  source: Body;
  translated: Body;
  renderer: (body: Body, role: 'source' | 'translation') => ReactNode;
}) {
  const { t } = useTranslation();
  if (mode !== 'side-by-side') return <div key={mode}>{renderer(translated, 'translation')}</div>;
  return (
    <Columns key={mode}>
      <Column aria-label={t('translation.viewer.source')}>
        <Title>{t('translation.viewer.source')}</Title>
        {renderer(source, 'source')}
      </Column>
      <Column aria-label={t('translation.viewer.translation')}>
        <Title>{t('translation.viewer.translation')}</Title>
        {renderer(translated, 'translation')}
      </Column>
    </Columns>
  );
}
