import {
  type NumericBoolean,
  PopAccountTypes,
  PopSendTypes,
  toNumericBoolean,
} from 'corvane-interface';
import type { RpcPopAccount } from 'corvane-request-routes';

/** What the user decides about an external mailbox. */
interface PopAccountSettings {
  popEmail: string;
  popUserName: string;
  autoReceive: NumericBoolean;
  /** Leaves the mail on the external server. */
  keepBackup: NumericBoolean;
  popServerAddr: string;
  popServerPort?: number;
  usePopSSL: boolean;
  smtpServerAddr: string;
  smtpServerPort?: number;
  useSmtpSSL: boolean;
  smtpPwdSameAsAccount: NumericBoolean;
  sendType: PopSendTypes;
  accountType: PopAccountTypes;
}

export interface PopAccountInfo extends PopAccountSettings {
  folderId: string;
  tagId?: string;
  totalEmailNum: number;
}

/** An account to add or update. An update without passwords keeps the stored ones. */
export interface PopAccountInput extends PopAccountSettings {
  accountPassword?: string;
  smtpPassword?: string;
}

export function parsePort(text: string | undefined): number | undefined {
  const port = Number.parseInt(text ?? '', 10);
  return Number.isNaN(port) ? undefined : port;
}

export function toPopAccountSettings(account: Omit<RpcPopAccount, 'folderId'>): PopAccountSettings {
  return {
    popEmail: account.popAccount,
    popUserName: account.popUserName,
    autoReceive: account.automatic,
    keepBackup: account.keepBackup,
    popServerAddr: account.popServer,
    popServerPort: parsePort(account.popServerPort),
    usePopSSL: account.transMethod !== '0',
    smtpServerAddr: account.smtpServer,
    smtpServerPort: parsePort(account.smtpPort),
    useSmtpSSL: account.transMethodSmtp !== '0',
    smtpPwdSameAsAccount: account.samePWDAsPopAccount,
    sendType: account.sendType ?? PopSendTypes.Default,
    accountType: account.accountType ?? PopAccountTypes.Normal,
  };
}

export function buildPopAccountForRequest(account: PopAccountInput) {
  return {
    popAccount: account.popEmail,
    popUserName: account.popUserName,
    popPassword: account.accountPassword,
    automatic: account.autoReceive,
    keepBackup: account.keepBackup,
    popServer: account.popServerAddr,
    popServerPort: account.popServerPort?.toString(),
    transMethod: toNumericBoolean(account.usePopSSL),
    sendType: account.sendType,
    smtpServer: account.smtpServerAddr,
    smtpPort: account.smtpServerPort?.toString(),
    samePWDAsPopAccount: account.smtpPwdSameAsAccount,
    smtpPassword: account.smtpPassword ?? '',
    transMethodSmtp: toNumericBoolean(account.useSmtpSSL),
    popAccountHidden: '',
    accountType: account.accountType,
  };
}

type CountsById = Readonly<Record<string, { totalCount?: number } | undefined>>;

export function getPopAccountTotalEmailNumberFromNavData(
  { folderId, tagId }: { folderId: string; tagId?: string },
  { foldersIdMap, tagsIdMap }: { foldersIdMap: CountsById; tagsIdMap: CountsById },
): number | undefined {
  return (tagId ? tagsIdMap[tagId] : foldersIdMap[folderId])?.totalCount;
}
