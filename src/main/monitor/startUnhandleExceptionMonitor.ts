import { GlobalErrCode } from 'corvane-err-utils';
import { keepFixedWords, keepStackFrames } from 'pextra-trace';
import type { PextraTrace } from '../service/pextraTrace/index.ts';

/** Reports exceptions and rejections that nobody caught. What becomes of them is decided elsewhere. */
export function startUnhandleExceptionMonitor(trace: PextraTrace | undefined): void {
  if (!trace) return;
  function report(thrown: unknown, origin: string): void {
    const { name, message, stack = '' } = thrown instanceof Error ? thrown : new Error();
    trace?.logError({
      code: GlobalErrCode.ELECTRON_UNCAUGHT_EXCEPTION,
      reason: `UncaughtException. origin: ${origin}, name: ${name} ,message: ${keepFixedWords(message)}, stack: ${keepStackFrames(stack)}}`,
    });
  }
  process.on('uncaughtExceptionMonitor', report);
  process.on('unhandledRejection', (reason) => report(reason, 'unhandledRejection'));
}
