/*
 * Shows the page on which an account is connected to Teams or disconnected from it. The list of
 * apps isn't loaded here: it arrives through IntegratedAppsContext together with a refresh
 * function, and the page is drawn from that state. Connecting opens a dialog that runs one
 * authorization flow, and closing the dialog refreshes the list, which then decides the status
 * text and the buttons.
 */
import { CorVaneButton, useRunningFn } from 'corvane-component';
import type { IntegratedApp } from 'corvane-request-routes';
import { useContext, useEffect, useEffectEvent, useState } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  createAccountPage,
  keysOf,
  SettingsDescription,
  SettingsFormItemV2,
  SettingsInline,
  SettingsLoadError,
  SettingsLoading,
  SettingsPage,
  SettingsStatusText,
  useSettingsFeedback,
} from '../frame/index.ts';
import { useIntegratedAppAuthorization } from './useIntegratedAppAuthorization.ts';
import { IntegratedAppsContext, TeamsAppCode } from './useIntegratedAppsPage.ts';

function AuthorizationDialog({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  const { status, ...flow } = useIntegratedAppAuthorization(TeamsAppCode);
  // The effect event reads the current flow without making it a dependency, so a rerender does not
  // start the flow again. The new id marks a new attempt, and since the dialog is mounted only
  // while connecting, reopening it begins with a fresh one.
  const begin = useEffectEvent(() => flow.beginAuthorization(crypto.randomUUID()));
  useEffect(() => begin(), []);

  const open = { okText: t('setting.integratedApps.open'), onOk: flow.openAuthorizationPage };
  const retry = { okText: t('misctext.try.again'), onOk: flow.retryAuthorization };
  const checkAgain = { ...retry, okText: t('setting.integratedApps.checkAgain') };
  // Each authorization status needs an entry here, as it decides what the main button does. While
  // polling, and after polling gave up, the button asks again about the same flow; after a failed
  // flow it starts another. Once committed there is nothing left to cancel, so that button is
  // hidden and OK closes the dialog.
  const primaryButton = {
    preparing: { ...open, okButtonProps: { loading: true } },
    prepared: open,
    poll: checkAgain,
    unavailable: checkAgain,
    startFailed: retry,
    failed: retry,
    committed: { onOk: onClose, cancelButtonProps: { style: { display: 'none' } } },
  }[status];
  return (
    <CorVaneModal
      {...primaryButton}
      open
      size="S"
      titleOption={{ title: t('setting.integratedApps.connect.title'), closable: true }}
      onCancel={onClose}
    >
      <div role="status" style={{ minHeight: 44 }}>
        {t(`setting.integratedApps.flow.${status}`)}
      </div>
    </CorVaneModal>
  );
}

/**
 * The statuses that count as an existing connection. A status missing here is treated as not
 * connected.
 */
const connectionTypes = { CONNECTED: 'success', RECONNECT_REQUIRED: 'warning' } as const;

function TeamsIntegration({
  integration: { availability, connectionStatus },
  isLoading,
  refresh,
}: {
  integration: IntegratedApp;
  isLoading: boolean;
  refresh: () => void;
}) {
  const { t } = useTranslation();
  const { requestClient } = useCoreSDK();
  const { check, confirm } = useSettingsFeedback();
  const [isConnecting, setIsConnecting] = useState(false);
  // The running state covers the confirmation too, so the button shows as loading from the click
  // until the request has ended. Declining the question leaves everything as it was.
  const [isDisconnecting, disconnect] = useRunningFn(async () => {
    const question = t('setting.integratedApps.disconnect.confirm');
    if (!(await confirm(question, t('setting.integratedApps.disconnect')))) return;
    const result = await requestClient.request('DisconnectIntegratedApp', {
      appCode: TeamsAppCode,
    });
    // The list is loaded again only after a successful answer; the old status stays on screen
    // meanwhile, because refresh keeps the content.
    if (check(result, 'misctext.operate.fail')) refresh();
  });
  // The dialog does not report how it ended, so the list is refreshed on each close, also on
  // cancel: the approval may have gone through in the browser after polling had stopped.
  function closeDialog() {
    setIsConnecting(false);
    refresh();
  }

  // Looking the status up among the known keys also narrows its type. NOT_CONNECTED gives
  // undefined, which leads to the neutral text and the Connect button. RECONNECT_REQUIRED on an
  // available app shows both Reconnect and Disconnect, and a connected app that is switched off
  // shows just Disconnect.
  const connection = keysOf(connectionTypes).find((known) => known === connectionStatus);
  const isAvailable = availability === 'AVAILABLE';
  return (
    <>
      <SettingsDescription>{t('setting.integratedApps.description')}</SettingsDescription>
      <SettingsFormItemV2
        label={t('setting.integratedApps.teams')}
        description={t(
          isAvailable
            ? 'setting.integratedApps.teams.description'
            : 'setting.integratedApps.switchedOff',
        )}
        showDivider={false}
      >
        <SettingsInline aria-busy={isLoading}>
          <SettingsStatusText
            $type={connection ? connectionTypes[connection] : 'normal'}
            style={{ marginInlineEnd: 8 }}
          >
            {t(`setting.integratedApps.status.${connection ?? 'NOT_CONNECTED'}`)}
          </SettingsStatusText>
          {isAvailable && connection !== 'CONNECTED' && (
            <CorVaneButton type="primary" loading={isLoading} onClick={() => setIsConnecting(true)}>
              {t(
                connection ? 'setting.integratedApps.reconnect' : 'setting.integratedApps.connect',
              )}
            </CorVaneButton>
          )}
          {connection && (
            <CorVaneButton loading={isLoading || isDisconnecting} onClick={disconnect}>
              {t('setting.integratedApps.disconnect')}
            </CorVaneButton>
          )}
        </SettingsInline>
      </SettingsFormItemV2>
      {isConnecting && <AuthorizationDialog onClose={closeDialog} />}
    </>
  );
}

function IntegratedAppsSettingContent(settingsPage: AccountPageProps) {
  const apps = useContext(IntegratedAppsContext);
  function renderContent() {
    // Only the visible state carries a page, so pending and hidden both show the loading row.
    if (apps.status !== 'visible') return <SettingsLoading rows={1} />;
    const { page, isLoading, refresh } = apps;
    if (page.status === 'ready') {
      return (
        <TeamsIntegration
          integration={page.teamsIntegration}
          isLoading={isLoading}
          refresh={refresh}
        />
      );
    }
    // A refresh keeps the earlier error as content while it runs, so isLoading is tested first.
    // Otherwise the old error would stay on screen after the user had asked for a reload.
    return isLoading ? (
      <SettingsLoading rows={1} />
    ) : (
      <SettingsLoadError error={page.error} reload={refresh} />
    );
  }
  return <SettingsPage {...settingsPage} content={renderContent()} />;
}

export const IntegratedAppsSetting = createAccountPage(
  'setting.integratedApps.title',
  IntegratedAppsSettingContent,
);
