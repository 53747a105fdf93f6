export { GlobalSearch } from './box/GlobalSearch.tsx';
export { searchTab } from './searchTab.ts';
export { openSearchTab } from './tab/searchTabConfig.ts';
