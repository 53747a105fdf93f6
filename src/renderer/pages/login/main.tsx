import {
  isPageParams,
  type LoginFailedPageParams,
  type LoginingPageParams,
} from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { LoginFailedPage } from './LoginFailedPage.tsx';
import { LoginingPage } from './LoginingPage.tsx';

if (location.hash === '#loginFailed') {
  openPage({
    isParams: (value): value is LoginFailedPageParams =>
      isPageParams(value) && 'errorInfo' in value,
    render: ({ errorInfo }) => <LoginFailedPage {...errorInfo} />,
  });
} else {
  openPage({
    isParams: (value): value is LoginingPageParams => isPageParams(value) && 'email' in value,
    render: ({ email }) => <LoginingPage email={email} />,
  });
}
