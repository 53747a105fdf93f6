import { type HomePageParams, isPageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { HomePage } from './HomePage.tsx';

openPage({
  isParams: (value): value is HomePageParams => isPageParams(value) && 'features' in value,
  render: () => <HomePage />,
});
