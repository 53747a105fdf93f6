import { useObservable } from 'corvane-component';
import type { ReactNode } from 'react';
import { ErrorBoundary } from '#web/components/index.ts';
import { useIsLate } from '#web/hooks/useIsLate.ts';
import { CenteredArea, ErrorFallback, WindowFrame } from '#web/modules/shell/index.ts';
import type { TabController } from '#web/service/tabs/index.ts';
import { norvo } from '../norvo.ts';
import { AccountGate, AccountLoadFailure } from './accounts/AccountGate.tsx';
import type { MainWindowRuntime } from './createMainWindowRuntime.ts';
import { DesktopAppProviders } from './DesktopAppProviders.tsx';
import { DesktopMainView } from './DesktopMainView.tsx';
import { DesktopProviders, PrimaryAccountProviders } from './providers.tsx';
import { GateHeader } from './titleBar/DesktopHeader.tsx';

/** Accounts are usually ready sooner, and the start is faster without a frame around nothing. */
const emptyFrameDelayMs = 300;

/** The root of the main window. */
export function App({ runtime }: { runtime: MainWindowRuntime }) {
  return (
    <ErrorBoundary
      fallback={(_error, thrown) => (
        <ErrorFallback
          error={thrown}
          quit={() => void norvo.app.quit()}
          relaunch={() => void norvo.app.relaunch()}
        />
      )}
    >
      <AccountRoot runtime={runtime}>
        {(tabController) => <DesktopMainView runtime={runtime} tabController={tabController} />}
      </AccountRoot>
    </ErrorBoundary>
  );
}

/** Renders its children inside all providers once an account is usable, and a gate until then. */
export function AccountRoot({
  runtime,
  children,
}: {
  runtime: MainWindowRuntime;
  children: (tabController: TabController) => ReactNode;
}) {
  const primary = useObservable(runtime.primaryAccount);
  const tabController = useObservable(runtime.tabs.controller);
  if (primary.status !== 'ready' || !tabController)
    return <AccountWaitingFrame runtime={runtime} />;
  return (
    <PrimaryAccountProviders runtime={runtime} sdk={primary.sdk} preference={primary.preference}>
      <DesktopAppProviders
        shortcutContext={runtime.shortcutContext}
        popupWindowApi={runtime.popupWindowApi}
      >
        {children(tabController)}
      </DesktopAppProviders>
    </PrimaryAccountProviders>
  );
}

function AccountWaitingFrame({ runtime }: { runtime: MainWindowRuntime }) {
  const { desktopAccountDirectory } = runtime;
  const directory = useObservable(desktopAccountDirectory.snapshot);
  const primary = useObservable(runtime.primaryAccount);
  const isLate = useIsLate(emptyFrameDelayMs);
  const error = primary.status === 'failed' ? primary.error : directory.error;
  const isGate = directory.accounts !== undefined && !directory.primaryAccountId;
  if (!error && !isGate && !isLate) return null;
  return (
    <DesktopProviders runtime={runtime} apiHost={runtime.params.apiHost}>
      <WindowFrame>
        <GateHeader />
        <CenteredArea as="main">
          {error ? (
            <AccountLoadFailure error={error} onRetry={desktopAccountDirectory.refresh} />
          ) : (
            isGate && <AccountGate />
          )}
        </CenteredArea>
      </WindowFrame>
    </DesktopProviders>
  );
}
