import { isPageParams, type PageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { UpdaterPage } from './UpdaterPage.tsx';

openPage({
  isParams: (value): value is PageParams => isPageParams(value),
  render: () => <UpdaterPage />,
});
