/*
 * Holds the settings of the standard edition as one constant record, made of literals apart from
 * the imported design tokens and language list. The local edition spreads this record, so a field
 * added or changed here reaches that edition too, unless it sets its own value.
 */
import { tokens } from 'corvane-design-tokens';
import { CorvaneLocalSupportedLangs } from 'corvane-utils';
import type { CustomConfiguration } from '../customConfiguration.ts';

/**
 * There is no `telemetry` here, so `telemetryAddresses` becomes an empty object and
 * `createTelemetry` creates neither trackers nor traces, although
 * `isAllowUploadUserActivityRecord` is true. `clientIds` is looked up by platform; a platform
 * without an entry gets an empty client id.
 */
export const edition: CustomConfiguration = {
  clientIds: {
    darwin: 'corvane_standard_morvith_mac',
    win32: 'corvane_standard_morvith_win',
    linux: 'corvane_standard_morvith_linux',
  },
  scheme: 'corvanedesktop',
  appId: 'example.corvane.desktop.standard',
  profileName: 'corvane-desktop',
  appNameLanguageKey: 'app.desktop.standard.appname',
  isMailCryptoSupported: false,
  isAllowUploadUserActivityRecord: true,
  isCrashReportEnabled: true,
  crashReportAppKey: '20418650',
  privacyPolicyUrl: 'https://www.corvane.example/privacy',
  autoDiscoverUrls: [
    'https://mail-auth.corvane.example/autoDiscover',
    'https://work.corvane.example/authapi/autoDiscover',
    'https://mail-auth.eu.corvane.example/autoDiscover',
  ],
  update: {
    updateServerUrl: 'https://api.corvane.example',
    publicKey: 'MCowBQYDK2VwAyEAZclQTk8r6BC5gp3b6k9GAWwSuC8pfWLoVoXyqOZH464=',
  },
  oAuth: { navigationMode: 'email' },
  features: {
    disableMailAutoForward: false,
    disableMailAttachmentPreview: false,
    themeTokens: tokens,
    disableOtherMailBoxSetting: false,
    disableSendConfidentialMail: false,
    disableAboutCopyright: false,
  },
  mailProgramAccess: {
    servers: {
      POP: { host: 'pop.corvane.example', port: 995 },
      IMAP: { host: 'imap.corvane.example', port: 993 },
      SMTP: { host: 'smtp.corvane.example', port: 465 },
    },
    setupHelpUrl: 'https://help.corvane.example/mail-programs',
    portsHelpUrl: 'https://help.corvane.example/ports',
  },
  affiliatedDomainSuffix: '@hollburn-inc.example',
  supportedLangs: CorvaneLocalSupportedLangs,
  package: { productNameEn: 'CorVane', productNameCn: '科云邮箱' },
};
