import { createKeptStyles } from 'corvane-component';
import { type HomePageParams, isPageParams } from '#common/pageParams/index.ts';
import { createHashHistory } from '#web/service/tabs/index.ts';
import { App } from '../../mainWindow/App.tsx';
import { createMainWindowRuntime } from '../../mainWindow/createMainWindowRuntime.ts';
import { firstRowsShown } from '../../mainWindow/firstRowsShown.ts';
import { startTelemetry } from '../../mainWindow/telemetry/startTelemetry.ts';
import { openPage } from '../shared/openPage.tsx';

openPage({
  isParams: (value): value is HomePageParams => isPageParams(value) && 'features' in value,
  hasOwnTheme: true,
  render(params) {
    const runtime = createMainWindowRuntime(params, createHashHistory());
    const started = firstRowsShown();
    void startTelemetry(runtime, started);
    const KeptStyles = createKeptStyles(import.meta.url, started);
    return (
      <KeptStyles>
        <App runtime={runtime} />
      </KeptStyles>
    );
  },
});
