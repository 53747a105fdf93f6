import { BridgeFragment } from 'desktop-bridge';
import { removePrivateText } from 'pextra-trace';
import type { TelemetryContract } from '#common/bridge/telemetry.ts';
import { isInDevEnv } from '../utils/environment.ts';
import { telemetryAddresses } from './createTelemetry.ts';
import { toPageFile } from './outsideFiles.ts';
import type { Services } from './services.ts';

/** Tells pages what they may report, and sends their trace records with those of this process. */
export function setUpPageTelemetry({
  host,
  bridge,
  quitGuard,
  telemetry: { identityTracker, transport },
}: Services): void {
  const { recorder, surveys, logServiceUrl } = telemetryAddresses;
  bridge.registerFragment(
    new BridgeFragment<TelemetryContract>('telemetry', {
      getPageSettings() {
        if (!recorder && !transport) return undefined;
        quitGuard.awaitPage();
        return {
          ...(recorder && {
            recorder: { ...toPageFile('recorder.js', recorder), logKey: recorder.logKey },
          }),
          ...(surveys && {
            surveys: {
              configUrl: surveys.configUrl,
              ...(surveys.frameUrl && { frameUrl: surveys.frameUrl }),
              ui: {
                script: toPageFile('surveys.js', surveys.script),
                style: toPageFile('surveys.css', surveys.style),
              },
            },
          }),
          ...(logServiceUrl && { logServiceUrl }),
          isTraced: transport !== undefined && !isInDevEnv,
          version: host.app.version,
          env: isInDevEnv ? 'dev' : 'prod',
        };
      },
      keepEvents: (_event, batches) => identityTracker?.keep(batches),
      sendTraceRecords(_event, records) {
        for (const record of records) transport?.add(removePrivateText(record));
      },
    }),
  );
}
