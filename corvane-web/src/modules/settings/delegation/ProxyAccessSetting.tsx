/*
 * Picks which of two delegation forms the account page shows, depending on the
 * `proxyAccessSettings` feature, and wraps it in the common settings page.
 */
import { useFeatureSet } from '#web/hooks/index.ts';
import { type AccountPageProps, createAccountPage, SettingsPage } from '../frame/index.ts';
import { ProxyAccessWithConfirmation } from './ProxyAccessWithConfirmation.tsx';
import { ProxyAccessWithoutConfirmation } from './ProxyAccessWithoutConfirmation.tsx';

function ProxyAccessContent(page: AccountPageProps) {
  // The defaults apply field by field: `{ allowCalendar: false }` still requires confirmation and
  // allows email.
  const {
    requireConfirmation = true,
    allowEmail = true,
    allowCalendar = true,
  } = useFeatureSet().proxyAccessSettings ?? {};
  const content = requireConfirmation ? (
    <ProxyAccessWithConfirmation allowEmail={allowEmail} allowCalendar={allowCalendar} />
  ) : (
    <ProxyAccessWithoutConfirmation />
  );
  return <SettingsPage {...page} content={content} />;
}

export const ProxyAccessSetting = createAccountPage(
  'setting.accountAndSecurity.proxyAccess.title',
  ProxyAccessContent,
);
