import type { CustomConfiguration } from '../customConfiguration.ts';
import { edition as standard } from './standard.ts';

// Pages read this record too, and they have no process.
const { process } = globalThis as { process?: { env: Record<string, string | undefined> } };
const serviceUrl = process?.env.CORVANE_DEV_SERVICE_URL ?? 'http://127.0.0.1:18650';

/** For development and tests: the standard edition against the stand-in service. */
export const edition: CustomConfiguration = {
  ...standard,
  appId: 'example.corvane.desktop.local',
  isMailCryptoSupported: true,
  securityMiddleware: 'development',
  isAllowUploadUserActivityRecord: process?.env.CORVANE_TELEMETRY !== 'off',
  // What arrives there is shown at /telemetry.
  telemetry: {
    eventsUrl: `${serviceUrl}/telemetry/events`,
    tracesUrl: `${serviceUrl}/telemetry/traces`,
    logServiceUrl: serviceUrl,
    recorder: {
      url: `${serviceUrl}/telemetry/recorder.js`,
      integrity: 'sha384-OvulQEABNtppE53Wjte8+f7i53PtHiUHxpnfhoKr2p2FXt3Nb6nI2IV7l0yGnmL+',
      logKey: `${serviceUrl}/telemetry/events`,
    },
  },
  isCrashReportEnabled: false,
  privacyPolicyUrl: undefined,
  autoDiscoverUrls: [`${serviceUrl}/autoDiscover`],
  oAuth: { ...standard.oAuth, sampleEmail: 'clara.whitfield@northmere.example' },
  update: {
    updateServerUrl: serviceUrl,
    publicKey: 'MCowBQYDK2VwAyEAmuAHisYNG8OKZJNkFvYcdLC85V/PqXNd/1Pea2xHaBw=',
  },
};
