import { type PopReceiveConfig, PopReceiveSetting, type SettingsSDK } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import { useCallback, useState } from 'react';
import { useAsyncResult, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  fieldsOf,
  saveInParts,
} from '../frame/index.ts';
import { getUpdatePopSettingRequestParams } from './popReceive.ts';
import { ServerConfigDisplay } from './ServerConfigDisplay.tsx';

type AccessData = Required<PopReceiveConfig> & { isAllowed: boolean };

const defaultDays = 30;
const dayChoices = [7, defaultDays, 90, 180, 365];

async function loadAccess(sdk: SettingsSDK): Promise<EitherResult<AccessData>> {
  const [config, allowance] = await Promise.all([sdk.getConfigSetting(), sdk.getClientAllowance()]);
  if (allowance.isErr()) return allowance;
  return config.applyOnOk(({ popReceiveDays = defaultDays, ...others }) => ({
    ...others,
    popReceiveDays,
    isAllowed: allowance.value,
  }));
}

function PopImapSettingContent({ header }: AccountPageProps) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { result: loaded, reload } = useAsyncResult(
    useCallback(() => loadAccess(settingsSDK), [settingsSDK]),
  );
  const [saved, setSaved] = useState<Partial<AccessData>>({});
  const data = loaded?.isOk() ? { ...loaded.value, ...saved } : undefined;

  const { select, toggle } = fieldsOf<AccessData>();
  const visible = ({ isAllowed }: AccessData) => isAllowed;
  const fields = [
    toggle('isAllowed', 'setting.popImap.allow', {
      description: t('setting.popImap.allow.description'),
    }),
    select(
      'popReceiveSetting',
      'setting.popImap.receive',
      [
        { value: PopReceiveSetting.EnableForAll, label: t('setting.popImap.receive.all') },
        { value: PopReceiveSetting.EnableFromNow, label: t('setting.popImap.receive.fromNow') },
        { value: PopReceiveSetting.EnableWithDays, label: t('setting.popImap.receive.recent') },
      ],
      { visible },
    ),
    select(
      'popReceiveDays',
      'setting.popImap.days',
      [...new Set([...dayChoices, data?.popReceiveDays ?? defaultDays])].map((count) => ({
        value: count,
        label: t('setting.offlineCache.range.days', { count }),
      })),
      {
        visible: (edited) =>
          visible(edited) && edited.popReceiveSetting === PopReceiveSetting.EnableWithDays,
      },
    ),
    toggle('disallowDeleteMail', 'setting.popImap.keep', {
      description: t('setting.popImap.keep.description'),
      visible,
    }),
  ];

  function save(changes: Partial<AccessData>, edited: AccessData) {
    const remember =
      (write: () => Promise<EitherResult<unknown>>) => async (part: Partial<AccessData>) => {
        const result = await write();
        if (result.isOk()) setSaved((previous) => ({ ...previous, ...part }));
        return result;
      };
    const allow = remember(() => settingsSDK.updateClientAllowance(edited.isAllowed));
    const receive = remember(() =>
      settingsSDK.updatePopSetting(getUpdatePopSettingRequestParams(edited)),
    );
    const saves = {
      isAllowed: allow,
      popReceiveSetting: receive,
      popReceiveDays: receive,
      disallowDeleteMail: receive,
    };
    return saveInParts(changes, (key) => saves[key]);
  }

  const servers = () => ({
    key: 'servers',
    visible: true,
    render: () => <ServerConfigDisplay key="servers" />,
  });
  return (
    <ConfigurableSettingsPageV2<AccessData>
      header={header}
      config={{
        titleI18nKey: 'setting.mailSettings.popImap',
        blocks: [
          { key: 'access', fields },
          { key: 'servers', titleI18nKey: 'setting.popImap.servers', fields: [servers] },
        ],
      }}
      data={data}
      error={loaded?.isErr() ? loaded.value : undefined}
      reload={reload}
      onSave={save}
    />
  );
}

export const PopImapSetting = createAccountPage(
  'setting.mailSettings.popImap',
  PopImapSettingContent,
);
