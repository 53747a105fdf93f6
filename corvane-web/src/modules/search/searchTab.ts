import { SearchOutlinedIcon } from 'corvane-component';
import { defineTab } from '#web/service/tabs/index.ts';
import { searchTabConfig } from './tab/searchTabConfig.ts';

export const searchTab = defineTab({
  config: searchTabConfig,
  titleKey: 'misctext.search',
  Icon: SearchOutlinedIcon,
  loadView: async () => (await import('./page/SearchPage.tsx')).SearchPage,
});
