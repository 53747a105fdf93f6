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
  return ({ isAboutView, ...survey }) => {
    const left = isAboutView
      ? new Promise((resolve) =>
          navigation.addEventListener('currententrychange', resolve, { once: true }),
        )
      : undefined;
    load().then(
      ({ openSurvey, closeSurvey }) => {
        const closeOnceLeft = () => void left?.then(() => closeSurvey({ id: survey.id }));
        closeOnceLeft();
        // The user may have left while it was loading.
        void openSurvey({ ...survey, onSurveyMounted: closeOnceLeft });
      },
      // A survey is no concern of whoever opens it.
      () => undefined,
    );
  };
}
