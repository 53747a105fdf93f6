import { CorVaneButton, CorVaneTooltip } from 'corvane-component';
import type { SmimeConfig, SmimeIdentity } from 'corvane-request-routes';
import { createSerialQueue } from 'corvane-utils';
import { type ReactElement, useId, useMemo, useState } from 'react';
import { CorVaneRadio } from '#web/components/index.ts';
import { useCoreSDK, useFormatTime } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { selectFiles } from '#web/utils/selectFiles.ts';
import {
  actionsColumn,
  SettingsBlockTitleV2,
  SettingsEmpty,
  SettingsFormItemV2,
  SettingsHint,
  SettingsLoadError,
  SettingsLoading,
  SettingsSavingSwitch,
  SettingsTable,
  type SettingsTableColumn,
  SettingsTag,
  SettingsToolbar,
  useSettingsFeedback,
} from '../../frame/index.ts';
import { useSettingsModel } from '../modelHooks.ts';
import { useImportSMIMEIdentity } from './useImportSMIMEIdentity.tsx';

function ComponentWithTooltip({
  tooltipTitle,
  children,
}: {
  tooltipTitle?: string;
  children: ReactElement;
}) {
  return tooltipTitle ? <CorVaneTooltip title={tooltipTitle}>{children}</CorVaneTooltip> : children;
}

export function SMIMEIdentityManagement({ sendEmail: email }: { sendEmail: string }) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { check, confirm } = useSettingsFeedback();
  const { formatDate } = useFormatTime();
  const radioName = useId();
  // The SDK returns new, loading models once these have left its cache.
  const [listModel, configModel] = useMemo(
    () =>
      [
        settingsSDK.getSMIMEIdentityListRM({ email }),
        settingsSDK.getSMIMEConfigRM({ email }),
      ] as const,
    [settingsSDK, email],
  );
  const list = useSettingsModel(listModel);
  const stored = useSettingsModel(configModel);
  const { importSMIMEIdentity, ctxHolder } = useImportSMIMEIdentity();
  const { config } = stored.value;
  const [inOrder] = useState(createSerialQueue);

  /** Each save sends the whole configuration, so it starts from what the one before has left. */
  const change = (changes: Partial<SmimeConfig>) =>
    inOrder(async () => {
      const saved = configModel.value.config;
      if (!saved) return;
      check(await settingsSDK.updateSMIMEConfig({ email, config: { ...saved, ...changes } }));
    });
  async function importFile() {
    const [file] = await selectFiles({ multiple: false, accept: ['p12', 'pfx'] });
    if (file) await importSMIMEIdentity({ email, file });
  }
  async function remove({ id, subject }: SmimeIdentity) {
    if (!(await confirm(t('setting.smime.remove.confirm', { subject }), t('misctext.remove'))))
      return;
    check(
      await settingsSDK.removeSMIMEIdentity({ email, identityId: id }),
      'misctext.removeFailure',
    );
  }

  const error = list.value.error ?? stored.value.error;
  const reload = () => Promise.all([list.reload(), stored.reload()]);
  if (!config || list.value.identities.length === 0) {
    if (error) return <SettingsLoadError error={error} reload={reload} />;
    if (!config || list.value.isLoading) return <SettingsLoading />;
  }

  const columns: SettingsTableColumn<SmimeIdentity>[] = [
    {
      key: 'active',
      title: t('setting.smime.certificate'),
      render: ({ id, subject, issuer }) => (
        <CorVaneRadio
          name={radioName}
          checked={id === config.activeIdentityId}
          onChange={({ target }) => target.checked && change({ activeIdentityId: id })}
        >
          {subject}
          <SettingsHint>{t('setting.smime.issuedBy', { issuer })}</SettingsHint>
        </CorVaneRadio>
      ),
    },
    {
      key: 'expires',
      title: t('setting.security.expires'),
      width: 190,
      render: ({ notAfter }) => (
        <>
          {formatDate(notAfter)}
          {Date.parse(notAfter) < Date.now() && <SettingsTag>{t('common.expired')}</SettingsTag>}
        </>
      ),
    },
    actionsColumn(t, 130, (identity) => (
      <CorVaneButton type="link" danger onClick={() => remove(identity)}>
        {t('misctext.remove')}
      </CorVaneButton>
    )),
  ];
  const missing = config.activeIdentityId ? undefined : t('setting.smime.needsCertificate');

  return (
    <>
      {(['signatureEnabled', 'encryptEnabled'] as const).map((name) => (
        <SettingsFormItemV2 key={name} label={t(`setting.smime.${name}`)}>
          <ComponentWithTooltip tooltipTitle={missing}>
            <span style={{ justifySelf: 'start' }}>
              <SettingsSavingSwitch
                checked={config[name]}
                disabled={Boolean(missing)}
                onSave={(isOn) => change({ [name]: isOn })}
              />
            </span>
          </ComponentWithTooltip>
        </SettingsFormItemV2>
      ))}
      <SettingsBlockTitleV2>{t('setting.smime.certificates')}</SettingsBlockTitleV2>
      <SettingsToolbar style={{ marginTop: 8 }}>
        <CorVaneButton type="primary" onClick={importFile}>
          {t('setting.smime.import')}
        </CorVaneButton>
      </SettingsToolbar>
      <SettingsTable
        aria-label={t('setting.smime.certificates')}
        rowKey={({ id }) => id}
        dataSource={list.value.identities}
        error={error}
        reload={reload}
        columns={columns}
        emptyContent={
          <SettingsEmpty title={t('setting.smime.empty')} hint={t('setting.smime.empty.hint')} />
        }
      />
      {ctxHolder}
    </>
  );
}
