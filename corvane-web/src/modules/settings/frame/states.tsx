import type { BasicError } from 'corvane-err-utils';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { ErrorResult, Result, skeletonCss } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const SkeletonRow = styled.div`
  display: grid;
  grid-template-columns: minmax(140px, 220px) minmax(0, 360px);
  align-items: center;
  gap: 24px;
  height: 57px;

  &::before,
  &::after {
    content: '';
    ${skeletonCss}
  }

  &::before {
    width: 60%;
    height: 14px;
  }

  &::after {
    height: 32px;
  }
`;

export function SettingsLoading({ rows = 4 }: { rows?: number }) {
  const { t } = useTranslation();
  return (
    <div role="status" aria-label={t('misctext.loading')}>
      {[...Array(rows).keys()].map((row) => (
        <SkeletonRow key={row} />
      ))}
    </div>
  );
}

export function SettingsLoadError({
  error,
  reload,
}: {
  error: BasicError;
  reload?: () => unknown;
}) {
  return (
    <ErrorResult
      errorCode={error.code}
      errorMessage={error.message || undefined}
      traceId={error.traceId}
      reload={reload}
      style={{ height: 'auto' }}
    />
  );
}

/** The `emptyContent` of a table: what belongs here, and how to add it. */
export function SettingsEmpty({ title, hint }: { title: ReactNode; hint?: ReactNode }) {
  return (
    <Result
      type="noContent"
      title={title}
      subTitle={hint}
      maxWidth={420}
      style={{ padding: '32px 0' }}
    />
  );
}
