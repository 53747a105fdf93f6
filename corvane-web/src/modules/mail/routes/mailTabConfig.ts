import {
  readAccountPath,
  readSingleParameter,
  TabConfig,
  writeAccountPath,
  writeQuery,
} from '#web/service/tabs/index.ts';

export type MailTabState = {
  /** The encoded folder, tag, flag or search. */
  navInfo: string;
  mailListFilterMode: string;
  /** The encoded item of the reading pane. */
  detailInfo?: string;
  /** Absent for the default account. */
  accountId?: string;
  sortByValue?: string;
  sortOrderValue?: string;
};

export const defaultMailTabState: MailTabState = { navInfo: 'inbox', mailListFilterMode: 'all' };

/** The one mail tab, which is always open. */
export const mailTabConfig = new TabConfig<object, MailTabState>('mail', {
  serialize: (_props, state) => ({
    pathname: writeAccountPath(
      state.accountId,
      state.navInfo,
      state.mailListFilterMode,
      state.detailInfo,
    ),
    search: writeQuery({ sort: state.sortByValue, order: state.sortOrderValue }),
  }),
  deserializeState({ pathname, search }) {
    const { segments, ...account } = readAccountPath(pathname);
    const [navInfo, mailListFilterMode, detailInfo] = segments;
    if (navInfo === undefined || mailListFilterMode === undefined) return defaultMailTabState;
    const sortByValue = readSingleParameter(search, 'sort');
    const sortOrderValue = readSingleParameter(search, 'order');
    return {
      navInfo,
      mailListFilterMode,
      ...account,
      ...(detailInfo !== undefined && { detailInfo }),
      ...(sortByValue !== undefined && { sortByValue }),
      ...(sortOrderValue !== undefined && { sortOrderValue }),
    };
  },
  generateKey: () => 'main',
  canClose: false,
});

/** Opens the mail tab without focusing it. */
export const openMailTab = () => mailTabConfig.openTab({ initialState: defaultMailTabState });
