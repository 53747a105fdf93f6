/*
 * Derives a configuration from the standard edition by spreading it first and then replacing
 * identity, telemetry, discovery and update settings. The replaced service addresses hang off one
 * base URL, so a single environment variable moves them together. The spread is shallow: a nested
 * object given here replaces the standard one whole, which is why `oAuth` spreads its counterpart
 * again to keep `navigationMode`.
 */
import type { CustomConfiguration } from '../customConfiguration.ts';
import { edition as standard } from './standard.ts';

// Pages read this record too, and they have no process.
const { process } = globalThis as { process?: { env: Record<string, string | undefined> } };
/**
 * Read once, when the module loads. A page has no `process` and gets the fallback, even if the
 * variable is set for the main process.
 */
const serviceUrl = process?.env.CORVANE_DEV_SERVICE_URL ?? 'http://127.0.0.1:18650';
const surveyUiUrl = `${serviceUrl}/orvik/tracker-plugin-survey-ui/1.0.0`;

/** For development and tests: the standard edition against the stand-in service. */
export const edition: CustomConfiguration = {
  ...standard,
  appId: 'example.corvane.desktop.local',
  profileName: 'corvane-desktop-local',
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
      integrity: 'sha384-k2SidHLFedfc4ZcFx0j8f8htDVi4NGSYLJp1GHoWwrKd1nBAijwMxyXKqnTZG8qd',
      logKey: `${serviceUrl}/telemetry/events`,
    },
    surveys: {
      configUrl: serviceUrl,
      script: {
        url: `${surveyUiUrl}/index.js`,
        integrity: 'sha384-DjqU8FIm2iUNjE7PQ9SzP15IQEnfD4T63MB73Eao3lgqtRp47i1i4Wv6TN/VvRqa',
      },
      style: {
        url: `${surveyUiUrl}/index.css`,
        integrity: 'sha384-bc1yaC9BfM+Gghg1KQuZ+zfiAJkxWWkA8vMTaUCBE2tKdW4tmKZky0khkrtn1NiP',
      },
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
