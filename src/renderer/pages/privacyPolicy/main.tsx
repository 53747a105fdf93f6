import { isPageParams, type PrivacyPolicyPageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { PrivacyPolicyPage } from './PrivacyPolicyPage.tsx';

openPage({
  isParams: (value): value is PrivacyPolicyPageParams => isPageParams(value),
  render: (params) => <PrivacyPolicyPage {...params} />,
});
