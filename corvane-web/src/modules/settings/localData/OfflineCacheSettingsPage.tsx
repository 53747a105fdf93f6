/*
 * Loads the offline cache settings of the selected account and hands them to the editor. The outer
 * page supplies the account switcher and the cache client, and renders no settings when the
 * feature set has no client. The inner component loads by account id, showing a placeholder
 * meanwhile and, after a failure, either an error with a retry or an empty page.
 */
import { useCallback } from 'react';
import { OFFLINE_CACHE_SETTINGS_UNAVAILABLE } from '#common/bridge/offlineCacheSettings.ts';
import { ErrorResult } from '#web/components/index.ts';
import {
  type OfflineCacheClient,
  useAsyncResult,
  useCoreSDK,
  useFeatureSet,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  MultiAccountSettings,
  SettingsLoading,
  SettingsPage,
} from '../frame/index.ts';
import { SettingsEditor } from './OfflineCacheEditor.tsx';

function SelectedAccountSettings({
  client,
  ...page
}: AccountPageProps & { client: OfflineCacheClient }) {
  const { t } = useTranslation();
  const { accountId } = useCoreSDK();
  // The load function is memoised, so its identity changes only with the client or the account and
  // not on every render.
  const { result: loaded, reload } = useAsyncResult(
    useCallback(() => client.load(accountId), [client, accountId]),
  );

  if (!loaded) return <SettingsPage {...page} content={<SettingsLoading />} />;
  if (loaded.isOk()) {
    return (
      <SettingsEditor
        accountId={accountId}
        client={client}
        info={loaded.value}
        header={page.header}
      />
    );
  }
  const { code } = loaded.value;
  // An account without the cache is not treated as an error: failure is then false, and the page
  // keeps its title without a message or retry.
  const failure = code !== OFFLINE_CACHE_SETTINGS_UNAVAILABLE && (
    <ErrorResult
      noImage
      errorCode={code}
      errorMessage={t('setting.offlineCache.readFailed')}
      reload={reload}
    />
  );
  return <SettingsPage {...page} content={failure} />;
}

export function OfflineCacheSettingsPage() {
  const { t } = useTranslation();
  const client = useFeatureSet().localData?.offlineCache;
  const title = t('setting.offlineCache.title');
  return (
    <MultiAccountSettings
      title={title}
      render={({ accountSwitcher }) =>
        client && <SelectedAccountSettings title={title} header={accountSwitcher} client={client} />
      }
    />
  );
}
