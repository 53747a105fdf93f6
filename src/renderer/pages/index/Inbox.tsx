import { CorVaneButton } from 'corvane-component';
import type { MailListItem } from 'corvane-request-routes';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import { ErrorMessage, Result, SpinLoading } from '#web/components/index.ts';
import { useInbox } from './useInbox.ts';

const List = styled.ul`
  margin: 0;
  padding: 0;
  list-style: none;
`;

const Row = styled.li<{ $isRead: boolean }>`
  display: grid;
  grid-template-columns: minmax(96px, 200px) 1fr max-content;
  gap: 16px;
  align-items: baseline;
  padding: 10px 8px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  color: ${({ theme, $isRead }) => ($isRead ? theme.colorTextSecondary : theme.colorTextPrimary)};
  font-weight: ${({ $isRead }) => ($isRead ? 400 : 600)};
  /* A long list costs the rows that are seen. */
  content-visibility: auto;
  contain-intrinsic-block-size: auto 41px;

  > * {
    overflow: hidden;
    text-overflow: ellipsis;
    white-space: nowrap;
  }

  @media (max-width: 720px) {
    grid-template-columns: 1fr max-content;
    gap: 2px 16px;
    contain-intrinsic-block-size: auto 65px;

    > :nth-child(2) {
      grid-row: 2;
      grid-column: 1 / -1;
    }
  }
`;

const Quiet = styled.span`
  color: ${({ theme }) => theme.colorTextTertiary};
  font-weight: 400;
`;

/** An account's inbox in plain rows; the next ones load when the end comes into view. */
export function Inbox({ accountId }: { accountId: string }) {
  const { t, i18n } = useTranslation();
  const { data, error, isLoading, loadMore, reload } = useInbox(accountId);
  const end = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!end.current || !loadMore) return;
    const observer = new IntersectionObserver(
      ([entry]) => entry?.isIntersecting && void loadMore(),
      { rootMargin: '600px' },
    );
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [loadMore]);

  const dates = new Intl.DateTimeFormat(i18n.language.replace('_', '-'), {
    dateStyle: 'medium',
    timeStyle: 'short',
  });
  return (
    <section aria-label={t('desktop.home.inbox')} aria-busy={isLoading}>
      {data && (
        <List>
          {data.map((mail) => (
            <MailRow key={mail.id} mail={mail} date={dates.format(mail.timestamp)} />
          ))}
        </List>
      )}
      <div ref={end} />
      {isLoading && !data && <SpinLoading />}
      {error && (
        <Result
          type="exception"
          noImage={data !== undefined}
          title={
            <ErrorMessage
              {...error}
              message={error.message ?? t('desktop.home.inbox.failed')}
              t={t}
            />
          }
          extra={<CorVaneButton onClick={reload}>{t('misctext.retry')}</CorVaneButton>}
        />
      )}
      {data?.length === 0 && <Result type="noContent" title={t('desktop.home.inbox.empty')} />}
    </section>
  );
}

function MailRow({ mail, date }: { mail: MailListItem; date: string }) {
  const { t } = useTranslation();
  return (
    <Row $isRead={mail.read}>
      <span>{mail.from.displayName || mail.from.email}</span>
      <span>
        {mail.subject || t('misctext.subject.none')} <Quiet>{mail.summary}</Quiet>
      </span>
      <Quiet as="time" dateTime={new Date(mail.timestamp).toISOString()}>
        {date}
      </Quiet>
    </Row>
  );
}
