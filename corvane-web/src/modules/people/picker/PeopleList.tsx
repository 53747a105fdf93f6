import {
  CheckOutlinedIcon,
  CorVaneButton,
  EmailGroupIcon,
  focusRingCss,
  resetNativeButtonCss,
  textEllipsisCss,
  UnReadFolderIcon,
} from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { convertMailboxToDisplayString, emailKey, type MailBox } from 'corvane-spec';
import { createContext, type KeyboardEvent, use, useEffect, useState } from 'react';
import { Virtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';
import {
  ErrorMessage,
  ListLoading,
  ListReachEndLoading,
  RetryNotice,
} from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleNavKey } from '../peopleNavigation.ts';
import { ColumnHint, pickerRowHeight } from './pickerLayout.ts';

/** The lower-cased email addresses in the active result box. */
export const ChosenAddressesContext = createContext<ReadonlySet<string>>(new Set());

const Option = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  align-items: center;
  gap: 8px;
  width: calc(100% - 16px);
  height: ${pickerRowHeight}px;
  margin: 0 8px;
  padding: 0 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  outline-offset: -2px;
  color: ${({ theme }) => theme.colorTextPrimary};
  text-align: start;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  svg {
    flex: none;
    color: ${({ theme }) => theme.colorTextTertiary};
  }

  &[data-chosen='true'] svg {
    color: ${({ theme }) => theme.colorLinkPrimary};
  }

  > * {
    ${textEllipsisCss}
  }

  small {
    flex: 1 1 0;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

function OptionListItem({
  mailBox,
  peopleType,
  isTabStop,
  onClick,
}: {
  mailBox: MailBox;
  peopleType?: PeopleNavKey;
  isTabStop: boolean;
  onClick: () => void;
}) {
  const { t } = useTranslation();
  const isChosen = use(ChosenAddressesContext).has(emailKey(mailBox.addr));
  const SourceIcon = peopleType === PeopleNavKey.MailGroup ? EmailGroupIcon : UnReadFolderIcon;
  return (
    <Option
      type="button"
      tabIndex={isTabStop ? 0 : -1}
      title={convertMailboxToDisplayString(mailBox)}
      data-chosen={isChosen}
      aria-description={isChosen ? t('people.picker.added') : undefined}
      onClick={onClick}
    >
      {isChosen ? <CheckOutlinedIcon size={16} /> : <SourceIcon size={16} />}
      <span>{mailBox.name || mailBox.addr}</span>
      {mailBox.name && <small>{mailBox.addr}</small>}
    </Option>
  );
}

function moveFocus(event: KeyboardEvent) {
  const row = event.target instanceof Element && event.target.closest('[data-index]');
  if (!row || (event.key !== 'ArrowDown' && event.key !== 'ArrowUp')) return;
  event.preventDefault();
  const next = event.key === 'ArrowDown' ? row.nextElementSibling : row.previousElementSibling;
  next?.querySelector('button')?.focus();
}

const listParts = {
  Footer({ context }: { context: { hasMore: boolean; onRetry?: () => void } }) {
    if (context.onRetry) return <RetryNotice onRetry={context.onRetry} inset={16} />;
    return context.hasMore ? <ListReachEndLoading /> : null;
  },
};

export interface PeopleListProps {
  peopleList: readonly (MailBox & { id?: string })[];
  peopleType?: PeopleNavKey;
  isLoading: boolean;
  error?: BasicError;
  /** By default the rows that have loaded stay when a later page fails. */
  errorReplacesRows?: boolean;
  emptyText?: string;
  hasMore?: boolean;
  loadMore?: () => void;
  /** Retries after a failure; `loadMore` unless given. */
  reload?: () => void;
  onPeopleClick: (mailBox: MailBox) => void;
}

/** The people of one source, as one tab stop with arrow keys. */
export function PeopleList(props: PeopleListProps) {
  const { peopleList, isLoading, error, hasMore = false, loadMore, reload = loadMore } = props;
  const { t } = useTranslation();
  const [range, setRange] = useState({ startIndex: 0, endIndex: 0 });
  const [focusedIndex, setFocusedIndex] = useState(0);

  // Not `endReached`, which stays silent when a page adds no row that can be chosen.
  const wantsPage = hasMore && !isLoading && !error && range.endIndex >= peopleList.length - 1;
  useEffect(() => {
    if (wantsPage) loadMore?.();
  }, [wantsPage, loadMore]);

  const isEmpty = peopleList.length === 0;
  if (error && !isLoading && (isEmpty || props.errorReplacesRows)) {
    const { code, traceId, reason, message = t('misctext.list.loadFailed') } = error;
    return (
      <ColumnHint role="alert">
        <div>
          {isEmpty ? (
            <ErrorMessage code={code} traceId={traceId} message={message} t={t} />
          ) : (
            `${code} - ${reason}`
          )}
        </div>
        {reload && <CorVaneButton onClick={reload}>{t('misctext.retry')}</CorVaneButton>}
      </ColumnHint>
    );
  }
  if (isEmpty && (isLoading || hasMore)) return <ListLoading rowHeight={pickerRowHeight} />;
  if (isEmpty) return <ColumnHint>{props.emptyText ?? t('contact.group.no.info')}</ColumnHint>;

  const isFocusedInView = focusedIndex >= range.startIndex && focusedIndex <= range.endIndex;
  return (
    <Virtuoso
      data={peopleList}
      tabIndex={-1}
      context={{ hasMore, onRetry: error && !isLoading ? reload : undefined }}
      components={listParts}
      fixedItemHeight={pickerRowHeight}
      increaseViewportBy={2 * pickerRowHeight}
      rangeChanged={setRange}
      onKeyDown={moveFocus}
      onFocus={({ target }) =>
        setFocusedIndex(Number(target.closest<HTMLElement>('[data-index]')?.dataset.index ?? 0))
      }
      computeItemKey={(_, { id, addr }) => id ?? addr}
      itemContent={(index, { addr, name }) => (
        <OptionListItem
          mailBox={{ addr, name }}
          peopleType={props.peopleType}
          isTabStop={index === (isFocusedInView ? focusedIndex : range.startIndex)}
          onClick={() => props.onPeopleClick({ addr, name })}
        />
      )}
    />
  );
}
