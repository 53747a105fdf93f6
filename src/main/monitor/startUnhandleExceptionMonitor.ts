import { GlobalErrCode } from 'corvane-err-utils';
import { keepFixedWords, keepStackFrames } from 'pextra-trace';
import type { PextraTrace } from '../service/pextraTrace/index.ts';

/** Reports exceptions and rejections that nobody caught. What becomes of them is decided elsewhere. */
export function startUnhandleExceptionMonitor(trace: PextraTrace | undefined): void {
  if (!trace) return;
  /** One that a timer throws again and again is reported once a minute. */
  let last = { reason: '', time: 0 };

  function report(thrown: unknown, origin: string): void {
    const {
      name,
      message,
      stack = '',
    } = thrown instanceof Error ? thrown : { name: typeof thrown, message: '' };
    const reason = `UncaughtException. origin: ${origin}, name: ${name} ,message: ${keepFixedWords(message)}, stack: ${keepStackFrames(stack)}}`;
    const time = performance.now();
    if (reason === last.reason && time - last.time < 60_000) return;
    last = { reason, time };
    trace?.logError({ code: GlobalErrCode.ELECTRON_UNCAUGHT_EXCEPTION, reason });
  }
  process.on('uncaughtExceptionMonitor', report);
  process.on('unhandledRejection', (reason) => report(reason, 'unhandledRejection'));
}
