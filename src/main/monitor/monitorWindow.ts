/*
 * Turns the events of a window into log lines and, for crashes, a failed start script and failed
 * loads, also into reports through traceApi. Without a traceApi everything is still logged and
 * nothing is reported. The subscriptions of one window are joined into a single function that ends
 * them. For all windows together, a map holds one such function for each open window, and stopping
 * calls those that remain.
 */
import { GlobalErrCode } from 'corvane-err-utils';
import { joinSubscriptions } from 'corvane-utils';
import { cutUrlQueries } from 'pextra-trace';
import type { DesktopHost, HostWindow } from '../host/index.ts';
import type { PextraTrace } from '../service/pextraTrace/index.ts';
import { getLogger } from './logger.ts';

const logger = getLogger('monitor.window');

/**
 * Levels that are not listed here are logged as info.
 */
const consoleLevels: Partial<Record<string, 'error' | 'warn'>> = {
  error: 'error',
  assert: 'error',
  warning: 'warn',
};
/**
 * Counted in UTF-16 units; the rest of a longer text is dropped before URL queries are cut.
 */
const longestConsoleLine = 4000;

/** Logs what happens to a window's page, and reports its failures. Returns a function that stops. */
export function monitorWindow({
  window,
  traceApi,
}: {
  window: Pick<HostWindow, 'id' | 'on'>;
  traceApi: PextraTrace | undefined;
}): () => void {
  // Puts the window's id before each line and cuts the queries of URLs, so a new event should log
  // through this and not through logger directly.
  const write = (level: 'debug' | 'info' | 'warn' | 'error', text: string) =>
    logger[level](`[window ${window.id}]${cutUrlQueries(text)}`);
  return joinSubscriptions(
    window.on('consoleMessage', (level, text) =>
      write(consoleLevels[level] ?? 'info', `[console] ${text.slice(0, longestConsoleLine)}`),
    ),
    window.on('pageChanged', (url) => write('debug', `[did-frame-navigate][url: ${url}]`)),
    window.on('unresponsive', () => write('warn', '[unresponsive]')),
    window.on('responsive', () => write('info', '[responsive]')),
    window.on('crashed', (reason, exitCode) => {
      // A killed process is counted as a custom point and not as an error; the log line below is
      // written in both cases.
      if (reason === 'killed') {
        traceApi?.logCustom({ point: 'ProcessKilled', extra: [String(exitCode)] });
      } else {
        traceApi?.logError({
          code: GlobalErrCode.ELECTRON_BROWSERWINDOW_RENDERER_PROCESS_GONE_ERROR,
          reason: `reason: ${reason}, exitCode: ${exitCode}`,
        });
      }
      write('warn', `[render-process-gone][reason: ${reason},exitCode: ${exitCode}]`);
    }),
    window.on('startScriptFailed', (description) => {
      const error = JSON.stringify(description);
      traceApi?.logError({
        code: GlobalErrCode.ELECTRON_BROWSERWINDOW_PRELOAD_SCRIPT_LOAD_FAILED,
        reason: `preloadPath: start script, error:${error}`,
      });
      write('error', `[preload-error][url: start script, error:${error}]`);
    }),
    window.on('loadFailed', (code, url) => {
      // A certificate failure is also a failed load, so it goes on below: ERR_CERT_DATE_INVALID
      // with a URL gives two log lines and two reports.
      if (code.startsWith('ERR_CERT_')) {
        if (url) {
          traceApi?.logError({
            code: GlobalErrCode.ELECTRON_BROWSERWINDOW_CERTIFICATE_ERROR,
            reason: `url: ${url}, error: ${code}`,
          });
        }
        write('error', `[certificate-error][url: ${url}, error: ${code}]`);
      }
      write('error', `[did-fail-load][errCode: ${code}, validatedURL:${url}, isMainFrame:true]`);
      // Chromium also gives this code when a load is cancelled, for example by another navigation,
      // so it stays in the log only.
      if (code === 'ERR_ABORTED') return;
      traceApi?.logError({
        code: GlobalErrCode.ELECTRON_BROWSERWINDOW_PAGE_LOAD_FAILED,
        reason: `errCode: ${code}, errDescription: net::${code}, validatedURL:${url}, isMainFrame:true`,
      });
    }),
  );
}

/** Monitors all windows, present and future. Returns a function that stops. */
export function monitorAllWindows({
  host,
  traceApi,
}: {
  host: Pick<DesktopHost, 'listWindows' | 'onWindowCreated'>;
  traceApi: PextraTrace | undefined;
}): () => void {
  const stops = new Map<number, () => void>();
  function add(window: Pick<HostWindow, 'id' | 'on'>): void {
    stops.set(window.id, monitorWindow({ window, traceApi }));
    // Forgets a closed window, so the map does not grow and a later stop leaves its subscriptions
    // alone.
    window.on('closed', () => stops.delete(window.id));
  }
  host.listWindows().forEach(add);
  const unsubscribe = host.onWindowCreated(add);
  return () => {
    // Comes first, so that no window is added while the others are being stopped.
    unsubscribe();
    for (const stop of stops.values()) stop();
  };
}
