import type { PopAccountInfo, PopAccountInput, PopServerConfig } from 'corvane-core-sdk';
import {
  NumericBoolean,
  type PopAccountTypes,
  PopSendTypes,
  toNumericBoolean,
} from 'corvane-interface';
import { trimAddress } from 'corvane-spec';
import { isCorvaneEmail } from 'corvane-utils';
import type { ParseKeys } from 'i18next';

/** The editor's values; ports are the typed text. */
export interface PopAccountForm {
  popEmail: string;
  popUserName: string;
  accountPassword: string;
  popServerType: 'auto' | 'manual';
  popServerAddr: string;
  popServerPort: string;
  usePopSSL: boolean;
  sendType: PopSendTypes;
  smtpServerAddr: string;
  smtpServerPort: string;
  useSmtpSSL: boolean;
  smtpPwdSameAsAccount: boolean;
  smtpPassword: string;
  /** Leaves collected mail in the other mailbox. */
  keepMailsInInbox: boolean;
}

export type PopFormProblems = Partial<Record<keyof PopAccountForm, ParseKeys>>;

export function toPopAccountForm(account?: PopAccountInfo): PopAccountForm {
  return {
    popEmail: account?.popEmail ?? '',
    popUserName: account?.popUserName ?? '',
    accountPassword: '',
    // An existing account's provider may have no preset, and automatic mode needs one to save.
    popServerType: account ? 'manual' : 'auto',
    popServerAddr: account?.popServerAddr ?? '',
    popServerPort: String(account?.popServerPort ?? 995),
    usePopSSL: account?.usePopSSL ?? true,
    sendType: account?.sendType ?? PopSendTypes.Default,
    smtpServerAddr: account?.smtpServerAddr ?? '',
    smtpServerPort: String(account?.smtpServerPort ?? 465),
    useSmtpSSL: account?.useSmtpSSL ?? true,
    smtpPwdSameAsAccount: account?.smtpPwdSameAsAccount !== NumericBoolean.False,
    smtpPassword: '',
    keepMailsInInbox: account?.keepBackup !== NumericBoolean.False,
  };
}

const parsePort = (text: string) =>
  /^\d+$/.test(text.trim()) && Number(text) <= 65_535 ? Number(text) : undefined;

function checkPort(text: string, emptyKey: ParseKeys): ParseKeys | undefined {
  if (!text.trim()) return emptyKey;
  return parsePort(text) === undefined
    ? 'setting.mailSetting.otherPop.portNumOutOfRange'
    : undefined;
}

/** Checks the fields that are shown. */
export function findPopFormProblems(form: PopAccountForm, isAdding: boolean): PopFormProblems {
  const problems: PopFormProblems = {};
  if (!isCorvaneEmail(trimAddress(form.popEmail))) problems.popEmail = 'setting.email.invalid';
  if (isAdding && !form.accountPassword) problems.accountPassword = 'misctext.input.password';
  if (form.popServerType === 'manual') {
    if (!form.popServerAddr.trim()) {
      problems.popServerAddr = 'setting.mailSetting.otherPop.popAddrEmptyPrompt';
    }
    problems.popServerPort = checkPort(
      form.popServerPort,
      'setting.mailSetting.otherPop.popPortEmptyPrompt',
    );
  }
  if (form.sendType === PopSendTypes.SMTP) {
    if (!form.smtpServerAddr.trim()) problems.smtpServerAddr = 'setting.otherPop.smtpServer.empty';
    problems.smtpServerPort = checkPort(form.smtpServerPort, 'setting.otherPop.smtpPort.empty');
    if (isAdding && !form.smtpPwdSameAsAccount && !form.smtpPassword) {
      problems.smtpPassword = 'setting.mailSetting.otherPop.smtpPasswordEmptyPrompt';
    }
  }
  return problems;
}

export const needsPreset = ({ popServerType, sendType }: PopAccountForm) =>
  popServerType === 'auto' || sendType === PopSendTypes.Default;

/** Fills in the automatic servers. Undefined when neither the account nor the preset has one. */
export function completePopAccount(
  form: PopAccountForm,
  {
    edited,
    preset = {},
    accountType,
  }: { edited?: PopAccountInfo; preset?: PopServerConfig; accountType: PopAccountTypes },
): PopAccountInput | undefined {
  const popEmail = trimAddress(form.popEmail);
  const account: PopAccountInput = {
    popEmail,
    accountType,
    popUserName: form.popUserName.trim() || popEmail,
    accountPassword: form.accountPassword || undefined,
    autoReceive: edited?.autoReceive ?? NumericBoolean.True,
    keepBackup: toNumericBoolean(form.keepMailsInInbox),
    popServerAddr: form.popServerAddr.trim(),
    popServerPort: parsePort(form.popServerPort),
    usePopSSL: form.usePopSSL,
    sendType: form.sendType,
    smtpServerAddr: form.smtpServerAddr.trim(),
    smtpServerPort: parsePort(form.smtpServerPort),
    useSmtpSSL: form.useSmtpSSL,
    smtpPwdSameAsAccount: toNumericBoolean(form.smtpPwdSameAsAccount),
    smtpPassword: form.smtpPassword,
  };
  if (form.popServerType === 'auto') {
    account.popServerAddr = edited?.popServerAddr || preset.popSSLServer || '';
    account.popServerPort = edited?.popServerPort ?? preset.popSSLPort;
    account.usePopSSL = edited?.usePopSSL ?? true;
    if (!account.popServerAddr) return undefined;
  }
  if (form.sendType === PopSendTypes.Default) {
    account.smtpServerAddr = edited?.smtpServerAddr || preset.smtpSSLServer || '';
    account.smtpServerPort = edited?.smtpServerPort ?? preset.smtpSSLPort;
    account.useSmtpSSL = edited?.useSmtpSSL ?? true;
    account.smtpPwdSameAsAccount = toNumericBoolean(!edited);
    if (!account.smtpServerAddr) return undefined;
  }
  return account;
}
