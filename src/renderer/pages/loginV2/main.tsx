import { isPageParams, type LoginPageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { LoginPage } from './LoginPage.tsx';

openPage({
  isParams: (value): value is LoginPageParams => isPageParams(value),
  render: ({ email, notice }) => <LoginPage email={email} notice={notice} />,
});
