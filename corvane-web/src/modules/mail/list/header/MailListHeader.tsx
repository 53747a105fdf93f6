/*
 * Renders the bar above a mail list: its title and total, then buttons for the filter, the sort
 * order, the selection mode and the view. The three menus are built on `ActiveRule`, which handles
 * opening, resetting and the return of the focus, while the code here supplies entries and labels.
 * The bar holds no state of its own: a choice goes out through a callback or is saved as a user
 * setting, and shows once new props or settings arrive.
 */
import {
  CheckCircleLOutlinedIcon,
  FilterLOutlinedIcon,
  IconButton,
  MoreLOutlinedIcon,
  SortTwoLOutlinedIcon,
  textEllipsisCss,
} from 'corvane-component';
import type { MailListQueryParams, UserSetting } from 'corvane-core-sdk';
import { MailListFilterMode } from 'corvane-interface';
import { memo, type ReactNode } from 'react';
import { styled } from 'styled-components';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatCount } from '#web/utils/index.ts';
import { MailListFilterConfig, shouldModeEnable } from '../filterModes.ts';
import type { SortConfig } from '../sortOptions.ts';
import { MailSplitMode, useHasReadingColumn } from '../useListPreferences.ts';
import { ActiveRule } from './ActiveRule.tsx';
import { createChoiceItem, getMenu, type MenuEntries } from './sortMenu.tsx';

export const ListHeaderHeight = 48;

/**
 * `border-box` keeps the 1px border within the height. Without it the bar would be 49px high and
 * no longer match `ListHeaderHeight`.
 */
const Bar = styled.div`
  box-sizing: border-box;
  display: flex;
  flex: none;
  align-items: center;
  gap: 2px;
  height: ${ListHeaderHeight}px;
  padding: 0 10px 0 16px;
  border-bottom: 1px solid ${({ theme }) => theme.colorBorderFourth};
  color: ${({ theme }) => theme.colorTextSecondary};
`;

/**
 * Takes the space that the buttons leave. The explicit minimum lets it become narrower than its
 * text, which then ends in an ellipsis.
 */
const Titles = styled.div`
  flex: 1;
  min-width: 64px;
`;

const Heading = styled.div`
  display: flex;
  align-items: baseline;
  gap: 8px;

  h2 {
    ${textEllipsisCss}
    margin: 0;
    color: ${({ theme }) => theme.colorTextPrimary};
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }

  span {
    flex: none;
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

const Mailbox = styled.div`
  ${textEllipsisCss}
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 16px;
`;

export interface MailListHeaderProps {
  title: string;
  /** The mailbox that the list belongs to, unless it is the user's own. */
  mailboxName?: string;
  leadingNode?: ReactNode;
  /**
   * Neither undefined nor 0 shows a number beside the title.
   */
  total: number | undefined;
  /** Before the filter. */
  query: MailListQueryParams;
  filterMode: MailListFilterMode;
  /** By default, all that the query allows. */
  filterModes?: readonly MailListFilterMode[];
  /**
   * Also called with `ALL` when the active filter is reset.
   */
  onFilterModeChange: (mode: MailListFilterMode) => void;
  /**
   * Without it, there is no sort button.
   */
  sortConfig: SortConfig | undefined;
  /** Whether the user wants conversations; undefined where the list can't show them. */
  isSessionMode: boolean | undefined;
  /**
   * While set, the whole bar is inert and takes neither clicks nor the focus.
   */
  isCovered: boolean;
  /** Absent where nothing can be done with a selection. */
  onToggleSelectionMode?: () => void;
  onReload: () => void;
  /** Gives the focus to the list, which its menus have changed. */
  onLeave?: () => void;
}

/**
 * `memo` compares props by identity, so it saves a render only if the caller keeps `query`,
 * `sortConfig` and the callbacks stable.
 */
export const MailListHeader = memo(function MailListHeader(props: MailListHeaderProps) {
  const { title, mailboxName, total, sortConfig } = props;
  const { t } = useTranslation();
  return (
    <Bar inert={props.isCovered}>
      {props.leadingNode}
      <Titles>
        <Heading>
          <h2 title={title}>{title}</h2>
          {total ? (
            <span title={t('mail.list.total', { count: total })}>{formatCount(total)}</span>
          ) : null}
        </Heading>
        {mailboxName && <Mailbox title={mailboxName}>{mailboxName}</Mailbox>}
      </Titles>
      <FilterRule {...props} />
      {sortConfig && <SortRule {...sortConfig} onLeave={props.onLeave} />}
      {props.onToggleSelectionMode && (
        <IconButton
          size={28}
          title={t('mail.list.select.enter')}
          icon={<CheckCircleLOutlinedIcon size={16} />}
          onClick={props.onToggleSelectionMode}
        />
      )}
      <ViewMenu {...props} />
    </Bar>
  );
});

function FilterRule(props: MailListHeaderProps) {
  const { query, filterMode, filterModes, onFilterModeChange } = props;
  const { t } = useTranslation();
  const labelOf = (mode: MailListFilterMode) => t(MailListFilterConfig[mode].labelKey);
  // Modes that the caller passes are not checked against the query, so they have to fit it:
  // `getMailListQueryParamsByFilterMode` answers a clash with an unfiltered query.
  const modes =
    filterModes ??
    Object.values(MailListFilterMode).filter((mode) => shouldModeEnable(mode, query));
  // An undefined `shortDesc` is what makes the button look inactive and hides its reset button, so
  // `ALL` must not pass its label.
  return (
    <ActiveRule
      iconNode={<FilterLOutlinedIcon size={16} />}
      mainBtnTitle={t('mail.list.filter')}
      shortDesc={filterMode === MailListFilterMode.ALL ? undefined : labelOf(filterMode)}
      menu={() =>
        modes.map((mode) =>
          createChoiceItem(mode, labelOf(mode), mode === filterMode, () =>
            onFilterModeChange(mode),
          ),
        )
      }
      onReset={() => onFilterModeChange(MailListFilterMode.ALL)}
      onLeave={props.onLeave}
    />
  );
}

function SortRule({
  sortOptions,
  sortValue,
  onSortChange,
  dateDescIsDefault,
  onLeave,
}: SortConfig & Pick<MailListHeaderProps, 'onLeave'>) {
  const { t } = useTranslation();
  // Serves only to mark date, newest first, as the current choice in the menu when no sort is set
  // but the list has that order anyway. The button stays inactive, since `field` is looked up from
  // `sortValue` alone.
  const defaultSort = { sortByValue: 'date', sortOrderValue: 'desc' } as const;
  const field = sortOptions.find(({ sortByValue }) => sortByValue === sortValue?.sortByValue);
  const order = field?.sortOrderOptions.find(
    (one) => one.sortOrderValue === sortValue?.sortOrderValue,
  );
  // Without a matching field, `desc` is undefined and `ActiveRule` falls back to the button's
  // title.
  return (
    <ActiveRule
      iconNode={<SortTwoLOutlinedIcon size={16} />}
      mainBtnTitle={t('mail.list.sort')}
      shortDesc={field?.sortByLabelShort}
      desc={
        field &&
        t('mail.list.sort.desc', { field: field.sortByLabel, order: order?.sortOrderLabel })
      }
      menu={(keepOpen) =>
        getMenu({
          sortOptions,
          activeSort: sortValue ?? (dateDescIsDefault ? defaultSort : undefined),
          // `keepOpen` sets a flag that `ActiveRule` reads when the menu is about to close, so it
          // has to be called during the click. It holds for one choice, such as a field that is to
          // be followed by an order.
          changeSortByValue(value, flags) {
            if (flags?.preventSubMenuClose) keepOpen();
            onSortChange(value);
          },
        }).items
      }
      onReset={() => onSortChange(undefined)}
      onLeave={onLeave}
    />
  );
}

function ViewMenu({ isSessionMode, onReload, onLeave }: MailListHeaderProps) {
  const { t } = useTranslation();
  const { globalConfigSDK } = useCoreSDK();
  const hasReadingColumn = useHasReadingColumn();

  // `change` already holds the opposite of the current state. The label doubles as the entry's
  // key, so no two entries may share one.
  function toggleItem(label: string, isOn: boolean, change: Partial<UserSetting>) {
    const save = () => void globalConfigSDK.updateUserSetting(change);
    return createChoiceItem(label, label, isOn, save, 'menuitemcheckbox');
  }
  // Only undefined leaves out the entry for conversations; false shows it unchecked.
  const items: MenuEntries = [
    isSessionMode === undefined
      ? null
      : toggleItem(t('mail.list.view.conversations'), isSessionMode, {
          sessionMode: !isSessionMode,
        }),
    toggleItem(t('mail.list.view.readingPane'), hasReadingColumn, {
      mailSplitModeV5: hasReadingColumn ? MailSplitMode.None : MailSplitMode.Beside,
    }),
    { type: 'divider' },
    { key: 'reload', label: t('misctext.refresh'), onClick: onReload },
  ];
  // Without a `shortDesc` this is never active, so it needs no `onReset` and serves as a plain
  // menu button.
  return (
    <ActiveRule
      iconNode={<MoreLOutlinedIcon size={16} />}
      mainBtnTitle={t('mail.list.view')}
      menu={() => items}
      onLeave={onLeave}
    />
  );
}
