interface SaveToSentFlags {
  /** Mail sent from this client or from web mail. */
  saveEmailsSentByWeb: boolean;
  /** Mail that other programs send over SMTP. */
  saveEmailsSentByClient: boolean;
}

/** The user settings of each choice. */
export const saveToSendFlags = {
  saveAll: { saveToSendFolder: true, smtpSaveToSendFolder: true },
  saveEmailsSentByWeb: { saveToSendFolder: true, smtpSaveToSendFolder: false },
  saveEmailsSentByClient: { saveToSendFolder: false, smtpSaveToSendFolder: true },
  abandonAll: { saveToSendFolder: false, smtpSaveToSendFolder: false },
};

export type SaveToSendType = keyof typeof saveToSendFlags;

export function getSaveToSendType(flags: SaveToSentFlags): SaveToSendType {
  if (flags.saveEmailsSentByWeb) {
    return flags.saveEmailsSentByClient ? 'saveAll' : 'saveEmailsSentByWeb';
  }
  return flags.saveEmailsSentByClient ? 'saveEmailsSentByClient' : 'abandonAll';
}
