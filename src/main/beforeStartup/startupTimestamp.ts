let timestamp = 0;

/** Node loads `performance` when it is first used, and here the browser's start would wait for that. */
const readProcessClock = () => process.uptime() * 1000;

/** Remembers when the application started. */
export function setupAppStartupTimestamp(): void {
  timestamp = readProcessClock();
}

/** How long the application has been running, in milliseconds. */
export const getAppRunningTime = () => readProcessClock() - timestamp;
