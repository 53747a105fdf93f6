export { GlobalSearch as SearchArea } from '#web/modules/search/index.ts';
