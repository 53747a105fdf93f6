import { isPageParams, type PreferencePageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { PreferencePage } from './PreferencePage.tsx';

openPage({
  isParams: (value): value is PreferencePageParams => isPageParams(value),
  render: (params) => <PreferencePage {...params} />,
});
