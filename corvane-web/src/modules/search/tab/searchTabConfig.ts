import { createQueryStateRoute, TabConfig } from '#web/service/tabs/index.ts';
import {
  encodeMailSearchTabState,
  type SearchTabParams,
  searchTabStateFields,
} from './searchTabState.ts';

export const searchTabConfig = new TabConfig('search', createQueryStateRoute(searchTabStateFields));

/** Shows a search in the window's one search tab. Back returns to what was shown before. */
export function openSearchTab(params: SearchTabParams): void {
  const state = encodeMailSearchTabState(params);
  const tab = searchTabConfig.openTab({ initialState: state });
  tab.pushState(state);
  tab.focus();
}
