/*
 * Declares the parameters and response of each mailbox-settings request as one method, with the
 * records they exchange. Some settings travel as typed fields, others as text in a single string,
 * whose content the compiler cannot check. Apart from the automatic reply, writes return
 * `unknown`, so a caller that needs the stored state reads it again.
 */
import type {
  AntiSpamLevel,
  AutoForwardAction,
  AutoForwardStatus,
  NumericBoolean,
  PopAccountTypes,
  PopSendTypes,
  SpamAction,
} from 'corvane-interface';

type Empty = Record<string, never>;

/** Spam protection, automatic replies, forwarding, other mailboxes and the published calendar. */
export interface MailSettingsRequests {
  SettingsAntiSpamGetAntiSpamSettings(parameters: Empty): { data: RpcAntiSpamSettings };
  /**
   * All three fields are required, so changing one means sending the current values of the others
   * too.
   */
  SettingsAntiSpamSetAntiSpamSettings(parameters: RpcAntiSpamSettings): unknown;

  SettingGeneralGetAutoReply(parameters: Empty): { data: AutoReplySettings };
  /** `requestJson` holds `AutoReplySettings`, or `enabled: false` alone. */
  SettingGeneralSetAutoReply(parameters: { requestJson: string }): {
    data?: AutoReplySettings;
    msg?: string;
  };

  /**
   * Read this before saving: the setter replaces the whole list, so a forward left out of it is
   * dropped.
   */
  SettingGeneralGetAutoForwardSettings(parameters: Empty): {
    dataList?: {
      email: string;
      itemId?: string;
      action: AutoForwardAction;
      enabled: AutoForwardStatus;
    }[];
  };
  /** `requestJson` holds `autoForwards`, which replaces the whole list. */
  SettingGeneralSetAutoForwardSettings(parameters: { requestJson: string }): unknown;
  SettingGeneralValidateAutoForwardAccount(parameters: { id: string; toEmail: string }): unknown;

  SettingGeneralGetInternetCalendar(parameters: { isCreateNew: NumericBoolean }): {
    /** Both are absent for a calendar that isn't published. */
    internetCalId?: string;
    email?: string;
    msg?: string;
  };
  SettingGeneralCloseInternetCalendar(parameters: Empty): unknown;

  SettingGeneralGetPopAccounts(parameters: { queryPop: 1 }): { popAccounts?: RpcPopAccount[] };
  SettingGeneralAddPopAccount(parameters: { popAccountInfo: string }): unknown;
  SettingGeneralUpdatePopAccount(parameters: { popAccountInfo: string }): unknown;
  /**
   * An account is addressed by `popAccount` and `accountType` together, but a listed account may
   * lack the type, so the caller must settle one first.
   */
  SettingGeneralDeletePopAccount(parameters: {
    popAccount: string;
    accountType: PopAccountTypes;
  }): unknown;
  SettingGeneralUpdatePopRetrieval(parameters: {
    popAccount: string;
    accountType: PopAccountTypes;
    /**
     * Required even when only collecting now, so pass the account's current value to leave it
     * unchanged.
     */
    automatic: NumericBoolean;
    /** Also collects the waiting mail now. */
    receive: NumericBoolean;
  }): unknown;
  SettingGeneralGetPopPreset(parameters: Empty): { presets?: Record<string, RpcPopPreset> };

  SettingGeneralGetConfigSetting(parameters: Empty): {
    allSettings: {
      popSetting?: string;
      /**
       * Values are text: even "0" or "false" is truthy in JavaScript, so compare the strings
       * instead of testing them directly.
       */
      onOffConfigMap?: Record<string, string>;
      popImapEnabled?: NumericBoolean;
    };
  };
  SettingGeneralUpdateClientAllowance(parameters: {
    popImapEnabled: NumericBoolean;
    pushmailEnabled: NumericBoolean;
  }): unknown;
}

export type RpcAntiSpamSettings = {
  antiSpamLevel: AntiSpamLevel;
  actionForSpam: SpamAction;
  spamReport: boolean;
};

export interface AutoReplySettings {
  enabled: boolean;
  autoReplyContent: string;
  /** Epoch milliseconds. */
  autoReplyBegin: number;
  autoReplyEnd: number;
  onlyReplyToContacts: boolean;
}

export interface RpcPopAccount {
  popAccount: string;
  popUserName: string;
  automatic: NumericBoolean;
  keepBackup: NumericBoolean;
  popServer: string;
  popServerPort?: string;
  transMethod?: string;
  smtpServer: string;
  smtpPort?: string;
  transMethodSmtp?: string;
  samePWDAsPopAccount: NumericBoolean;
  sendType?: PopSendTypes;
  accountType?: PopAccountTypes;
  folderId?: string;
  tagIds?: string[];
}

/** Each server is written as "host:port". */
export interface RpcPopPreset {
  /**
   * A preset must be split to fill an account: "host:995" gives `popServer` "host" and
   * `popServerPort` "995", still a string.
   */
  pop?: string;
  pops?: string;
  smtp?: string;
  smtps?: string;
  hasGuide?: boolean;
}
