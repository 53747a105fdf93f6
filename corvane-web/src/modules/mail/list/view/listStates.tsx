/*
 * Draws what a mail list shows in place of mails: a skeleton or an image with text while it loads,
 * errors with a way to retry, and the end of a sorted list. `Notice` is the common frame of the
 * messages that stand in a row and so have the role of a cell; the error for the whole list uses
 * the shared result components instead. Nothing here loads data: the callbacks to retry or sort
 * come from the caller.
 */
import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import { type MouseEvent, memo } from 'react';
import { keyframes, styled } from 'styled-components';
import { CorVaneButton, ErrorMessage, ErrorResult, Result } from '#web/components/index.ts';
import { useIsLate } from '#web/hooks/useIsLate.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { assetsResolver } from '#web/service/assets/index.ts';
import { formatCount } from '#web/utils/index.ts';
import { MailItemSkeleton } from '../rows/MailItemSkeleton.tsx';
import { getRowHeight, type RowAppearance } from '../rows/rowGeometry.ts';

export const LoadingRowHeight = 104;
export const ErrorRowHeight = 104;

/**
 * Without a `to`, the fade ends at each element's own opacity, which differs from row to row in
 * the skeleton.
 */
const appear = keyframes`
  from {
    opacity: 0;
  }
`;

/** A fast load shows no flicker, and spends no time on a placeholder. */
const skeletonDelayMs = 120;

const Placeholder = styled.div`
  flex: 1;
  min-height: 0;
  overflow: hidden;

  > * {
    animation: ${appear} 150ms backwards;
  }
`;

const Notice = styled.div`
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  gap: 8px;
  height: 100%;
  padding: 0 16px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
  text-align: center;
  overflow-wrap: anywhere;
`;

/** Fills the list's place while it has no rows. */
export const ListStateArea = styled.div`
  flex: 1;
  display: grid;
  align-content: center;
  min-height: 0;
  padding: 0 24px 48px;
  overflow: auto;
`;

/**
 * Until the delay is over, there is only the labelled status element, without rows. The twelve
 * rows then get fainter downwards: the first has opacity 1, the seventh 0.5 and the last 1/12.
 */
export function ListSkeleton({ appearance }: { appearance: RowAppearance }) {
  const { t } = useTranslation();
  const height = getRowHeight(appearance);
  const isLate = useIsLate(skeletonDelayMs);
  return (
    <Placeholder role="status" aria-label={t('maillist.loading')}>
      {isLate &&
        [...Array(12).keys()].map((row) => (
          <div key={row} style={{ height, opacity: 1 - row / 12 }}>
            <MailItemSkeleton {...appearance} />
          </div>
        ))}
    </Placeholder>
  );
}

export const MailListLoading = memo(function MailListLoading({ total }: { total?: number }) {
  const { t } = useTranslation();
  // A total of 0 is still a known total; only `undefined` gets the text without a number.
  const text = total === undefined ? t('maillist.loading') : t('maillist.loading.total', { total });
  return (
    <Notice role="cell" style={{ padding: '40px 0 8px', gap: 4 }}>
      <img
        src={assetsResolver.resolve('image/mailListLoading.gif')}
        alt={text}
        width={32}
        height={32}
      />
      <span aria-hidden>{text}</span>
    </Notice>
  );
});

type Failure = { error: BasicError; retry: () => void };

/** Stands where the rows of a failed page would be. */
export function LoadMoreError({ error, retry }: Failure) {
  const { t } = useTranslation();
  // An empty message falls back to the general text too, which `??` would not do.
  const message = error.message || t('misctext.list.loadFailed');
  return (
    <Notice role="cell">
      <div role="alert">
        <ErrorMessage message={message} code={error.code} traceId={error.traceId} t={t} />
      </div>
      <CorVaneButton size="small" onClick={retry}>
        {t('misctext.try.again')}
      </CorVaneButton>
    </Notice>
  );
}

/** The end of a sorted list that has reached the most groups it can have. */
export function MissingGroups({
  maxGroupCount: count,
  sortByDate,
}: {
  maxGroupCount: number;
  sortByDate: () => void;
}) {
  const { t } = useTranslation();
  return (
    <Notice role="cell">
      {t('mail.list.sort.end', { groupCount: formatCount(count) })}
      <CorVaneButton size="small" onClick={sortByDate}>
        {t('mail.list.sort.date')}
      </CorVaneButton>
    </Notice>
  );
}

export function GroupedListError({ error, retry, noImage }: Failure & { noImage: boolean }) {
  const { t } = useTranslation();
  // This code gets its own explanation, without code or trace ID. Other errors pass both on, with
  // a general text if they carry no message.
  if (error.code !== GlobalErrCode.MAIL_LIST_SEARCH_DATA_UNAVAILABLE) {
    return (
      <ErrorResult
        errorCode={error.code}
        errorMessage={error.message || t('misctext.list.loadFailed')}
        traceId={error.traceId}
        noImage={noImage}
        reload={retry}
      />
    );
  }
  // Keeps the click from handlers further up the tree, so that it does nothing but retry.
  function handleClick(event: MouseEvent) {
    event.stopPropagation();
    retry();
  }
  return (
    <Result
      type="exception"
      noImage={noImage}
      subTitle={t('mail.list.search.data.unavailable')}
      extra={<CorVaneButton onClick={handleClick}>{t('misctext.try.again')}</CorVaneButton>}
    />
  );
}
