import { type AboutPageParams, isPageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { AboutPage } from './AboutPage.tsx';

openPage({
  isParams: (value): value is AboutPageParams => isPageParams(value),
  render: (params) => <AboutPage {...params} />,
});
