import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import { hostWorld } from './frameScripts.ts';

const intervalMs = 1000;
/** A question wakes five threads, which would be most of what an idle client does. */
const intervalsBetweenQuestions = 5;
/**
 * A page that hasn't responded for so many intervals won't do so in any time that a user waits, unless
 * other programs have kept the processor from it.
 */
const maxMissedIntervals = 10;
/** With this much processor time, every healthy page would have responded. */
const maxProcessorSeconds = 5;
/** A page that waits for something else than the processor won't go on, either. */
const maxStarvedIntervals = 60;
/** It may still be busy; only the log learns of it. */
const suspiciousIntervals = 3;
const printingBinding = 'reportPrinting';

/**
 * Ends the process of a page that no longer responds; the window reports that as a crash. Counting
 * intervals rather than time forgives this process its own pauses, and a system that slept.
 */
export async function watchResponses(
  session: DebuggingSession,
  {
    browser,
    isVisible,
    onChange,
  }: {
    browser: DebuggingSession;
    isVisible(): boolean;
    onChange(isResponsive: boolean): void;
  },
): Promise<() => void> {
  let isWaiting = false;
  let missedIntervals = 0;
  let restingIntervals = 0;
  /** A page stands still on purpose while it shows a dialog of the browser, or is printed. */
  let mayStandStill = false;
  /** From when the page became suspicious. */
  let processorTimes: Promise<Map<number, number>> | undefined;
  let isEnding = false;

  async function endUnlessStarved(): Promise<void> {
    const before = await processorTimes;
    const used = (await readProcessorTimes(browser))
      .entries()
      .map(([id, seconds]) => seconds - (before?.get(id) ?? 0));
    const isStarved = Math.max(...used) < maxProcessorSeconds;
    const isPatient = isStarved && missedIntervals < maxStarvedIntervals;
    // The next page in this window must not pay for this one.
    if (!isWaiting || isPatient || isEnding) return;
    isEnding = true;
    await session.send('Page.crash');
  }

  function check(): void {
    if (!isVisible()) return;
    if (!isWaiting) {
      restingIntervals -= 1;
      if (restingIntervals > 0) return;
      restingIntervals = intervalsBetweenQuestions;
      isWaiting = true;
      missedIntervals = 0;
      const respond = () => {
        if (missedIntervals >= suspiciousIntervals) onChange(true);
        isWaiting = false;
        isEnding = false;
        mayStandStill = false;
      };
      // A page that is being replaced refuses, which is a response as well.
      session.send('Runtime.evaluate', { expression: '0' }).then(respond, respond);
    } else if (mayStandStill) {
      missedIntervals = 0;
    } else {
      missedIntervals += 1;
      if (missedIntervals === suspiciousIntervals) {
        onChange(false);
        processorTimes = readProcessorTimes(browser);
        processorTimes.catch(() => undefined);
      }
      // The page may have closed, or ended already.
      if (missedIntervals >= maxMissedIntervals) endUnlessStarved().catch(() => undefined);
    }
  }

  session.on('Page.javascriptDialogOpening', () => {
    mayStandStill = true;
  });
  session.on('Runtime.bindingCalled', ({ name }) => {
    if (name === printingBinding) mayStandStill = true;
  });
  await Promise.all([
    session.send('Runtime.enable'),
    session.send('Runtime.addBinding', { name: printingBinding, executionContextName: hostWorld }),
    session.send('Page.addScriptToEvaluateOnNewDocument', {
      worldName: hostWorld,
      source: `addEventListener('beforeprint', () => ${printingBinding}(''));`,
    }),
  ]);
  const timer = setInterval(check, intervalMs);
  timer.unref();
  return () => clearInterval(timer);
}

/**
 * The processor time that each page process has used, in seconds. The browser doesn't say which of them
 * shows which page.
 */
async function readProcessorTimes(browser: DebuggingSession): Promise<Map<number, number>> {
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  const ofPages = processInfo.filter(({ type }) => type === 'renderer');
  return new Map(ofPages.map(({ id, cpuTime }) => [id, cpuTime]));
}
