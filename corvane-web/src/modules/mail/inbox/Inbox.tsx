import { focusRingCss, resetNativeButtonCss, useReactiveValue } from 'corvane-component';
import { type MailListItem, SystemFolderIds } from 'corvane-core-sdk';
import { MailItemNameShowMode } from 'corvane-interface';
import { memo, useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import { DateTimeDisplay, ErrorResult, Result, SpinLoading } from '#web/components/index.ts';
import { useApp, useCoreSDK, useTimeZone } from '#web/hooks/index.ts';

const pageSize = 50;

const Scroller = styled.section`
  height: 100%;
  overflow-y: auto;

  ul {
    margin: 0;
    padding: 8px;
    list-style: none;
  }
`;

const Row = styled.button<{ $isRead: boolean }>`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  grid-template-columns: minmax(96px, 200px) 1fr max-content;
  gap: 16px;
  align-items: center;
  width: 100%;
  height: 40px;
  padding: 0 12px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  color: ${({ theme, $isRead }) => ($isRead ? theme.colorTextSecondary : theme.colorTextPrimary)};
  font-weight: ${({ $isRead }) => ($isRead ? 400 : 600)};
  text-align: start;
  content-visibility: auto;

  &:hover {
    background: ${({ theme }) => theme.colorBackgroundHoverPrimary};
  }

  > * {
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }
`;

const Quiet = styled.span`
  color: ${({ theme }) => theme.colorTextTertiary};
  font-weight: 400;
`;

/** The inbox in plain rows. The next page loads when the end comes into view. */
export function Inbox() {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const model = useMemo(
    () =>
      mailSDK.getMailListRMV2(
        { folderId: SystemFolderIds.inbox },
        pageSize,
        MailItemNameShowMode.FROM,
      ),
    [mailSDK],
  );
  const { value } = useReactiveValue(model);
  const { loadingMoreError: error, isLoadingMore: isLoading, hasMore, pages } = value;
  const list = useMemo(() => pages.flat(), [pages]);
  const end = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!end.current || !hasMore || list.length === 0) return;
    const observer = new IntersectionObserver(
      ([entry]) => entry?.isIntersecting && model.enqueueNextPage(),
    );
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [model, hasMore, list]);

  return (
    <Scroller aria-label={t('desktop.home.inbox')} aria-busy={isLoading}>
      {list.length > 0 && (
        <ul>
          {list.map((mail) => (
            <MailRow key={mail.id} mail={mail} />
          ))}
        </ul>
      )}
      <div ref={end} />
      {error && (
        <ErrorResult
          errorCode={error.code}
          errorMessage={error.message ?? t('desktop.home.inbox.failed')}
          traceId={error.traceId}
          noImage={list.length > 0}
          reload={() => model.reload()}
        />
      )}
      {!error &&
        list.length === 0 &&
        (isLoading ? (
          <SpinLoading />
        ) : (
          <Result type="noContent" title={t('desktop.home.inbox.empty')} />
        ))}
    </Scroller>
  );
}

const MailRow = memo(function MailRow({ mail }: { mail: MailListItem }) {
  const { t } = useTranslation();
  const { showMailDetail } = useApp().mail;
  const { timeZone, utcOffsetMinutes } = useTimeZone();
  return (
    <li data-mail-id={mail.mailId}>
      <Row
        type="button"
        $isRead={mail.read}
        onClick={() => showMailDetail({ type: 'mail', mailId: mail.mailId })}
      >
        <span>{mail.from.displayName || mail.from.email}</span>
        <span>
          {mail.subject || t('misctext.subject.none')} <Quiet>{mail.summary}</Quiet>
        </span>
        <Quiet>
          <DateTimeDisplay
            timestamp={mail.timestamp}
            timeZoneId={timeZone}
            utcOffsetMinutes={utcOffsetMinutes}
          />
        </Quiet>
      </Row>
    </li>
  );
});
