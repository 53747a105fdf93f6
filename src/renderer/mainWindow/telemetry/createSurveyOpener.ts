import type { ORVIK } from 'corvane-orvik/dom';
import type { PageTelemetrySettings } from '#common/bridge/telemetry.ts';
import type { Telemetry } from '#web/service/tracking/index.ts';

/** Loads what shows surveys once the page is idle. Returns how the page opens one itself. */
export function createSurveyOpener(
  tracker: ORVIK,
  surveys: NonNullable<PageTelemetrySettings['surveys']>,
): Telemetry['openSurvey'] {
  const load = async () => {
    const { ORVIKPluginSurvey } = await import('corvane-orvik/survey');
    return tracker.use(ORVIKPluginSurvey, surveys);
  };
  // Some surveys open by themselves.
  requestIdleCallback(() => load().catch(() => undefined));
  return ({ isAboutView, ...survey }) =>
    load().then(
      ({ openSurvey, closeSurvey }) => {
        void openSurvey(survey);
        if (!isAboutView) return;
        const close = () => closeSurvey({ id: survey.id });
        navigation.addEventListener('currententrychange', close, { once: true });
      },
      // A survey is no concern of whoever opens it.
      () => undefined,
    );
}
