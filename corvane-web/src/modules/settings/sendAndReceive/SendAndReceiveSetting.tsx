/*
 * Builds the settings page for sending, replying and receipts. Its data joins two sources: the
 * user settings from `useUserSettings`, and `replyAllMode` and `sendDelaySeconds`, which
 * `useSettings` loads. `createBlocks` describes the fields, and `ConfigurableSettingsPageV2` takes
 * them together with `validate` and the save function. The page gets its data after `useSettings`
 * has loaded.
 */
import type { CompleteUserSetting } from 'corvane-core-sdk';
import { SendReceiptMode } from 'corvane-interface';
import { trimAddress } from 'corvane-spec';
import { isCorvaneEmail } from 'corvane-utils';
import type { TFunction } from 'i18next';
import { createSettingsV2Hook, useUserAgent, useUserSettings } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { sendDelayChoices } from '#web/modules/compose/index.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  field,
  fieldsOf,
  type SettingsBlock,
  useSaveSettings,
} from '../frame/index.ts';
import { getSaveToSendType, type SaveToSendType, saveToSendFlags } from './saveToSent.ts';

const useSettings = createSettingsV2Hook(['replyAllMode', 'sendDelaySeconds']);

/**
 * One flat type for both sources, so a field needn't know where its value comes from.
 */
type SendAndReceiveData = CompleteUserSetting & ReturnType<typeof useSettings>['settings'];

function createBlocks(t: TFunction): SettingsBlock<SendAndReceiveData>[] {
  const { select, toggle, member } = fieldsOf<SendAndReceiveData>();
  // Sets the order of the options. `as const` keeps the exact strings, which must be keys of
  // `saveToSendFlags`.
  const saveTypes = [
    'saveAll',
    'saveEmailsSentByWeb',
    'saveEmailsSentByClient',
    'abandonAll',
  ] as const;
  const sending = [
    field<SendAndReceiveData, SaveToSendType>({
      key: 'saveToSend',
      // Two stored flags become one choice, and `toChanges` must reverse this exactly.
      // `saveToSendFolder: false` with `smtpSaveToSendFolder: true` gives
      // `saveEmailsSentByClient`, whose entry in `saveToSendFlags` holds the same two values.
      fromData: ({ saveToSendFolder, smtpSaveToSendFolder }) =>
        getSaveToSendType({
          saveEmailsSentByWeb: saveToSendFolder,
          saveEmailsSentByClient: smtpSaveToSendFolder,
        }),
      // Returns both flags, so that a switch from `saveAll` to `abandonAll` leaves neither one on.
      toChanges: (type) => saveToSendFlags[type],
      render: {
        type: 'select',
        labelI18nKey: 'setting.sendAndReceive.save',
        options: saveTypes.map((value) => ({
          value,
          label: t(`setting.sendAndReceive.save.${value}`),
        })),
      },
    }),
    select(
      'sendDelaySeconds',
      'setting.sendAndReceive.delay',
      sendDelayChoices.map((count) => ({
        value: count,
        label: count
          ? t('setting.sendAndReceive.delay.seconds', { count })
          : t('common.setting.off'),
      })),
      { description: t('setting.sendAndReceive.delay.description') },
    ),
    member('replyAddress', {
      type: 'input',
      labelI18nKey: 'setting.sendAndReceive.replyTo',
      description: t('setting.sendAndReceive.replyTo.description'),
      parse: trimAddress,
      // Shows the stored address as it is; the trimming in `parse` concerns typed text.
      format: (email) => email,
    }),
  ];
  const replying = [
    select('replyAllMode', 'setting.sendAndReceive.replyAll', [
      { value: 'TO2TO', label: t('setting.sendAndReceive.replyAll.to') },
      { value: 'TO2CC', label: t('setting.sendAndReceive.replyAll.cc') },
    ]),
    toggle('subjectPrefixEnglish', 'setting.sendAndReceive.englishPrefix', {
      description: t('setting.sendAndReceive.englishPrefix.description'),
    }),
  ];
  const receipts = [
    toggle('receiptAfterRead', 'setting.sendAndReceive.requestReceipt'),
    select('sendReceiptMode', 'setting.sendAndReceive.sendReceipt', [
      { value: SendReceiptMode.AskEveryTime, label: t('setting.sendAndReceive.sendReceipt.ask') },
      { value: SendReceiptMode.Always, label: t('setting.sendAndReceive.sendReceipt.always') },
      { value: SendReceiptMode.Never, label: t('setting.sendAndReceive.sendReceipt.never') },
    ]),
  ];
  return [
    { key: 'sending', titleI18nKey: 'setting.sendAndReceive.sending', fields: sending },
    { key: 'replying', titleI18nKey: 'setting.sendAndReceive.replying', fields: replying },
    { key: 'receipts', titleI18nKey: 'setting.sendAndReceive.receipts', fields: receipts },
  ];
}

function SendAndReceiveSettingContent({ header }: AccountPageProps) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const userSettings = useUserSettings();
  // Until the load ends, `result` is undefined and the page gets neither data nor an error. A
  // failed load gives the error alone, although the user settings are there.
  const { result, refetch } = useSettings();

  // Runs on the whole form, so a broken address also holds back the other changes. An empty one is
  // valid, because the reply-to address is optional.
  function validate({ replyAddress: email }: SendAndReceiveData) {
    const isValid = !email || isCorvaneEmail(email);
    if (!isValid) void message.error(t('setting.sendAndReceive.replyTo.invalid'));
    return isValid;
  }

  return (
    <ConfigurableSettingsPageV2<SendAndReceiveData>
      header={header}
      config={{
        titleI18nKey: 'setting.mailSetting.sendAndReceive',
        blocks: createBlocks(t),
        validate,
      }}
      data={result?.isOk() ? { ...userSettings, ...result.value } : undefined}
      error={result?.isErr() ? result.value : undefined}
      reload={refetch}
      onSave={useSaveSettings()}
    />
  );
}

export const SendAndReceiveSetting = createAccountPage(
  'setting.mailSetting.sendAndReceive',
  SendAndReceiveSettingContent,
);
