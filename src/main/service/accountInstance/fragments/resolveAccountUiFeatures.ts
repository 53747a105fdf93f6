import type { AccountUiFeatures } from '#common/bridge/globalData.ts';

/** Reads what an organisation allows in its people's clients from its own configuration. */
export function resolveAccountUiFeatures(
  customConfig: Readonly<Record<string, string>> = {},
): Omit<AccountUiFeatures, 'canEncryptMail'> {
  const isOn = (key: string) => customConfig[key] === 'true';
  return {
    e2eeMail: {
      allowDownload: isOn('reader_allow_download_ete_secure'),
      allowForward: isOn('reader_allow_transfer_ete_secure'),
      allowForwardAsAttachment: isOn('reader_allow_transfer_ete_secure_as_attachment'),
    },
    showTextWatermark: isOn('show_water_mark'),
  };
}
