import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { getLogger } from '../monitor/logger.ts';

const logger = getLogger('main.telemetry');

/** Keeps the usage events that a process could not send for the next one. */
export function createUnsentEventsFile(file: string) {
  return {
    take(): string[] {
      try {
        const batches: unknown = JSON.parse(readFileSync(file, 'utf8'));
        rmSync(file);
        return Array.isArray(batches) ? batches.map(String) : [];
      } catch {
        return [];
      }
    },
    store(batches: readonly string[]): void {
      if (batches.length === 0) return;
      try {
        writeFileSync(file, JSON.stringify(batches), { mode: 0o600 });
      } catch (error) {
        logger.warn('unsent events could not be stored', error);
      }
    },
  };
}
