export interface SaveToSentFlags {
  /** Mail sent from this client or from web mail. */
  saveEmailsSentByWeb: boolean;
  /** Mail that other programs send over SMTP. */
  saveEmailsSentByClient: boolean;
}

export const saveToSendFlags = {
  saveAll: { saveEmailsSentByWeb: true, saveEmailsSentByClient: true },
  saveEmailsSentByWeb: { saveEmailsSentByWeb: true, saveEmailsSentByClient: false },
  saveEmailsSentByClient: { saveEmailsSentByWeb: false, saveEmailsSentByClient: true },
  abandonAll: { saveEmailsSentByWeb: false, saveEmailsSentByClient: false },
} satisfies Record<string, SaveToSentFlags>;

export type SaveToSendType = keyof typeof saveToSendFlags;

export function getSaveToSendType(flags: SaveToSentFlags): SaveToSendType {
  if (flags.saveEmailsSentByWeb) {
    return flags.saveEmailsSentByClient ? 'saveAll' : 'saveEmailsSentByWeb';
  }
  return flags.saveEmailsSentByClient ? 'saveEmailsSentByClient' : 'abandonAll';
}
