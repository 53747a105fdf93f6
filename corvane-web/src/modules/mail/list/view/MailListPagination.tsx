import { IconButton, IconButtonContainer, LeftArrowIcon, RightArrowIcon } from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { PageControl } from '../data/useRegularList.ts';

const Bar = styled.nav`
  display: flex;
  flex: none;
  align-items: center;
  justify-content: center;
  gap: 4px;
  height: 44px;
  border-top: 1px solid ${({ theme }) => theme.colorBorderFourth};
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: 13px;
  font-variant-numeric: tabular-nums;

  [aria-current] {
    padding: 0 12px;
    color: ${({ theme }) => theme.colorTextPrimary};
    font-weight: 500;
  }
`;

/** Short enough for a square button. */
const getDisplayPageNumber = (page: number) =>
  page < 1000
    ? `${page}`
    : page.toLocaleString('en', { notation: 'compact', maximumFractionDigits: 0 });

function ClickablePageNumber({
  pageNumber,
  onClick,
  title = `${pageNumber}`,
  disabled,
}: {
  pageNumber: number;
  onClick: () => void;
  title?: string;
  disabled: boolean;
}) {
  return (
    <IconButtonContainer
      type="button"
      aria-label={title}
      title={title}
      onClick={onClick}
      disabled={disabled}
    >
      {getDisplayPageNumber(pageNumber)}
    </IconButtonContainer>
  );
}

function WithoutLastPagePagination({ label, ...pages }: PageControl & { label?: ReactNode }) {
  const { t } = useTranslation();
  const { currentPageNumber: page } = pages;
  return (
    <>
      <ClickablePageNumber
        pageNumber={1}
        title={t('maillist.pagination.first')}
        disabled={page === 1}
        onClick={pages.firstPage}
      />
      <IconButton
        title={t('maillist.pagination.previous')}
        icon={<LeftArrowIcon size={16} />}
        disabled={page === 1}
        onClick={pages.prevPage}
      />
      <span aria-current="page" aria-live="polite">
        {label ?? t('maillist.pagination.current', { page })}
      </span>
      <IconButton
        title={t('maillist.pagination.next')}
        icon={<RightArrowIcon size={16} />}
        disabled={!pages.hasNextPage}
        onClick={pages.nextPage}
      />
    </>
  );
}

function HasLastPagePagination(pages: PageControl & { totalPages: number; lastPage: () => void }) {
  const { t } = useTranslation();
  const { currentPageNumber: page, totalPages } = pages;
  const total = pages.hasPrecisionTotalPages ? totalPages : `${totalPages}+`;
  return (
    <>
      <WithoutLastPagePagination {...pages} label={t('maillist.pagination.of', { page, total })} />
      <ClickablePageNumber
        pageNumber={totalPages}
        title={t('maillist.pagination.last')}
        disabled={page >= totalPages}
        onClick={pages.lastPage}
      />
    </>
  );
}

export function MailListPagination(pages: PageControl) {
  const { t } = useTranslation();
  const { hasInited, totalPages, lastPage } = pages;
  return (
    <Bar aria-label={t('maillist.pagination.label')}>
      {hasInited &&
        (totalPages && lastPage ? (
          <HasLastPagePagination {...pages} totalPages={totalPages} lastPage={lastPage} />
        ) : (
          <WithoutLastPagePagination {...pages} />
        ))}
    </Bar>
  );
}
