import { type CustomLoginPageParams, isPageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { CustomLoginPage } from './CustomLoginPage.tsx';

openPage({
  isParams: (value): value is CustomLoginPageParams => isPageParams(value),
  render: ({ domain = '' }) => <CustomLoginPage domain={domain} />,
});
