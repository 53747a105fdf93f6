import type { COTaskValue } from '#web/components/index.ts';
import { formatCount } from '#web/utils/index.ts';

/** "150 / 2,000" while a task works on its mails; undefined while it only looks for them. */
export function getHandledCount({ taskResult, total, done = 0 }: COTaskValue): string | undefined {
  const isOperating = taskResult.phase === 'Operating' && total;
  return isOperating ? `${formatCount(done)} / ${formatCount(total)}` : undefined;
}
