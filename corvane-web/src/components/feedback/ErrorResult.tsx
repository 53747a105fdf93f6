import { CorVaneButton } from 'corvane-component';
import { isNetworkFailure } from 'corvane-err-utils';
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useRetryWhenOnline } from '#web/hooks/host/useRetryWhenOnline.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { CentringWrapper } from '../text/fragments.ts';
import { Result } from './Result.tsx';

const Details = styled.div`
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
  overflow-wrap: anywhere;
  user-select: text;
`;

export interface ErrorResultProps {
  errorCode: string;
  /** "Loading failed" unless given. */
  errorMessage?: ReactNode;
  traceId?: string;
  /** Behind Retry, which isn't needed when the connection returns. */
  reload?: () => unknown;
  extraActions?: readonly { title: string; onClick: () => unknown; disabled?: boolean }[];
  noImage?: boolean;
  style?: CSSProperties;
}

/** Fills a view that failed to load: what happened, the code if support can help, and Retry. */
export function ErrorResult({
  errorCode,
  errorMessage,
  traceId,
  reload,
  extraActions = [],
  noImage,
  style,
}: ErrorResultProps) {
  const { t } = useTranslation();
  useRetryWhenOnline(reload);
  const actions = (
    <>
      {reload && (
        <CorVaneButton type="primary" onClick={() => reload()}>
          {t('misctext.retry')}
        </CorVaneButton>
      )}
      {extraActions.map(({ title, onClick, disabled }) => (
        <CorVaneButton key={title} disabled={disabled} onClick={() => onClick()}>
          {title}
        </CorVaneButton>
      ))}
    </>
  );
  return (
    <CentringWrapper role="alert" style={{ padding: '0 24px', ...style }}>
      <Result
        type="exception"
        noImage={noImage}
        maxWidth={440}
        title={errorMessage ?? t('misctext.loadFailed')}
        subTitle={
          isNetworkFailure(errorCode) ? (
            t('errorResult.offline')
          ) : (
            <Details>
              <div>{t('errorResult.code', { code: errorCode })}</div>
              {traceId && <div>{t('errorResult.traceId', { traceId })}</div>}
            </Details>
          )
        }
        extra={(reload || extraActions.length > 0) && actions}
      />
    </CentringWrapper>
  );
}
