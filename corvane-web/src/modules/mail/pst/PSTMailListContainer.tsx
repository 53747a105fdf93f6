/*
 * Shows the mails of one imported folder, or the results of a search, below a header with filter
 * and sort controls. Typed text becomes a keyword after a pause; keyword or folder, filter, order,
 * time zone and date range then form the query that yields a list model. That model is handed to
 * the rows, which load and display it, while the header reloads it. The mailbox's import status
 * also plays a part, because a search can run before the index is complete and has to be repeated
 * once it is.
 */
import { Input } from 'antd';
import { SearchOutlinedIcon, useReactiveValue } from 'corvane-component';
import type { MailListQueryDateRange } from 'corvane-core-sdk';
import type { PSTMailSDK, PstMailListQuery } from 'corvane-core-sdk/pst';
import { MailListFilterMode } from 'corvane-interface';
import { useEffect, useMemo, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { type PstMailboxEntry, PstMailboxStatus } from '#common/bridge/pstMailbox.ts';
import { DateRangeSelect } from '#web/components/dateTime/DateRangeSelect.tsx';
import { Banner, Result } from '#web/components/index.ts';
import { useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MailListHeader } from '../list/header/MailListHeader.tsx';
import {
  Column,
  EmptyList,
  type MailListContainerProps,
  nameList,
} from '../list/MailListContainer.tsx';
import { getSortConfig } from '../list/sortOptions.ts';
import type { VirtualListHandle } from '../list/view/VirtualList.tsx';
import { PstMailRows } from './PstMailRows.tsx';

/**
 * Milliseconds without typing before the text is used as a keyword.
 */
const searchDelayMs = 200;

/**
 * The query part each supported mode adds. A mode without an entry isn't offered and falls back to
 * showing everything.
 */
const filters: Partial<Record<MailListFilterMode, PstMailListQuery>> = {
  all: {},
  unread: { isRead: false },
  read: { isRead: true },
  with_attachment: { hasAttachments: true },
};
/**
 * Derived from the enum and not from the keys above, so the menu follows the enum's order.
 */
const filterModes = Object.values(MailListFilterMode).filter((mode) => mode in filters);

const SearchArea = styled.search`
  display: grid;
  flex: none;
  gap: 8px;
  padding: 8px 12px 4px;
  font-size: ${({ theme }) => theme.fontSizeS};

  .ant-input-prefix {
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

export interface PstListProps extends Omit<MailListContainerProps, 'title'> {
  pstMailSDK: PSTMailSDK;
  mailbox: PstMailboxEntry;
}

/** The typed text, and the keyword that follows it once the user pauses. */
function useSearchText() {
  const [text, setText] = useState('');
  const [keyword, setKeyword] = useState('');
  useEffect(() => {
    // Each change of the text cancels the pending timer. With letters typed at 0 and 150 ms, the
    // first timer is cleared and the keyword is set once, at about 350 ms. Cleared text uses a
    // delay of 0, so the folder comes back without the wait. Text made of spaces trims to an empty
    // keyword and thus counts as no search.
    const timer = setTimeout(setKeyword, text ? searchDelayMs : 0, text.trim());
    return () => clearTimeout(timer);
  }, [text]);
  return { text, setText, keyword };
}

/** The list column for a folder of an imported mailbox. A search covers all of its folders. */
export function PSTMailListContainer(props: PstListProps) {
  const { pstMailSDK, mailbox, onFilterModeChange } = props;
  const { folderId } = props.query;
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  const { foldersIdMap } = useReactiveValue(pstMailSDK.getNavigationRM()).value;
  const { text, setText, keyword } = useSearchText();
  const [dateRange, setDateRange] = useState<MailListQueryDateRange>();
  const listRef = useRef<VirtualListHandle>(null);

  // The incoming mode may be one that has no entry in `filters`, so it is replaced here before it
  // reaches the query, the header and the empty state.
  const filterMode = props.filterMode in filters ? props.filterMode : MailListFilterMode.ALL;
  const sortConfig = getSortConfig(props.query, props.sortValue, props.onSortValueChange, t);
  const order = sortConfig.sortValue?.sortOrderValue;
  // Keyword and folder exclude each other: a search leaves folderId out of the query. The memo
  // keeps one model until an input changes; without it every render would ask for a model again.
  const model = useMemo(
    () =>
      pstMailSDK.getQueryMailListRM({
        ...(keyword ? { keyword } : { folderId }),
        ...filters[filterMode],
        order,
        timeZone,
        dateRange,
      }),
    [pstMailSDK, keyword, folderId, filterMode, order, timeZone, dateRange],
  );

  const isIndexComplete = mailbox.status === PstMailboxStatus.Imported;
  // Starts at the current status, so mounting on a finished import triggers no reload. The effect
  // acts only when the status differs from the remembered one, then remembers it, which makes its
  // next run return early.
  const [wasIndexComplete, setWasIndexComplete] = useState(isIndexComplete);
  useEffect(() => {
    if (wasIndexComplete === isIndexComplete) return;
    setWasIndexComplete(isIndexComplete);
    // A plain folder list isn't reloaded here; just a search depends on how complete the index is.
    if (keyword) void model.reload({ isSilence: true });
  }, [wasIndexComplete, isIndexComplete, keyword, model]);

  // Undefined during a search, which removes the folder's name from the title and its count from
  // the header.
  const folder = keyword ? undefined : foldersIdMap[folderId ?? ''];
  // The folder's total counts its mails without filter or date range, so it is withheld when
  // either is set.
  const isFiltered = filterMode !== MailListFilterMode.ALL || dateRange !== undefined;
  const title = keyword ? t('pst.search.results') : (folder?.name ?? mailbox.name);
  // Left out when the title already is the mailbox's name, so that the name doesn't appear twice.
  const mailboxName = title === mailbox.name ? undefined : mailbox.name;
  const searchLabel = t('pst.search.label', { mailbox: mailbox.name });
  // The rows' key joins keyword, filter, order and date range, so a change to one of them remounts
  // the rows and resets their state. The empty state follows a fixed order: a keyword or date
  // range gets the search hint, then an unfiltered folder is called empty, and what remains is a
  // mode filter, whose message is given the callback to change it.
  return (
    <Column aria-label={nameList(title, mailboxName)}>
      <MailListHeader
        title={title}
        mailboxName={mailboxName}
        filterMode={filterMode}
        filterModes={filterModes}
        onFilterModeChange={onFilterModeChange}
        leadingNode={props.headerLeadingNode}
        total={isFiltered ? undefined : folder?.totalCount}
        query={props.query}
        sortConfig={{
          ...sortConfig,
          sortOptions: sortConfig.sortOptions.filter(({ sortByValue }) => sortByValue === 'date'),
          dateDescIsDefault: true,
        }}
        isSessionMode={undefined}
        isCovered={false}
        onReload={() => void model.reload({ isSilence: true })}
        onLeave={() => listRef.current?.focus()}
      />
      <SearchArea>
        <Input
          allowClear
          aria-label={searchLabel}
          placeholder={searchLabel}
          prefix={<SearchOutlinedIcon size={16} />}
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={({ key }) => key === 'Escape' && setText('')}
        />
        <DateRangeSelect
          aria-label={t('search.label.date')}
          value={dateRange}
          onChange={setDateRange}
        />
        {keyword && !isIndexComplete && <Banner type="info" message={t('pst.search.incomplete')} />}
      </SearchArea>
      <PstMailRows
        key={JSON.stringify([keyword, filterMode, order, dateRange])}
        listRef={listRef}
        model={model}
        keyword={keyword}
        foldersIdMap={foldersIdMap}
        activeItemId={props.activeItemId}
        onOpenItem={props.onOpenItem}
        onCloseItem={props.onCloseItem}
        emptyNode={
          keyword || dateRange ? (
            <Result
              type="noContent"
              title={t('pst.search.empty')}
              subTitle={t('pst.search.hint')}
            />
          ) : filterMode === MailListFilterMode.ALL ? (
            <Result type="noContent" title={t('mail.list.empty')} />
          ) : (
            <EmptyList filterMode={filterMode} onFilterModeChange={onFilterModeChange} />
          )
        }
      />
    </Column>
  );
}
