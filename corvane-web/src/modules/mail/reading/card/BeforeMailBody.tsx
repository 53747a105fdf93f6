import { useLifecycleTimeout } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import { useEffect, useState } from 'react';
import { styled } from 'styled-components';
import { ErrorResult, Result, SpinLoading } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { loadingDelayMs } from '../paneLayout.ts';
import type { MailReadAudit } from '../useMailReadAudit.ts';
import { useMarkReadWhenSeen, useRequestReceiptAfterRead } from './useMailSeen.ts';

const Loading = styled.div`
  margin: 32px;
`;

function MailNotCachedNotice({ retry }: { retry?: () => void }) {
  const { t } = useTranslation();
  const retryLink = retry && (
    <LinkButton
      onClick={(event) => {
        event.stopPropagation();
        retry();
      }}
    >
      {t('misctext.try.again')}
    </LinkButton>
  );
  return (
    <Result
      type="exception"
      maxWidth={400}
      subTitle={t('mail.detail.notCached')}
      extra={retryLink}
    />
  );
}

export function DetailLoadError({ error, retry }: { error: BasicError; retry?: () => void }) {
  const { t } = useTranslation();
  if (error.code === GlobalErrCode.MAIL_DETAIL_NOT_CACHED) {
    return <MailNotCachedNotice retry={retry} />;
  }
  const isGone = error.code === GlobalErrCode.MAIL_GET_MAIL_DETAIL_NOT_FOUND;
  return (
    <ErrorResult
      errorCode={error.code}
      errorMessage={error.message || t(isGone ? 'mail.detail.notFound' : 'misctext.loadFailed')}
      traceId={error.traceId}
      reload={retry}
    />
  );
}

/** Mounted late rather than hidden at first: the spinner is dear, and most mail never needs it. */
export function BodyLoading() {
  const startTimeout = useLifecycleTimeout();
  const [isLate, setIsLate] = useState(false);
  useEffect(() => void startTimeout(() => setIsLate(true), loadingDelayMs), [startTimeout]);
  return <Loading>{isLate && <SpinLoading />}</Loading>;
}

/** Why there is no body yet, or else the anchors that notice when the user gets to see it. */
export function BeforeMailBody({
  error,
  mailData,
  retry,
  readAudit,
}: {
  error?: BasicError;
  mailData?: MailDetail;
  retry?: () => void;
  readAudit: MailReadAudit;
}) {
  const setReadObserver = useMarkReadWhenSeen(mailData, readAudit);
  const { setObserver } = useRequestReceiptAfterRead(mailData);
  if (error) return <DetailLoadError error={error} retry={retry} />;
  if (!mailData) return <BodyLoading />;
  return (
    <div style={{ height: 0, lineHeight: 0 }}>
      <span ref={setReadObserver} />
      <span ref={setObserver} />
    </div>
  );
}
