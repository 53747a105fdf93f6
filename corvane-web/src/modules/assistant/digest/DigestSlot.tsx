import { AIColoredStarsFilledIcon, focusRingCss, resetNativeButtonCss } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { Suspense, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { ErrorBoundary, RetryNotice } from '#web/components/index.ts';
import { createSettingsV2Hook, useConfirmAi } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { createLazyView } from '#web/utils/index.ts';
import { onDigestRequested } from './digestRequests.ts';
import { MailAiTags } from './MailAiTags.tsx';
import type { MailDigestProps } from './MailDigest.tsx';

const Slot = styled.div`
  &:not(:empty) {
    margin: 0 0 16px;
  }
`;

const Offer = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: inline-flex;
  align-items: center;
  gap: 6px;
  height: 28px;
  margin-inline-start: -6px;
  padding: 0 8px 0 6px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

const digestView = createLazyView(async () => (await import('./MailDigest.tsx')).MailDigest);

const useSettings = createSettingsV2Hook(['enableAIMailSummary']);

/** Takes about a minute to read. */
const longTextLength = 1200;

/** Reads the HTML only once: a hostile mail could keep a pattern busy for minutes. */
function estimateTextLength(html: string): number {
  return html.split('<').reduce((length, part) => {
    const end = part.indexOf('>');
    return end < 0 || /^(?:style|script|title)\b/i.test(part) ? length : length + part.length - end;
  }, 0);
}

const isLong = ({ body = '', html }: MailDetail) =>
  body.length > longTextLength && (!html || estimateTextLength(body) > longTextLength);

/** Where the digest of an open mail appears. Its code loads when the user wants one. */
export function DigestSlot({ mail }: { mail: MailDetail }) {
  return <MailSlot key={mail.mailId} mail={mail} />;
}

function MailSlot({ mail }: { mail: MailDetail }) {
  const { mailId } = mail;
  const slot = useRef<HTMLDivElement>(null);
  const [requestCount, setRequestCount] = useState(0);
  const confirmAi = useConfirmAi();
  const open = useCallback(async () => {
    if (await confirmAi()) setRequestCount((count) => count + 1);
  }, [confirmAi]);

  useEffect(
    () =>
      onDigestRequested(mailId, () => {
        if (!slot.current?.checkVisibility()) return false;
        void open();
        return true;
      }),
    [mailId, open],
  );

  return (
    <Slot ref={slot}>
      <MailAiTags mail={mail} />
      {requestCount > 0 ? (
        <OpenDigest
          mailId={mailId}
          requestCount={requestCount}
          onClose={() => setRequestCount(0)}
        />
      ) : (
        <DigestOffer mail={mail} onAccept={open} />
      )}
    </Slot>
  );
}

function OpenDigest(props: MailDigestProps) {
  const [{ View, attempt }, setAttempt] = useState(() => ({
    View: digestView.getView(),
    attempt: 0,
  }));
  const retry = () =>
    setAttempt({ View: digestView.getView({ reload: true }), attempt: attempt + 1 });
  return (
    <ErrorBoundary key={attempt} fallback={() => <RetryNotice onRetry={retry} />}>
      <Suspense>
        <View {...props} />
      </Suspense>
    </ErrorBoundary>
  );
}

function DigestOffer({ mail, onAccept }: { mail: MailDetail; onAccept: () => void }) {
  const { t } = useTranslation();
  const isWorthwhile = useMemo(() => isLong(mail), [mail]);
  const { result } = useSettings({ skip: !isWorthwhile });
  if (!isWorthwhile || !result?.isOk() || !result.value.enableAIMailSummary) return null;
  return (
    <Offer onClick={onAccept}>
      <AIColoredStarsFilledIcon size={16} />
      {t('ai.digest.command')}
    </Offer>
  );
}
