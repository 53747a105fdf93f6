import type { PopAccountInput } from '../popAccounts/popAccountInfo.ts';

export const samplePopAccount: PopAccountInput = {
  popEmail: 'clara@postbox.example',
  popUserName: 'clara',
  accountPassword: 'pop-secret',
  autoReceive: '1',
  keepBackup: '1',
  sendType: '0',
  accountType: '0',
  smtpPwdSameAsAccount: '1',
  popServerAddr: 'pop.postbox.example',
  popServerPort: 995,
  usePopSSL: true,
  smtpServerAddr: '',
  useSmtpSSL: false,
};
