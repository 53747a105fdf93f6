/*
 * Times how long the editor of a recurring event takes to appear when its daily series runs until
 * the year 9999. A bundled script renders the real dialog in an empty page and offers two
 * functions: one opens the editor and waits for the paint, the other runs just the conversion of
 * the series. One opening comes first and is reported on its own, as it also bears the cost of
 * running the code for the first time.
 */
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { findChromium } from '../../src/main/host/browser/findChromium.ts';
import { bundlePage } from '../support/bundlePage.ts';
import { duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';

declare global {
  /** Resolves to the time until the editor of a daily series is painted. */
  var openRecurrenceEditor: (lastYear: number) => Promise<number>;
  // Synchronous and without rendering: it converts the series until 9999 once, to show its share
  // of the opening time.
  var timeSeriesConversion: () => number;
}

/**
 * Gives an absolute path as a quoted string literal, ready to stand after `from` in the source
 * below. `JSON.stringify` also escapes the backslashes of Windows paths, which would otherwise be
 * read as escape sequences.
 */
const web = (path: string) =>
  JSON.stringify(join(import.meta.dirname, '../../corvane-web/src', path));

/**
 * The series starts on 1 March 2027 at 9:00 UTC, which is 10:00 in Berlin, and lasts an hour.
 * Rendering `null` first removes the dialog of the previous round, so that each opening mounts it
 * anew. `flushSync` finishes React's work before `render` returns; the wait for a frame then adds
 * the painting. The check for the end date runs after the clock has stopped and makes an opening
 * fail if the date is not in the page.
 */
const entrySource = `
  import { KitThemeProvider } from 'corvane-component';
  import { tokens } from 'corvane-design-tokens';
  import i18next from 'i18next';
  import { flushSync } from 'react-dom';
  import { createRoot } from 'react-dom/client';
  import { initReactI18next } from 'react-i18next';
  import { GlobalConfigContext } from ${web('hooks/globalConfig/GlobalConfigProvider.tsx')};
  import { GlobalModalContextProvider } from ${web('hooks/host/globalModal.ts')};
  import { UserAgentContextProvider } from ${web('hooks/host/userAgent.ts')};
  import { RecurrenceRuleModal } from ${web('modules/calendar/recurrence/RecurrenceRuleModal.tsx')};
  import { convertEventTimeToViewState } from ${web('modules/calendar/recurrence/viewState.ts')};
  import { en } from ${web('translations/en/index.ts')};

  i18next.use(initReactI18next).init({ lng: 'en', resources: { en: { translation: en } } });
  // The date fields begin their weeks on the user's first day.
  const config = { isInGlobalConfigProvider: true, systemEnv: {}, userSetting: { weekStart: 1 } };
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  const render = (dialog) => flushSync(() => root.render(
    <KitThemeProvider tokens={tokens}>
      <GlobalConfigContext value={config}>
        <UserAgentContextProvider api={{}}>
          <GlobalModalContextProvider value={{}}>{dialog}</GlobalModalContextProvider>
        </UserAgentContextProvider>
      </GlobalConfigContext>
    </KitThemeProvider>,
  ));
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

  const startTimestamp = Date.UTC(2027, 2, 1, 9);
  const options = { weekStart: 1, timeZoneId: 'Europe/Berlin', utcOffsetMinutes: 60 };
  const dailyUntil = (lastYear) => ({
    startTimestamp, endTimestamp: startTimestamp + 3600000, isAllDay: false,
    recurrenceRule: { freq: 'DAILY', interval: 1, weekStart: 1, until: Date.UTC(lastYear, 11, 31) },
  });

  globalThis.timeSeriesConversion = () => {
    const start = performance.now();
    convertEventTimeToViewState(dailyUntil(9999), options);
    return performance.now() - start;
  };

  globalThis.openRecurrenceEditor = async (lastYear) => {
    render(null);
    await painted();
    const start = performance.now();
    render(<RecurrenceRuleModal defaultEventTime={dailyUntil(lastYear)} defaultRuleOptions={options} />);
    await painted();
    const ms = performance.now() - start;
    if (!document.body.textContent.includes('Dec 31, ' + lastYear)) throw new Error('The editor is not shown.');
    return ms;
  };
`;

export async function measureRecurrenceEditor(): Promise<Figure[]> {
  const script = await bundlePage(entrySource);
  await using browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  const page = await browser.newPage();
  await page.addScriptTag({ content: script });
  const open = (lastYear: number) => page.evaluate((year) => openRecurrenceEditor(year), lastYear);
  // Must stay ahead of the loop, or the compiling would fall into the first of its rounds. The
  // year 2027 keeps the series to about 300 days.
  const first = await open(2027);
  const times: number[] = [];
  // Until 9999 the daily series spans some 2.9 million days, so work that grows with the number of
  // occurrences would show here.
  for (let run = 0; run < 7; run++) times.push(await open(9999));
  // Comes after the openings, when the conversion code has already run several times, to be
  // comparable with their median.
  const conversion = await page.evaluate(() => timeSeriesConversion());
  return [
    duration('open the editor of a daily series until 9999', median(times), 50),
    { figure: 'of that, finding its occurrences', value: `${conversion.toFixed(1)} ms` },
    {
      figure: 'the first opening in an empty page, for any series',
      value: `${first.toFixed(0)} ms`,
    },
  ];
}
